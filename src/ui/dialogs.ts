import { actionSheetController, alertController, popoverController, toastController, type AlertInput, type OverlayEventDetail } from '@ionic/core/components';
import { checkmarkOutline } from 'ionicons/icons';
import { html, nothing, render, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { unmasked } from './mask.ts';
import { icon } from './pieces.ts';

/** A message box; answers with the key of the button: `ask(title, question, { yes: text('mob.G_Yes'), no: text('mob.G_No') })`. */
export async function ask<K extends string = 'ok'>(title: string, message: string, buttons = { ok: text('mob.G_Ok') } as Record<K, string>): Promise<K> {
  return (await show({ title, message, buttons })).role as K;
}

/** Tells what went wrong. */
export const tell = (failure: string): Promise<unknown> => show({ title: '', message: failure, buttons: { ok: text('mob.G_Ok') }, look: 'failed' });

/** Asks for a text, `initial` at first; nothing when the user cancels. */
export async function askText(title: string, message: string, initial = '', type: 'text' | 'textarea' = 'text'): Promise<string | undefined> {
  const buttons = { cancel: text('mob.G_Annulla'), ok: text('mob.G_Ok') };
  const { role, data } = await show({ title, message, buttons, inputs: [{ name: 'answer', type, value: initial }] });
  return role === 'ok' ? (data as { values: { answer: string } }).values.answer : undefined;
}

/** Asks yes or no. */
export const idOrd_openConfirm = async (title: string, message: string, yes = text('mob.G_Yes'), no = text('mob.G_No')): Promise<boolean> =>
  (await ask(title, message, { yes, no })) === 'yes';

/** Asks before something is lost for good: `await askToDestroy(text('mob.G_Attenzione'), question, text('mob.CD_Cancella'))`. */
export const askToDestroy = async (title: string, question: string, word: string): Promise<boolean> =>
  (await show({ title, message: question, buttons: { destroy: word, cancel: text('mob.G_Annulla') }, look: 'destroying' })).role === 'destroy';

/** Offers three ways on, one below the other; answers with the number of the chosen one. */
export async function idOrd_openConfirm_3_option(title: string, message: string, [first, second, third]: readonly [string, string, string]): Promise<1 | 2 | 3> {
  const { role } = await show({ title, message, buttons: { 1: first, 2: second, 3: third }, main: '1', look: 'stacked' });
  return Number(role) as 1 | 2 | 3;
}

interface Box {
  title: string;
  message: string;
  buttons: Record<string, string>;
  /** The button that most people want: else "yes", or the last one. */
  main?: string;
  look?: 'failed' | 'stacked' | 'destroying';
  inputs?: AlertInput[];
}

/** Line breaks are the only markup that the texts hold. */
const lines = (text: string): string => text.replace(/<br\s*\/?>/gi, '\n');

async function show({ title, message, buttons, main = 'yes', look, inputs = [] }: Box): Promise<OverlayEventDetail> {
  const wanted = main in buttons ? main : Object.keys(buttons).at(-1);
  return dismissed(await alertController.create({
    header: title,
    message: lines(message),
    backdropDismiss: false,
    cssClass: `alert-box ${look ?? ''}`,
    htmlAttributes: title ? {} : { 'aria-label': message },
    inputs,
    buttons: Object.entries(buttons).map(([role, text]) => ({ role, text, cssClass: role === wanted ? 'main' : '' })),
  }));
}

/** What can be chosen: its text, or more than that. */
export type Entry = string | {
  readonly text: string;
  readonly icon?: string;
  readonly disabled?: boolean;
  /** It destroys something: it is red and stands below the others. */
  readonly danger?: boolean;
};

const listed = (entries: Record<string, Entry>) => Object.entries(entries)
  .map(([key, entry]) => ({ key, ...(typeof entry === 'string' ? { text: entry } : entry) }))
  .sort((a, b) => Number(a.danger ?? false) - Number(b.danger ?? false));

/** An action sheet; answers with the key of the chosen entry, or undefined. The entry `now` in force has a check mark. */
export async function choose<K extends string>(title: string, entries: Record<K, Entry>, now?: K): Promise<K | undefined> {
  const buttons = listed(entries).map(({ key, text, icon, disabled = false, danger }) => ({
    text, disabled, data: key, cssClass: `${key === now ? 'now' : ''} ${danger ? 'danger' : ''}`, ...(key === now ? { icon: checkmarkOutline } : icon && { icon }),
  }));
  const cancel = { text: text('mob.G_Annulla'), role: 'cancel' };
  const sheet = await actionSheetController.create({ cssClass: 'choice', header: title, buttons: [...buttons, cancel] });
  return (await dismissed(sheet)).data as K | undefined;
}

/** The menu of the button that was tapped: `@click=${async (event) => { if (await menu(event, { edit: … }) === 'edit') … }}`. */
export const menu = <K extends string>(event: Event, entries: Record<K, Entry>): Promise<K | undefined> =>
  idExt_openDetailMenu(event.currentTarget as Element, entries);

/** A menu next to an element, on the side where there is more room; answers with the key of the chosen entry, or undefined. */
export async function idExt_openDetailMenu<K extends string>(anchor: Element, entries: Record<K, Entry>): Promise<K | undefined> {
  const { top, left } = anchor.getBoundingClientRect();
  const list = document.createElement('div');
  const popover = await popoverController.create({
    component: list,
    cssClass: 'menu',
    event: { target: anchor } as unknown as Event,
    side: top < innerHeight / 2 ? 'bottom' : 'top',
    alignment: left < innerWidth / 2 ? 'start' : 'end',
    arrow: false,
  });
  const all = listed(entries).map(({ key, text, icon: svg, disabled, danger }): TemplateResult => html`
    <button type="button" class="option ${danger ? 'danger' : ''}" role="menuitem" ?disabled=${disabled} @click=${() => popover.dismiss(key)}>
      ${svg ? icon(svg) : nothing}${text}
    </button>`);
  render(all.length ? html`<div role="menu" aria-label=${text('mob.G_Menu')}>${all}</div>` : html`<p>(${text('mob.G_NoData')})</p>`, list);
  return (await dismissed(popover)).data as K | undefined;
}

let notice: HTMLIonToastElement | undefined;

/** A short notice, in the place of the one before. */
export async function idS_mostraMessaggio(message: string, milliseconds = 0, place: 'top' | 'center' | 'bottom' = 'bottom'): Promise<void> {
  const next = await toastController.create({ message: lines(message), duration: milliseconds || 3000, position: place === 'center' ? 'middle' : place });
  const foot = document.querySelector<HTMLElement>('#screens > :not(.overlay-hidden) ion-footer');
  if (foot && place === 'bottom') next.positionAnchor = foot; // its buttons can be tapped meanwhile
  void notice?.dismiss();
  notice = next;
  await next.present();
}

/** Shows an overlay and settles with its outcome once it is gone. */
function dismissed(overlay: { present(): Promise<void>; onDidDismiss(): Promise<OverlayEventDetail> }): Promise<OverlayEventDetail> {
  return unmasked(async () => {
    const gone = overlay.onDidDismiss();
    await overlay.present();
    return gone;
  });
}
