// Reads PDFs: whether they were signed or edited after they had been made.
import { documentsFolder } from './files.ts';

interface State { readonly signed: number; readonly unsigned: number; readonly edited: boolean }

async function stateOf(path: string): Promise<State> {
  const { PDFDocument, PDFDict, PDFName, PDFSignature } = await import('@cantoo/pdf-lib');
  const bytes = await documentsFolder.read(path);
  const pdf = await PDFDocument.load(bytes, { ignoreEncryption: true });
  const signatures = pdf.getForm().getFields().filter((field) => field instanceof PDFSignature);
  const signed = signatures.filter((field) => field.acroField.dict.lookup(PDFName.of('V')) instanceof PDFDict).length;
  const isNote = (annotation: unknown): boolean => annotation instanceof PDFDict && !/Widget|Link|Popup/.test(String(annotation.lookup(PDFName.of('Subtype'))));
  const notes = pdf.getPages().some(({ node }) => (node.Annots()?.asArray() ?? []).some((annotation) => isNote(pdf.context.lookup(annotation))));
  const revisions = [...new TextDecoder('latin1').decode(bytes).matchAll(/startxref\s+([1-9]\d*)/g)].length; // each edit is appended as one more
  return { signed, unsigned: signatures.length - signed, edited: notes || signed > 0 || revisions > 1 };
}

const ofEach = async <T>(paths: readonly string[], answer: (state: State) => T): Promise<Record<string, T>> =>
  Object.fromEntries(await Promise.all(paths.map(async (path) => [path, answer(await stateOf(path))] as const)));

/** Whether each PDF has notes, signatures or other edits. They lie in `documentsFolder`. */
export const checkAnnotazioni = (paths: readonly string[]): Promise<Record<string, boolean>> => ofEach(paths, ({ edited }) => edited);

/** How many signature fields of each PDF are signed, and how many are not. */
export const checkFirme = (paths: readonly string[]): Promise<Record<string, { firmati: number; non_firmati: number }>> =>
  ofEach(paths, ({ signed, unsigned }) => ({ firmati: signed, non_firmati: unsigned }));
