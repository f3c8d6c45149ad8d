// Creates things that the server knows by no key of ours. If an answer gets lost, the next attempt has to find out whether the server has taken the one before.
import { mayHaveArrived } from './refusal.ts';

/** The latest attempt to create something. */
export interface Attempt<Sent> {
  readonly sent: Sent;
  /** The ids of what the server had before. None of these can be what it has made of this attempt. */
  readonly before: readonly number[];
  /** The id of what it has made of it, once this is known. */
  readonly id?: number;
}

/** Keeps the latest attempt as long as the same thing can be sent again. All copies of a record share it while the user changes it. */
export interface Attempts<Sent> { latest?: Attempt<Sent> }

interface Creation<Sent, Answer> {
  /** The ids of what the server has already and what could be taken for the new thing. */
  readonly present: () => Promise<readonly number[]>;
  /** Looks among what is new on the server for what was sent before. */
  readonly find: (sent: Sent, isNew: (id: number) => boolean) => Promise<number | undefined>;
  /** Sends it as something new or, with an id, as a change of what the server has made of the attempt before. */
  readonly send: (id?: number) => Promise<Answer>;
}

/** Sends a record. If it has no `attempts`, the server knows it already, and there is nothing to find out. */
export async function createOnce<Sent extends object, Answer>(
  { attempts, ...record }: Sent & { readonly attempts?: Attempts<Sent> | undefined }, { present, find, send }: Creation<Sent, Answer>,
): Promise<Answer> {
  if (!attempts) return send();
  const { latest } = attempts;
  const id = latest && (latest.id ?? await find(latest.sent, (id) => !latest.before.includes(id)));
  attempts.latest = id ? { ...latest!, id } : { sent: record as Sent, before: await present() };
  return send(id).catch((error) => {
    if (!id && !mayHaveArrived(error)) delete attempts.latest; // what looks the same on the server next time is somebody else's
    throw error;
  });
}
