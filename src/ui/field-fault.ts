// Shows a fault at the field of a form that causes it.
import type { FieldFailure } from '#base/failure.ts';

/** Marks a field with its fault until the field shows something else. An empty fault removes the mark. */
export function markField(field: HTMLElement, fault: string): void {
  for (const name of ['ion-invalid', 'ion-touched']) field.classList.toggle(name, fault !== '');
  if ('errorText' in field) field.errorText = fault;
  else field.dataset.fault = fault;
  if (!fault) return;
  const observer = new MutationObserver(() => unmark());
  const unmark = (): void => {
    observer.disconnect();
    markField(field, '');
  };
  for (const change of ['ionInput', 'ionChange', 'input', 'change']) field.addEventListener(change, unmark, { once: true });
  if (!('errorText' in field)) observer.observe(field, { subtree: true, childList: true, characterData: true }); // a button that opens a search reports no change
}

/** Marks the field that prevents a save, and moves the focus there. */
export function showFault({ field, message }: FieldFailure): void {
  const element = [...document.querySelectorAll<HTMLElement>(`[data-field="${field}"]`)].findLast((each) => each.checkVisibility());
  if (!element) return;
  markField(element, message);
  element.scrollIntoView({ block: 'center' });
  element.querySelector<HTMLElement>('input, textarea, button')?.focus({ preventScroll: true });
}
