// Whether the server is asked for the newest stock. When it can't be reached, the user may pause these requests.
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { joined } from '#core/server/joined.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { ask } from '#ui/dialogs.ts';

const MINUTE = 60_000;

/** The time when the pause ends. */
const pausedUntil = stored('tempoFailDispOnline', 0);

/** The milliseconds that the pause still lasts, or 0. */
export const pauseLeft = (): number => Math.max(0, pausedUntil.value - Date.now());

export const endPause = (): void => { pausedUntil.value = 0; };

/** Whether the server may be asked now. */
export const idSMaga_checkIfDispOnline = (): boolean => idDev_checkNetwork() !== false && pauseLeft() === 0;

/** Asks the user for how long to pause, because a request has failed or because the user wants it. Two requests that fail together ask once. */
export const idSMaga_alertDispOnlineFallita = joined(async (failed: boolean): Promise<void> => {
  const answer = await ask('', text(failed ? 'mob.Doc_RecDispFallito' : 'mob.Doc_SospRichiestePer'), {
    for5: text('mob.Doc_per5minuti'), for10: text('mob.Doc_per10minuti'), for15: text('mob.Doc_per15minuti'), for30: text('mob.Doc_per30minuti'),
    for0: text('mob.Doc_NonDisattivare'),
  });
  const minutes = Number(answer.slice('for'.length));
  pausedUntil.value = minutes && Date.now() + minutes * MINUTE;
});
