// How tests tap and type in WebKit. As in Chromium they wait until the user can do it.
import { vi } from 'vitest';
import { commands, locators, type Locator } from 'vitest/browser';

interface Position { readonly x: number; readonly y: number }

/** What keeps the user from touching the middle of an element. */
function obstacle(element: HTMLElement): string {
  if (element.closest(':disabled')) return 'is disabled';
  const { x, y, width, height } = element.getBoundingClientRect();
  const touched = (element.getRootNode() as Document | ShadowRoot).elementFromPoint(x + width / 2, y + height / 2);
  return element.contains(touched) || touched?.closest('label')?.control === element ? '' : `is covered by ${touched?.outerHTML.slice(0, 200)}`;
}

/** Waits until an element stands still and can be touched. */
function ready(locator: Locator): Promise<HTMLElement> {
  let place = '';
  const failure = new Error(); // knows which line of the test has called
  return vi.waitFor(() => {
    const found = locator.query() as HTMLElement | null;
    if (!found) throw Object.assign(failure, { message: `${locator.selector} is missing` });
    const element = found.closest<HTMLElement>('button, a') ?? found;
    const moves = (): boolean => place !== (place = JSON.stringify(element.getBoundingClientRect()));
    if (!moves()) element.scrollIntoView({ block: 'nearest', inline: 'nearest' }); // not before, or it would take what opens from outside the screen for hidden
    const why = moves() ? 'moves' : obstacle(element);
    if (why) throw Object.assign(failure, { message: `${locator.selector} ${why}` });
    return element;
  }, { timeout: 60_000, interval: 20 });
}

/** Moves the mouse to an element: to its middle, or to a place in it. */
async function moveTo(locator: Locator, position?: Position): Promise<object> {
  const element = await ready(locator);
  await new Promise((resolve) => { setTimeout(resolve, 100); }); // people aren't faster, and the app may still be closing a message
  for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame); // nobody taps before what he sees is drawn
  const [frame, { x, y, width, height }] = [frameElement!.getBoundingClientRect(), element.getBoundingClientRect()];
  const { x: right, y: down } = position ?? { x: width / 2, y: height / 2 };
  return { type: 'pointerMove', x: Math.round(frame.x + x + right), y: Math.round(frame.y + y + down) };
}

const press = { type: 'pointerDown', button: 0 };
const release = { type: 'pointerUp', button: 0 };

const steps: Partial<Locator> & ThisType<Locator> = {
  async click({ position, delay = 0 } = {}) {
    await commands.point([await moveTo(this, position), press, { type: 'pause', duration: delay }, release]);
  },
  async dblClick() {
    await commands.point([await moveTo(this), press, release, press, release]);
  },
  async dropTo(target, { targetPosition } = {}) {
    await commands.point([await moveTo(this), press]);
    await commands.point([await moveTo(target, targetPosition), release]);
  },
  async fill(text) {
    const field = await ready(this) as HTMLInputElement;
    field.focus();
    if (/date|time|month/.test(field.type)) {
      field.value = text;
      field.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
      field.dispatchEvent(new Event('change', { bubbles: true }));
    } else {
      field.select();
      document.execCommand(text ? 'insertText' : 'delete', false, text);
    }
  },
  async selectOptions(label) {
    const field = await ready(this) as HTMLSelectElement;
    field.selectedIndex = [...field.options].findIndex((option) => option.label === label);
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.dispatchEvent(new Event('change', { bubbles: true }));
  },
};
locators.extend(steps as object);
