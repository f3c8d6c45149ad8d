// Saves the colours and sizes of an article. Each colour is a row of the document.
import { big, type Amount } from '#base/amount.ts';
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { hasSeasonalColours } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import { insertOne, update, type NewRow } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader, Order } from '../header.ts';
import { coloursInArrivals } from '../rules/arrivals.ts';
import { NO_VAT } from '../rules/vat.ts';
import { changeDocument } from '../totals.ts';
import { choosesPeriod, isLimitedToStock } from './delivery.ts';
import type { ColourDraft, ColourEntry } from './draft.ts';
import { mayBeFree } from './free.ts';
import { changeRow, deleteRows, findSame, plus, requireFound, saveSize } from './store.ts';

/** A colour that can't be ordered, with its quantity. 0: there is no open date for it. 1: it comes too late for this type of documents, or has no price. */
export interface LeftOut { readonly colore: string; readonly qta: Amount; readonly err: 0 | 1 }

/** Saves colours in a document, and returns those that can't be ordered. Only an `interactive` user is asked about free goods. */
export async function idO_salvaRigaTC(db: Sql, order: Order, draft: ColourDraft, { interactive }: { readonly interactive: boolean }): Promise<readonly LeftOut[]> {
  const header = order.value;
  if (!draft.id_iva || draft.id_iva === NO_VAT) throw new Failure(text('mob.Doc_IVANonImpostataAlert'));
  const sorted = changedIn(draft).sort((a, b) => Number(a.nuovaRiga) - Number(b.nuovaRiga));
  const entries = isLimitedToStock(header) ? coloursInArrivals(sorted) : sorted;
  const hasFree = entries.some((entry) => !isEmpty(entry) && !Number(entry.prezzo));
  if (hasFree && !await mayBeFree(header, interactive) && interactive) throw new Failure(text('mob.Doc_ImpInserireRigaTotZero'));
  const leftOut = entries.flatMap((entry) => {
    const err = refusal(header, entry);
    return err === undefined ? [] : [{ entry, err }];
  });
  if (entries.length > 0) await changeDocument(db, order, async (db) => {
    for (const entry of entries) if (!leftOut.some((left) => left.entry === entry)) await save(db, draft, entry);
  });
  return leftOut.map(({ entry, err }) => ({ colore: entry.des_colore, qta: entry.qtaTot, err }));
}

const quantitiesOf = ({ qtaTot, taglie }: ColourEntry): Amount[] => [qtaTot, ...Object.values(taglie).map(({ qta }) => qta)];

/** A colour has a quantity as long as one of its sizes has. If one size is exchanged for another, the total is 0. */
const isEmpty = (entry: ColourEntry): boolean => quantitiesOf(entry).every((quantity) => !Number(quantity));

function refusal(header: DocumentHeader, entry: ColourEntry): LeftOut['err'] | undefined {
  const { dt_cons, bloccato } = entry;
  if (quantitiesOf(entry).every((quantity) => big(quantity).lte(0))) return undefined; // nothing will be delivered
  const isPlanned = choosesPeriod(header);
  if (isPlanned && !dt_cons) return 0;
  const isTooLate = isPlanned && header.dataKiller && dt_cons! >= header.dataKiller && hasSeasonalColours();
  return isTooLate || bloccato === 'S' ? 1 : undefined; // a copy can contain a blocked colour, which the editor lets nobody order
}

/** A stored colour as it was opened. */
const openedAs = ({ opened }: ColourDraft, { id_array }: ColourEntry): ColourEntry => opened!.qtaColTag[id_array]!;

const openedRow = (draft: ColourDraft, entry: ColourEntry): NewRow<'documenti_r'> => rowOf(draft.opened!, openedAs(draft, entry));

/** The colours that are new, or have changed since they were opened. The others are neither checked nor written. */
export const changedIn = (draft: ColourDraft): ColourEntry[] => draft.qtaColTag.filter((entry) => (entry.nuovaRiga
  ? !isEmpty(entry)
  : entry.taglie !== openedAs(draft, entry).taglie || JSON.stringify(rowOf(draft, entry)) !== JSON.stringify(openedRow(draft, entry))));

async function save(db: Sql, draft: ColourDraft, entry: ColourEntry): Promise<void> {
  const { id_rigo_app: stored } = entry;
  if (isEmpty(entry)) {
    if (stored) requireFound(await step('DOCRC', deleteRows(db, [stored])));
  } else if (stored) {
    await step('DOCRM', changeRow(db, stored, rowOf(draft, entry), openedRow(draft, entry)));
    await saveSizes(db, stored, entry, false);
  } else {
    const { id, added } = await add(db, rowOf(draft, entry), quantitiesOf(entry));
    await saveSizes(db, id, entry, added);
  }
}

function rowOf(draft: ColourDraft, { id_colore, qtaTot, prezzo, cod_um, sco1, sco2, sco3, others, dt_cons, tp_movimento }: ColourEntry): NewRow<'documenti_r'> {
  const { id_testa_app, id_testa_mrv, id_articolo, cod_art, note, des_artsos, des_art, id_iva } = draft;
  return {
    id_testa_app, id_testa_mrv, id_articolo, cod_art, cod_um: cod_um || draft.cod_um, note, id_iva, des_artsos: des_artsos === des_art ? '' : des_artsos, id_colore,
    qta: qtaTot, unitario: prezzo, p1: sco1, p2: sco2, p3: sco3, ...others, dt_consegna: dt_cons || null, tp_movimento: tp_movimento || 'N', tipo_r: 'A',
  };
}

/** Adds a colour: to a row that is the same, if the company wants that, or as a new one. */
async function add(db: Sql, row: NewRow<'documenti_r'>, quantities: readonly Amount[]): Promise<{ readonly id: number; readonly added: boolean }> {
  const known = setting('RAGGR') === 'S' ? await step('DOCR', findSame(db, row, quantities)) : undefined;
  if (!known) return { id: await step('DOCR', insertOne(db, 'documenti_r', row)), added: false };
  await step('DOCRM', update(db, 'documenti_r', { qta: plus(known.qta, row.qta!) }, sql`id_rigo_app = ${known.id_rigo_app}`));
  return { id: known.id_rigo_app, added: true };
}

/** Stores the sizes that have a quantity, and deletes those that no longer have one. */
async function saveSizes(db: Sql, row: number, { taglie }: ColourEntry, added: boolean): Promise<void> {
  for (const [id_taglia, { qta, nuovaRiga }] of Object.entries(taglie)) {
    if (id_taglia === 'qta') continue;
    if (Number(qta)) await step('DOCRTGI', saveSize(db, row, { id_taglia, qta }, added));
    else if (!nuovaRiga) await step('DOCRTGC', db.run(sql`DELETE FROM documenti_r_tg WHERE id_rigo_app = ${row} AND id_taglia = ${id_taglia}`));
  }
}
