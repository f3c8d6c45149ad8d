// Records and values that the company's server sent, but that can't be read. They are left out, and the user can tell the office about them.
import { readOrLeave, type Reader } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { ask } from '#ui/dialogs.ts';

/** What was found since the app started. The value is true for what the user has read. */
const found = shared<ReadonlyMap<string, boolean>>(new Map());

/** Nobody reads more in one message, and a server that sends only nonsense doesn't fill the memory. */
const MOST = 10;

/** Reads what the server has sent. `from` says where it comes from: the name of a call or of a file. */
export const readSent = <T>(reader: Reader<T>, sent: unknown, from: string): T | undefined => readOrLeave(reader, sent, (what) => {
  const remark = `${from}: ${what}`;
  if (found.peek().has(remark) || found.peek().size >= 10 * MOST) return;
  console.warn(remark);
  found.value = new Map([...found.peek(), [remark, false]]);
});

/** Shows the user what could not be read since the last time, without waiting for him. */
export function tellUnreadable(): void {
  const fresh = [...found.peek()].filter(([, isTold]) => !isTold).map(([remark]) => remark);
  if (fresh.length === 0) return;
  found.value = new Map([...found.peek().keys()].map((remark) => [remark, true]));
  const rest = fresh.length > MOST ? `\n… (${fresh.length})` : '';
  void ask(text('mob.G_Attenzione'), `${text('mob.G_Unreadable')}\n\n${fresh.slice(0, MOST).join('\n')}${rest}`);
}
