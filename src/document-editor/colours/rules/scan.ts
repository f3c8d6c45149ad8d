// Puts the quantity of a barcode into the colours of a row.
import { big, rounded } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { BarcodeReading } from '#articles/barcodes/rules/reading.ts';
import type { ColourDraft } from '#documents/rows/draft.ts';
import { hasFixedQuantities, withAnother, withQuantity } from './entries.ts';

/** Enters the quantity of a barcode for its colour and size. If the colour is stored already, it gets another row. */
export function withScan(draft: ColourDraft, { qta, cod_colore, id_tag }: BarcodeReading): ColourDraft {
  const quantity = big(Number(qta) || 0);
  const entry = cod_colore ? draft.qtaColTag.find((entry) => entry.cod_colore === cod_colore) : undefined;
  const size = id_tag || 'qta';
  if (quantity.eq(0) || !entry || !(size in entry.taglie)) return draft;
  if (hasFixedQuantities(entry)) {
    throw new Failure(`${text('mob.Doc_ArticoloNonInseribile')} (${draft.cod_art} ${draft.des_art} ${entry.cod_colore})`);
  }
  const next = entry.nuovaRiga ? draft : withAnother(draft, entry);
  return withQuantity(next, entry.nuovaRiga ? entry : next.qtaColTag.at(-1)!, size, rounded(quantity, 6));
}
