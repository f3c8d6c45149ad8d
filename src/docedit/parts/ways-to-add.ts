import { barcodeOutline, cubeOutline, timeOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import { priceContext } from '#catalogue/price-context.ts';
import { db } from '#database/db.ts';
import { mayChange } from '#documents/changeable.ts';
import { idO_settaDatiPerInsArt } from '#documents/customer-prices.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { act } from '#ui/act.ts';
import { icon } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';

interface Way {
  readonly id: string;
  readonly icon: string;
  readonly label: TextKey;
  /** A type of documents with this letter allows it. */
  readonly letter: string;
  readonly screen: 'idAnagraficaArticoliPanel' | 'idBarcodePage' | 'idArticoliRecentiPanel';
}

/** In the order of the buttons. */
const ways: readonly Way[] = [
  { id: 'idEditDocAnagButton', icon: cubeOutline, label: 'mob.Doc_Articoli', letter: 'A', screen: 'idAnagraficaArticoliPanel' },
  { id: 'idEditDocBarcodeButton', icon: barcodeOutline, label: 'mob.Doc_Barcode', letter: 'B', screen: 'idBarcodePage' },
  { id: 'idEditDocRecentiButton', icon: timeOutline, label: 'mob.Doc_Recenti', letter: 'A', screen: 'idArticoliRecentiPanel' },
];

/** The buttons that add articles to a document. */
export const waysToAdd = ({ DTPIN }: DocumentHeader): TemplateResult => html`
  <span class="ways" id="idEditDocButtonsInsArt">
    ${ways.filter(({ letter }) => DTPIN.includes(letter)).map(({ id, icon: svg, label, screen }) => html`
      <button type="button" class="btn" id=${id} @click=${() => act(() => look(screen))}>${icon(svg)}${text(label)}</button>`)}
  </span>`;

async function look(screen: Way['screen']): Promise<void> {
  const { customer, name } = priceContext.value;
  if (await mayChange(db) && await idO_settaDatiPerInsArt(db, customer, name)) await open(screen);
}
