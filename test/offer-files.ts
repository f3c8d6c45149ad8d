import { vi } from 'vitest';

/** Chooses these files when the user is asked for some the next time. Without any he cancels. */
export function offerFiles(...files: readonly File[]): void {
  vi.spyOn(HTMLInputElement.prototype, 'showPicker').mockImplementationOnce(function (this: HTMLInputElement) {
    const chosen = new DataTransfer();
    for (const file of files) chosen.items.add(file);
    this.files = chosen.files;
    setTimeout(() => this.dispatchEvent(new Event(files.length > 0 ? 'change' : 'cancel')));
  });
}
