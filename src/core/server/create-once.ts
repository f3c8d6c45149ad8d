// Creates things that the server knows by no key of ours. If an answer gets lost, the next attempt has to find out whether the server has taken the one before.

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
  readonly attempts?: Attempts<Sent> | undefined;
  readonly sent: Sent;
  /** The ids of what the server has already and what could be taken for it. */
  readonly present: () => Promise<readonly number[]>;
  /** Looks among what is new on the server for what was sent before. */
  readonly find: (before: Sent, isNew: (id: number) => boolean) => Promise<number | undefined>;
  /** Sends it as something new or, with an id, as a change of what the server has made of the attempt before. */
  readonly send: (id: number | undefined) => Promise<Answer>;
}

export async function createOnce<Sent, Answer>({ attempts = {}, sent, present, find, send }: Creation<Sent, Answer>): Promise<Answer> {
  const { latest } = attempts;
  const id = latest && (latest.id ?? await find(latest.sent, (id) => !latest.before.includes(id)));
  attempts.latest = id ? { ...latest!, id } : { sent, before: await present() };
  return send(id);
}
