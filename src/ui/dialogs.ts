import { actionSheetController, alertController, toastController } from '@ionic/core/components';
import { text } from '#base/texts.ts';
import { unmasked } from './mask.ts';

/** A message box; answers with the key of the button: `ask(title, question, { yes: text('mob.G_Yes'), no: text('mob.G_No') })`. */
export const ask = <K extends string = 'ok'>(title: string, message: string, buttons = { ok: text('mob.G_Ok') } as Record<K, string>): Promise<K> =>
  show({ title, message, buttons, look: 'alert-box' });

/** Tells what went wrong. */
export const tell = (failure: string): Promise<unknown> =>
  show({ title: '', message: failure, buttons: { ok: text('mob.G_Ok') }, look: 'alert-box failed' });

interface Box<K extends string> { title: string; message: string; buttons: Record<K, string>; look: string }

async function show<K extends string>({ title, message, buttons, look }: Box<K>): Promise<K> {
  const box = await alertController.create({
    header: title,
    message: message.replace(/<br\s*\/?>/gi, '\n'), // the only markup that the texts hold
    backdropDismiss: false,
    cssClass: look,
    buttons: Object.entries<string>(buttons).map(([role, text]) => ({ role, text })),
  });
  return (await dismissed(box)).role as K;
}

/** An action sheet; answers with the key of the chosen entry, or undefined. */
export async function choose<K extends string>(title: string, entries: Record<K, string>): Promise<K | undefined> {
  const buttons = Object.entries<string>(entries).map(([data, text]) => ({ text, data }));
  const cancel = { text: text('mob.G_Annulla'), role: 'cancel' };
  const sheet = await actionSheetController.create({ header: title, buttons: [...buttons, cancel] });
  return (await dismissed(sheet)).data as K | undefined;
}

/** A short notice at the bottom. */
export async function toast(message: string): Promise<void> {
  await (await toastController.create({ message, duration: 2000 })).present();
}

/** Shows an overlay and settles with its outcome once it is gone. */
function dismissed<T>(overlay: { present(): Promise<void>; onDidDismiss(): Promise<T> }): Promise<T> {
  return unmasked(async () => {
    const gone = overlay.onDidDismiss();
    await overlay.present();
    return gone;
  });
}
