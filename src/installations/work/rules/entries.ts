// What is entered in a row of work. The office corrects it, too.
import type { NewRow } from '#database/insert.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { amountsOf } from './amounts.ts';

/** A stored row with its serial numbers as a JSON list. */
export interface WorkWithSerials extends PraticheArtRow { readonly matricole: string }

/** These make sense only together: what was done, how much of it and at which price, and the depot with the warranty. */
export const groups = [
  ['tipo_rigo', 'id_articolo', 'um', 'qta', 'ora_inizio', 'ora_fine', 'importo', 'p1', 'p2', 'p3', 'p4', 'p5', 'p6', 'id_iva', 'rif_id_doc_r', 'matricole'],
  ['sn_garanzia', 'cod_deposito', 'des_deposito'],
] as const;
const others = ['id_pratica_imp_r', 'data_operazione', 'id_utente', 'des_art_sost', 'note_pub', 'note', 'info_1', 'costo_unitario', 'tot_costo_standard'] as const;
export const names = [...groups.flat(), ...others];

export type Entries = Pick<WorkWithSerials, typeof names[number]>;

/** Work without a type counts as a spare part, and only work that is deleted may have no article. All else that is zero or empty is stored as NULL. */
const usual: Partial<Entries> = { tipo_rigo: 'R', id_articolo: 0, sn_garanzia: 'N' };

export const entriesOf = (row: { readonly [Name in keyof Entries]?: unknown }): Entries =>
  Object.fromEntries(names.map((name) => [name, row[name] || (usual[name] ?? null)])) as Entries;

export const isSame = (one: Entries, other: Entries): boolean => names.every((name) => one[name] === other[name]);

/** The columns of a row that the user has changed. Its amounts follow from the entries. */
export function columnsOf(all: Entries): NewRow<'pratiche_art'> {
  const { matricole: _, ...entries } = all; // they have a table of their own
  const { gross, net } = amountsOf(entries);
  return { ...entries, imp_netto_rigo: Number(net) ? net : null, tot_ricambi: Number(gross) ? gross : null, des_sconto: null, sn_modificato: 'S' };
}
