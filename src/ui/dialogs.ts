import { actionSheetController, alertController, toastController, type AlertInput, type BackButtonEvent, type OverlayEventDetail } from '@ionic/core/components';
import { checkmarkOutline } from 'ionicons/icons';
import { html, nothing, render, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { openFrame } from './frame.ts';
import { unmasked } from './mask.ts';
import { icon } from './pieces.ts';

/** Shows a message box, and returns the key of the button that is tapped. The last one is highlighted: `ask(title, question, { no: text('mob.G_No'), yes: text('mob.G_Yes') })`. */
export async function ask<K extends string = 'ok'>(title: string, message: string, buttons = { ok: text('mob.G_Ok') } as Record<K, string>): Promise<K> {
  return (await show({ title, message, buttons })).role as K;
}

/** Shows a failure. */
export const tell = (failure: string): Promise<unknown> => show({ title: '', message: failure, buttons: { ok: text('mob.G_Ok') }, look: 'failed' });

/** Asks for a text, starting with `initial`. Blanks around it are left out, because keyboards add them to codes. The result is undefined when the user cancels. */
export async function askText(title: string, message: string, initial = '', type: 'text' | 'textarea' = 'text'): Promise<string | undefined> {
  const buttons = { cancel: text('mob.G_Annulla'), ok: text('mob.G_Ok') };
  const { role, data } = await show({ title, message, buttons, inputs: [{ name: 'answer', type, value: initial }] });
  return role === 'ok' ? (data as { values: { answer: string } }).values.answer.trim() : undefined;
}

/** Asks yes or no. */
export const idOrd_openConfirm = async (title: string, message: string, yes = text('mob.G_Yes'), no = text('mob.G_No')): Promise<boolean> =>
  (await ask(title, message, { no, yes })) === 'yes';

/** Asks before data is deleted for good: `await askToDestroy(text('mob.G_Attenzione'), question, text('mob.CD_Cancella'))`. */
export const askToDestroy = async (title: string, question: string, word: string): Promise<boolean> =>
  (await show({ title, message: question, buttons: { destroy: word, cancel: text('mob.G_Annulla') }, look: 'destroying' })).role === 'destroy';

/** Asks a question with three answers, one above the other, and returns the number of the chosen one. The first is the highlighted one at the bottom. */
export async function idOrd_openConfirm_3_option(title: string, message: string, [first, second, third]: readonly [string, string, string]): Promise<1 | 2 | 3> {
  const { role } = await show({ title, message, buttons: { third, second, first }, look: 'stacked' });
  return role === 'first' ? 1 : role === 'second' ? 2 : 3;
}

interface Box {
  title: string;
  message: string;
  buttons: Record<string, string>;
  look?: 'failed' | 'stacked' | 'destroying';
  inputs?: AlertInput[];
}

/** Replaces line breaks. The texts contain no other markup. */
export const lines = (text: string): string => text.replace(/<br\s*\/?>/gi, '\n');

async function show({ title, message, buttons, look, inputs = [] }: Box): Promise<OverlayEventDetail> {
  const last = Object.keys(buttons).at(-1);
  return dismissed(await alertController.create({
    header: title,
    message: lines(message),
    backdropDismiss: false,
    cssClass: `alert-box ${look ?? ''}`,
    htmlAttributes: title ? {} : { 'aria-label': message },
    inputs,
    buttons: Object.entries(buttons).map(([role, text]) => ({
      role, text, cssClass: role === last ? 'main' : '',
      handler: (typed?: Record<string, string>) => role !== 'ok' || Object.values(typed ?? {}).every((answer) => answer.trim()), // a blank answer is none
    })),
  }));
}

/** An entry to choose: its text, or a text with more details. */
export type Entry = string | {
  readonly text: string;
  readonly icon?: string;
  readonly disabled?: boolean;
  /** For an entry that destroys something: it is red and stands below the others. */
  readonly danger?: boolean;
};

/** The entries by their keys. Some can be left out. */
type Entries<K extends string> = { readonly [key in K]?: Entry };

const listed = (entries: Entries<string>) => Object.entries(entries)
  .flatMap(([key, entry]) => (entry === undefined ? [] : [{ key, ...(typeof entry === 'string' ? { text: entry } : entry) }]))
  .sort((a, b) => Number(a.danger ?? false) - Number(b.danger ?? false));

/** What closes the open menus and action sheets. */
const opened = new Set<() => void>();

/** Closes the menus and action sheets of a page that is no longer in front. Nothing is chosen. */
export const closeMenus = (): void => { for (const close of opened) close(); };

/** Shows an action sheet, and returns the key of the chosen entry or undefined. The entry `now` has a check mark. */
export async function choose<K extends string>(title: string, entries: Entries<K>, now?: K): Promise<K | undefined> {
  const buttons = listed(entries).map(({ key, text, icon, disabled = false, danger }) => ({
    text, disabled, data: key, cssClass: `${key === now ? 'now' : ''} ${danger ? 'danger' : ''}`, ...(key === now ? { icon: checkmarkOutline } : icon && { icon }),
  }));
  const cancel = { text: text('mob.G_Annulla'), role: 'cancel' };
  const none = buttons.length === 0 && { subHeader: `(${text('mob.G_NoData')})` };
  const sheet = actionSheetController.create({ cssClass: 'choice', header: title, buttons: [...buttons, cancel], ...none });
  const close = async (): Promise<void> => void (await sheet).dismiss(); // also if the page changes before the sheet is there
  opened.add(close);
  return (await sheet.then(dismissed).finally(() => opened.delete(close))).data as K | undefined;
}

/** Lets the user choose one of several records by its text. They keep their order; with their ids as keys, `choose` would sort them by number. */
export async function chooseRecord<T>(title: string, records: readonly T[], textOf: (record: T) => string | null | undefined): Promise<T | undefined> {
  const place = await choose(title, Object.fromEntries(records.map((record, i) => [i, textOf(record) ?? ''])));
  return place === undefined ? undefined : records[Number(place)];
}

/** The same, but a single record is taken without a question. */
export const onlyOrChosen: typeof chooseRecord = async (title, records, textOf) => (records.length < 2 ? records[0] : chooseRecord(title, records, textOf));

/** Opens the menu of the button that was tapped: `@click=${async (event) => { if (await menu(event, { edit: … }) === 'edit') … }}`. */
export const menu = <K extends string>(event: Event, entries: Entries<K>): Promise<K | undefined> =>
  idExt_openDetailMenu(event.currentTarget as Element, entries);

/** Opens a menu next to an element, where there is more room, and returns the key of the chosen entry or undefined. */
export const idExt_openDetailMenu = <K extends string>(anchor: Element, entries: Entries<K>): Promise<K | undefined> => unmasked(() => new Promise((resolve) => {
  const list = Object.assign(document.createElement('div'), { role: 'menu', ariaLabel: text('mob.G_Menu'), tabIndex: -1 });
  const close = (key?: string): void => {
    opened.delete(close);
    remove();
    document.removeEventListener('ionBackButton', goBack);
    if (anchor instanceof HTMLElement) anchor.focus({ preventScroll: true });
    resolve(key as K | undefined);
  };
  const goBack = (event: Event): void => (event as BackButtonEvent).detail.register(100, () => close());
  const all = listed(entries).map(({ key, text, icon: svg, disabled, danger }): TemplateResult => html`
    <button type="button" class="option ${danger ? 'danger' : ''}" role="menuitem" ?disabled=${disabled} @click=${() => close(key)}>
      ${svg ? icon(svg) : nothing}${text}
    </button>`);
  render(all.length ? all : html`<p>(${text('mob.G_NoData')})</p>`, list);
  const remove = openFrame(list, { look: 'menu', anchor, leave: close });
  document.addEventListener('ionBackButton', goBack);
  opened.add(close);
  list.focus();
}));

let notice: HTMLIonToastElement | undefined;

/** Where fingers are busy, there is a keypad or a space for a signature. A notice over it would swallow a digit or a stroke, so it comes at the edge with more room. */
function freeEdge(): 'top' | 'bottom' | undefined {
  const busy = document.querySelector('.keypad, canvas.pad')?.getBoundingClientRect();
  return busy && (busy.top + busy.bottom > innerHeight ? 'top' : 'bottom');
}

/** Shows a short notice, which replaces the one before. A tap closes it. */
export async function idS_mostraMessaggio(message: string, milliseconds = 0, place: 'top' | 'center' | 'bottom' = 'bottom'): Promise<void> {
  const position = freeEdge() ?? (place === 'center' ? 'middle' : place);
  const next = await toastController.create({ message: lines(message), duration: milliseconds || 3000, position });
  next.style.zIndex = String(20_000 + next.overlayIndex); // as other overlays: it doesn't cover the buttons of one that opens later
  next.onclick = () => void next.dismiss();
  void notice?.dismiss();
  notice = next;
  await next.present();
}

/** Shows an overlay, and returns its outcome after it has been closed. */
function dismissed(overlay: { present(): Promise<void>; onDidDismiss(): Promise<OverlayEventDetail> }): Promise<OverlayEventDetail> {
  return unmasked(async () => {
    const gone = overlay.onDidDismiss();
    await overlay.present();
    return gone;
  });
}
