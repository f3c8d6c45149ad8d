// What is wrong with a field of a form, shown at the field itself.
import type { FieldFailure } from '#base/failure.ts';

/** Marks a field with what is wrong with it, until it is changed; without a fault the mark goes. */
export function markField(field: HTMLElement, fault: string): void {
  for (const name of ['ion-invalid', 'ion-touched']) field.classList.toggle(name, fault !== '');
  if ('errorText' in field) field.errorText = fault;
  else field.dataset.fault = fault;
  if (!fault) return;
  for (const change of ['ionInput', 'ionChange', 'input', 'change']) field.addEventListener(change, () => markField(field, ''), { once: true });
}

/** Marks the field that kept something from being saved, and goes there. */
export function showFault({ field, message }: FieldFailure): void {
  const element = [...document.querySelectorAll<HTMLElement>(`[data-field="${field}"]`)].findLast((each) => each.checkVisibility());
  if (!element) return;
  markField(element, message);
  element.scrollIntoView({ block: 'center' });
  element.querySelector<HTMLElement>('input, textarea, button')?.focus({ preventScroll: true });
}
