// What forms and lists do while the keyboard of a phone covers half of the screen.
import '#device/keyboard.ts';

const FIELDS = 'textarea:enabled, input:enabled:not([type=radio], [type=checkbox], [type=file], [readonly])';

/** The attribute with the name of the Enter key. Not every engine has a property for it. */
const KEY = 'enterkeyhint';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** The field that the keyboard types into. */
const typedInto = (): TextField | undefined => (document.activeElement?.matches(FIELDS) ? document.activeElement as TextField : undefined);

/** The field stays in sight when the page becomes lower. */
visualViewport!.addEventListener('resize', () => typedInto()?.scrollIntoView({ block: 'nearest' }));

/** A tap beside the field closes the keyboard. iPhones report it only if something listens there. */
document.querySelector('ion-app')?.addEventListener('click', () => {});

/** Scrolling through what a search has found closes the keyboard. The fields of a form scroll together, and nothing closes. */
addEventListener('touchmove', ({ target }) => {
  const field = typedInto();
  const area = (target as Element).closest('.scroll');
  if (field && area && !area.contains(field)) field.blur();
}, { passive: true });

/** The next field of the form or page. */
function fieldAfter(field: TextField): TextField | undefined {
  const all = [...field.closest('form, ion-alert, .ion-page')!.querySelectorAll<TextField>(FIELDS)];
  return all.slice(all.indexOf(field) + 1).find((other) => other.checkVisibility());
}

/** Whether Enter leads to the next field, or closes the keyboard after the last one. In a longer text it begins a new line, and some fields start a search. */
const isStep = (field: TextField): boolean => field.localName === 'input' && /^(next|done|)$/.test(field.getAttribute(KEY) ?? '');

/** Writes on the Enter key what it will do. iPhones read this before the field has the focus. */
function label(field: TextField | null | undefined): void {
  if (field && isStep(field)) field.setAttribute(KEY, fieldAfter(field) ? 'next' : 'done');
}

addEventListener('pointerdown', ({ target }) => label((target as Element).closest('.field')?.querySelector<TextField>(FIELDS)));

addEventListener('keydown', (event) => {
  const field = typedInto();
  if (event.key !== 'Enter' || event.defaultPrevented || !field || !isStep(field)) return;
  const next = fieldAfter(field);
  if (next) {
    event.preventDefault(); // otherwise the form would be sent
    label(next);
    next.focus();
  } else if (!field.form) field.blur();
});
