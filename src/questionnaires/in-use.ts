// What is happening to questionnaires, so that nothing else changes them meanwhile.
import { triedRows } from '#core/server/tried-rows.ts';

interface OpenForm {
  readonly questionnaire: number;
  /** The one that was filled in before. */
  readonly id?: number | undefined;
}

/** The questionnaires that are open in a form. They are not sent, and their questions stay as they are. */
export const openForms = new Set<OpenForm>();

/** Filled-in questionnaires that the server may have already, with the time at which they were filled in. It knows them by that time, and never deletes one. */
export const triedCompilations = triedRows<number>('quest_compila');

/** Attachments that the server may have already, with the names of their files. It never deletes one of these either. */
export const triedFiles = triedRows<string>('quest_compila_all');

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
