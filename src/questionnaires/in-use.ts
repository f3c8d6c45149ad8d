// What is happening to questionnaires, so that nothing else changes them meanwhile.
import { refusalOf } from '#core/server/refusal.ts';
import { triedRows } from '#core/server/tried-rows.ts';

interface OpenForm {
  readonly questionnaire: number;
  /** The one that was filled in before. */
  readonly id?: number | undefined;
}

/** The questionnaires that are open in a form. They are not sent, and their questions stay as they are. */
export const openForms = new Set<OpenForm>();

interface Attempt<Mark> {
  /** By this the server knows it, also if it has changed here since. */
  readonly mark: Mark;
  /** Whether the server has refused it in the end. */
  readonly isRefused?: boolean;
}

/** Notes what the server may have already. It never deletes any of it, so neither does the device. What it has expressly refused can be deleted. */
function triedOnce<Mark>(table: string) {
  const tried = triedRows<Attempt<Mark>>(table);
  return {
    mayHaveArrived: (id: number): boolean => tried.has(id) && !tried.attempt(id)!.isRefused,
    /** Sends something with the mark that it has now, or had when it was sent first. */
    async sending<T>(id: number, now: Mark, send: (mark: Mark) => Promise<T>): Promise<T> {
      const before = tried.attempt(id);
      const mark = before?.mark ?? now;
      if (before) tried.note([[id, { mark }]]); // what was refused before may arrive this time
      return tried.sending([[id, { mark }]], () => send(mark)).catch((error) => {
        if (before && refusalOf(error) !== undefined) tried.note([[id, { mark, isRefused: true }]]); // a first attempt that is refused is forgotten anyway
        throw error;
      });
    },
  };
}

/** Filled-in questionnaires, with the time at which they were filled in. */
export const triedCompilations = triedOnce<number>('quest_compila');

/** Attachments, with the names of their files. */
export const triedFiles = triedOnce<string>('quest_compila_all');

/** Those that are on their way. */
const underway = new Map<number, Promise<void>>();

/** Sends a filled-in questionnaire. Whoever wants to send it a second time waits for the first one. */
export function sendingOnce(id: number, send: () => Promise<void>): Promise<void> {
  const sending = underway.get(id) ?? send().finally(() => underway.delete(id));
  underway.set(id, sending);
  return sending;
}

/** Waits until a questionnaire that is on its way has arrived, or has failed. */
export const whenSent = async (id: number): Promise<void> => underway.get(id)?.catch(() => {});
