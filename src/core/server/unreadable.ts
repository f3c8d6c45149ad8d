// Records and values that the company's server sent, but that can't be read. They are left out, and the user can tell the office about them.
import { readOrLeave, type Reader } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { ask } from '#ui/dialogs.ts';

/** Nobody reads more in one message. */
const MOST = 5;

/** An example of each member that could not be read since the app started, and whether the user has seen it. */
const found = shared<ReadonlyMap<string, { readonly example: string; readonly isTold: boolean }>>(new Map());

/** Reads what the server has sent. `from` says where it comes from: the name of a call or of a file. */
export const readSent = <T>(reader: Reader<T>, sent: unknown, from: string): T | undefined => readOrLeave(reader, sent, (member, example) => {
  const place = [from, member].filter(Boolean).join(', ');
  if (found.peek().has(place)) return;
  console.warn(`${place}: ${example}`);
  found.value = new Map([...found.peek(), [place, { example, isTold: false }]]);
});

/** Shows the user what could not be read since the last time, without waiting for him. */
export function tellUnreadable(): void {
  const fresh = [...found.peek()].filter(([, { isTold }]) => !isTold);
  if (fresh.length === 0) return;
  found.value = new Map([...found.peek()].map(([place, { example }]) => [place, { example, isTold: true }]));
  const lines = fresh.map(([place, { example }]) => `${place}: ${example}`);
  void ask(text('mob.G_Attenzione'), [text('mob.G_Unreadable'), ...lines.slice(0, MOST), ...(lines.length > MOST ? [`… (${lines.length})`] : [])].join('\n\n'));
}
