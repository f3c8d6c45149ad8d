/** Lets the user choose files of his device. The result is empty when he cancels. `accept` is as in HTML: "image/*" or "application/pdf,.pdf". */
export async function pickFiles(accept: string, multiple = false): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple, hidden: true });
  document.body.append(input); // on iOS an input outside the page may be gone before the user has chosen
  try {
    return await new Promise((resolve) => {
      input.addEventListener('change', () => resolve([...input.files ?? []]));
      input.addEventListener('cancel', () => resolve([]));
      input.showPicker(); // on iPhones `click` does nothing once the user has answered a question in between
    });
  } finally {
    input.remove();
  }
}

/** The same for a single file. The result is undefined when the user cancels. */
export const pickFile = async (accept: string): Promise<File | undefined> => (await pickFiles(accept))[0];
