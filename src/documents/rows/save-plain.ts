// Saves a plain row.
import { big, currencySign, formatted, priceDecimals, rounded, type Amount } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insertOne, update, type NewRow } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import type { DocumentHeader, Order } from '../header.ts';
import { inArrivals, type Part } from '../rules/arrivals.ts';
import { hidesPrices, plansDeliveries } from '../rules/features.ts';
import { priceOf, priceUnitOf } from '../rules/row-prices.ts';
import { NO_VAT } from '../rules/vat.ts';
import { changeDocument } from '../totals.ts';
import { choosesPeriod, idO_calcolaDtConsegnaNuovaRiga, isLimitedToStock } from './delivery.ts';
import type { PlainDraft } from './draft.ts';
import { mayBeFree } from './free.ts';
import { movedTo } from './reprice.ts';
import { checkReturn } from './returns.ts';
import { changeRow, countSizes, findSame, plus, saveSize } from './store.ts';

interface Saving {
  /** Whether the user can be asked and told something. Otherwise a row without a price is refused. */
  readonly interactive: boolean;
  /** The date of delivery that the user expects, if not that of the row. */
  readonly expected?: number | null;
}

/** Saves a row in a document, and returns its id. The user is told if it is delivered on another date than expected. */
export async function idO_salvaRigaNoTC(db: Sql, order: Order, written: PlainDraft, { interactive, expected = written.dt_consegna }: Saving): Promise<number> {
  const header = order.value;
  const draft = await inPeriod(db, header, written);
  if (big(draft.unitario).eq(0) && big(draft.unitario2).eq(0) && !await mayBeFree(header, interactive)) throw new Failure(text('mob.Doc_RigaTotZerNonIns'));
  const [first, ...others] = partsOf(header, draft);
  if (others.length === 0 && !isChanged(draft, first)) return changeStored(db, draft); // it must still be there, but the document need not be sent again
  const saved = await changeDocument(db, order, async (db) => {
    if (draft.nuovaRiga) await checkReturn(db, header, draft, 1); // a copy takes back as much again
    let id = draft.nuovaRiga ? await add(db, draft, first!) : await changeStored(db, draft, first);
    for (const part of others) id = await add(db, draft, part);
    return id;
  });
  if (interactive && plansDeliveries(header) && expected && draft.dt_consegna && draft.dt_consegna !== expected) await tellDelivery(header, draft);
  return saved;
}

/** Whether a row is new, or differs from the stored one. */
export const isChanged = (draft: PlainDraft, part: Part = draft): boolean => !draft.opened || JSON.stringify(rowOf(draft, part)) !== JSON.stringify(rowOf(draft.opened, draft.opened));

/** The row on a date that is open for its quantity. It keeps its own unless the quantity needs another table than before. */
export async function inPeriod(db: Sql, header: DocumentHeader, draft: PlainDraft): Promise<PlainDraft> {
  const { id_articolo: article, id_colore: colour = null, id_taglia, dt_consegna, opened } = draft;
  if (!choosesPeriod(header)) return draft;
  const deliveryOf = (quantity: Amount) => idO_calcolaDtConsegnaNuovaRiga(db, { ...header, dt_cons: dt_consegna || header.dt_cons }, {
    article, colour, quantity, ...id_taglia && { sizes: { [id_taglia]: { qta: quantity } } },
  });
  const { dt_consegna: date, ...dates } = await deliveryOf(draft.qta);
  const { cod_decadi } = opened ? await deliveryOf(opened.qta) : draft;
  if (dt_consegna && (date === dt_consegna || dates.cod_decadi === cod_decadi)) return draft;
  return date ? movedTo(db, header, { ...draft, ...dates }, date) : { ...draft, ...dates, dt_consegna: date };
}

/** Tells the user when a row is delivered, and what it costs then. */
function tellDelivery(header: DocumentHeader, draft: PlainDraft): Promise<void> {
  const { cod_art, dt_consegna, decadi = [] } = draft;
  const day = decadi.find(({ data }) => data === dt_consegna)?.descr || dateText(dt_consegna!);
  const price = `${formatted(priceOf(draft) ?? rounded(big(0)), priceDecimals.value)} ${currencySign(header.cod_div)}/${priceUnitOf(draft)}`;
  return idS_mostraMessaggio(`${cod_art}: ${text('mob.Doc_DtConsRicalcolata')} · ${[day, ...hidesPrices(header) ? [] : [price]].join(' · ')}`, 8000);
}

/** The parts in which a row is delivered. Each becomes a row of its own. */
function partsOf(header: DocumentHeader, draft: PlainDraft): Part[] {
  const { consegne, sn_sempre_ord, id_taglia } = draft;
  const parts = isLimitedToStock(header) && sn_sempre_ord !== 'S' && consegne ? inArrivals(draft, consegne[id_taglia || 'qta'] ?? []) : [draft];
  if (choosesPeriod(header)) parts.forEach((part) => checkDate(header, part));
  return parts;
}

function checkDate({ dataKiller }: DocumentHeader, { qta, dt_consegna }: Part): void {
  if (!dt_consegna && big(qta).gt(0)) throw new Failure(text('mob.Doc_DecNonDisp'));
  if (dataKiller && dt_consegna && dt_consegna >= dataKiller) throw new Failure(text('mob.Doc_ArtNonOrd'));
}

/** The columns of a row. A part has its share of the second quantity and of the packagings. */
function rowOf(draft: PlainDraft, { qta, dt_consegna }: Part): NewRow<'documenti_r'> {
  const { id_testa_app, id_testa_mrv, id_articolo, cod_art, note, cod_dep, p1, p2, p3, p4, p5, p6 } = draft;
  const share = (whole: Amount): Amount | null => (qta === draft.qta ? whole : rounded(big(whole).times(big(qta)).div(big(draft.qta)), 12)) || null;
  return {
    id_testa_app, id_testa_mrv, id_articolo, cod_art, note, cod_dep, p1, p2, p3, p4, p5, p6, qta, dt_consegna, tipo_r: 'A',
    cod_um: draft.cod_um || null, cod_um2: draft.cod_um2 || null, qt2: share(draft.qt2), cod_conf: draft.cod_conf || null, qta_base: share(draft.qta_conf),
    unitario: priceOf(draft), des_artsos: draft.des_artsos === draft.des_art ? '' : draft.des_artsos, id_iva: draft.id_iva === NO_VAT ? null : draft.id_iva,
    tp_movimento: draft.tp_movimento || null, tp_prezzo: draft.tp_prezzo || null, id_colore: draft.id_colore || null,
  };
}

/** The size of a row with its quantity. */
const sizeOf = ({ cod_tp_taglia, id_taglia }: PlainDraft, qta: Amount) => (cod_tp_taglia && id_taglia ? { id_taglia, qta } : undefined);

/** Adds a part to the document: to a row that is the same, if the company wants that, or as a new one. */
async function add(db: Sql, draft: PlainDraft, part: Part): Promise<number> {
  const row = rowOf(draft, part);
  const known = setting('RAGGR') === 'S' && !row.cod_conf && !row.qta_base ? await step('DOCR 3', findSame(db, row, [part.qta])) : undefined;
  const id = known?.id_rigo_app ?? await step('DOCR', insertOne(db, 'documenti_r', row));
  if (known) await update(db, 'documenti_r', { qta: plus(known.qta, part.qta), qt2: plus(known.qt2, row.qt2 ?? null) }, sql`id_rigo_app = ${id}`);
  const size = sizeOf(draft, part.qta);
  if (size) await saveSize(db, id, size, true);
  return id;
}

/** Changes the row. If it has other sizes, too, their quantities stay. */
export async function changeStored(db: Sql, draft: PlainDraft, part: Part = draft): Promise<number> {
  const [id, opened] = [draft.id_rigo_app!, draft.opened!];
  await step('saveRow 1', changeRow(db, id, rowOf(draft, part), rowOf(opened, opened)), 'mob.G_ImpossibileAggiornareDati');
  const size = sizeOf(draft, part.qta);
  if (size) {
    await saveSize(db, id, size);
    await countSizes(db, id);
  }
  return id;
}
