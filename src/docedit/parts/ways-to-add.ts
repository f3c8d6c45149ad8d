import { barcodeOutline, cubeOutline, imagesOutline, timeOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import { Desk_openCatalogo } from '#catalogue/open.ts';
import { priceContext } from '#catalogue/price-context.ts';
import { isAttivoCatalogo } from '#core/company/modules.ts';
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
  /** Whether a type of documents with these letters allows it. */
  isFor(letters: string): boolean;
  open(): Promise<unknown>;
}

/** In the order of the buttons. */
const ways: readonly Way[] = [
  { id: 'idEditDocCatalogButton', icon: imagesOutline, label: 'mob.Doc_Catalogo', isFor: (letters) => /[CW]/.test(letters) && isAttivoCatalogo(), open: () => Desk_openCatalogo(db) },
  { id: 'idEditDocAnagButton', icon: cubeOutline, label: 'mob.Doc_Articoli', isFor: (letters) => letters.includes('A'), open: () => open('idAnagraficaArticoliPanel') },
  { id: 'idEditDocBarcodeButton', icon: barcodeOutline, label: 'mob.Doc_Barcode', isFor: (letters) => letters.includes('B'), open: () => open('idBarcodePage') },
  { id: 'idEditDocRecentiButton', icon: timeOutline, label: 'mob.Doc_Recenti', isFor: (letters) => letters.includes('A'), open: () => open('idArticoliRecentiPanel') },
];

/** The buttons that add articles to a document. */
export const waysToAdd = ({ DTPIN }: DocumentHeader): TemplateResult => html`
  <span class="ways" id="idEditDocButtonsInsArt">
    ${ways.filter(({ isFor }) => isFor(DTPIN)).map(({ id, icon: svg, label, open }) => html`
      <button type="button" class="btn" id=${id} @click=${() => act(() => look(open))}>${icon(svg)}${text(label)}</button>`)}
  </span>`;

async function look(open: Way['open']): Promise<void> {
  const { customer, name } = priceContext.value;
  if (await mayChange(db) && await idO_settaDatiPerInsArt(db, customer, name)) await open();
}
