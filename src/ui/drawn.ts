/** Is resolved when the user sees what was drawn last. What can wait begins then, so that it doesn't delay the content of a page. */
export const drawn = (): Promise<void> => new Promise((resolve) => { requestAnimationFrame(() => { setTimeout(resolve); }); });
