import { barcodeOutline, cubeOutline, imagesOutline, timeOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { idSMaga_checkDISTM } from '#articles/stock/gates.ts';
import { text, type TextKey } from '#base/texts.ts';
import { Desk_openCatalogo } from '#catalogue/open.ts';
import { isAttivoCatalogo } from '#core/company/modules.ts';
import { db } from '#database/db.ts';
import { mayChange } from '#documents/changeable.ts';
import type { Order } from '#documents/header.ts';
import { act } from '#ui/act.ts';
import { icon } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';

interface Way {
  readonly id: string;
  readonly icon: string;
  readonly label: TextKey;
  /** Whether a type of documents with these letters allows it. */
  isFor(letters: string): boolean;
  open(order: Order): Promise<unknown>;
}

/** In the order of the buttons. */
const ways: readonly Way[] = [
  { id: 'idEditDocCatalogButton', icon: imagesOutline, label: 'mob.Doc_Catalogo', isFor: (letters) => /[CW]/.test(letters) && isAttivoCatalogo(), open: (order) => Desk_openCatalogo(db, { order }) },
  { id: 'idEditDocAnagButton', icon: cubeOutline, label: 'mob.Doc_Articoli', isFor: (letters) => letters.includes('A'), open: (order) => open('idAnagraficaArticoliPanel', order) },
  { id: 'idEditDocBarcodeButton', icon: barcodeOutline, label: 'mob.Doc_Barcode', isFor: (letters) => letters.includes('B'), open: (order) => open('idBarcodePage', order) },
  { id: 'idEditDocRecentiButton', icon: timeOutline, label: 'mob.Doc_Recenti', isFor: (letters) => letters.includes('A'), open: (order) => open('idArticoliRecentiPanel', order) },
];

/** The buttons that add articles to a document. */
export const waysToAdd = (order: Order): TemplateResult => html`
  <span class="ways" id="idEditDocButtonsInsArt">
    ${ways.filter(({ isFor }) => isFor(order.value.DTPIN)).map(({ id, icon: svg, label, open }) => html`
      <button type="button" class="btn" id=${id} @click=${() => act(async () => { if (await mayAdd(order)) await open(order); })}>${icon(svg)}${text(label)}</button>`)}
  </span>`;

const mayAdd = async (order: Order): Promise<boolean> => await mayChange(db, order) && idSMaga_checkDISTM(db);
