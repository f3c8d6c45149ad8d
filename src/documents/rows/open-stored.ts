// Opens a stored row of a document.
import { big, rounded } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import { idO_getDatiConversioneUM } from '#articles/conversions.ts';
import { packagingsFor } from '#articles/packagings.ts';
import type { BarcodeReading } from '#articles/barcodes/rules/reading.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ArticoliRow, ColoriRow, DocumentiRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '../header.ts';
import { isApart, toFirst, toSecond, withQuantity } from '../rules/row-quantities.ts';
import type { Movement, PlainDraft } from './draft.ts';
import { packagingTerms, quantityRead } from './prepare.ts';
import { plus } from './store.ts';

type Stored = DocumentiRRow & { readonly id_articolo: string } & Pick<ColoriRow, 'cod_colore' | 'des_colore'>
  & Pick<ArticoliRow, 'descr_art' | 'tp_qta' | 'cod_tp_taglia' | 'sn_colore' | 'um_v' | 'um2_v' | 'um_a' | 'um2_a' | 'um_i' | 'um2_i'>;

const zero = rounded(big(0));

interface Wanted {
  readonly row: number;
  /** Whether it becomes a new row. */
  readonly asCopy?: boolean;
  /** After a barcode the row is about the size that was read. The quantity that was read is added, or is that of the copy. */
  readonly reading?: BarcodeReading | undefined;
}

/** Opens a stored row, to be changed or copied. */
export async function idO_apriRighePerArticolo(db: Sql, header: DocumentHeader, { row, asCopy = false, reading }: Wanted): Promise<PlainDraft> {
  const [stored] = await step('DOCR 1', db.select<Stored>(sql`
    SELECT r.*, a.descr_art, a.tp_qta, a.cod_tp_taglia, a.sn_colore, a.um_v, a.um2_v, a.um_a, a.um2_a, a.um_i, a.um2_i, c.cod_colore, c.des_colore
    FROM documenti_r r JOIN articoli a ON a.id_articolo = r.id_articolo AND a.id_az_mrv = ${getIdDitta()}
    LEFT JOIN colori c ON c.id_colore = r.id_colore AND c.id_az_mrv = a.id_az_mrv
    WHERE r.id_rigo_app = ${row}`));
  const [before, read] = [await draftOf(db, header, stored!, reading), quantityRead(reading)];
  const draft = Number(read) ? withQuantity(before, header, 1, asCopy ? read : plus(before.qta, read)) : before;
  return asCopy ? { ...draft, id_rigo_app: null, nuovaRiga: true } : { ...draft, opened: before };
}

async function draftOf(db: Sql, header: DocumentHeader, row: Stored, reading?: BarcodeReading): Promise<PlainDraft> {
  const { id_articolo, cod_um, cod_um2, unitario, cod_conf, qta_base, tp_qta } = row;
  const conversion = cod_um && cod_um2 ? await idO_getDatiConversioneUM(db, id_articolo, cod_um, cod_um2) : undefined;
  const units = conversion ? { operatore_um: conversion.operatore, coeff_um: conversion.coeff } : unitsOf(row);
  const size = row.cod_tp_taglia ? await sizeOf(db, row, reading) : undefined;
  const qta = size?.qta ?? row.qta ?? zero;
  const confezioni = await packagingsFor(db, header, row);
  const packaging = confezioni.find((offered) => cod_conf && offered.cod_conf === cod_conf);
  const isPerSecond = row.tp_prezzo === 'S' && cod_um2;
  return {
    id_rigo_app: row.id_rigo_app, id_testa_app: row.id_testa_app, id_testa_mrv: row.id_testa_mrv,
    id_articolo, cod_art: row.cod_art ?? '', des_art: row.descr_art ?? '', des_artsos: row.des_artsos ?? '', note: row.note ?? '',
    id_iva: row.id_iva, des_iva: '', nuovaRiga: false,
    um_v: row.um_v, cod_um, qta, cod_um2, qt2: Number(row.qt2) ? row.qt2! : (isApart(row) ? null : toSecond(qta, units)) ?? zero, ...units, tp_qta: tp_qta ?? '',
    ...isPerSecond ? { unitario: toSecond(unitario, units), unitario2: unitario } : { unitario, unitario2: toFirst(unitario, units) },
    tp_prezzo: row.tp_prezzo === 'S' ? 'S' : 'P', promo_attiva: false,
    p1: row.p1 ?? zero, p2: row.p2 ?? zero, p3: row.p3 ?? zero, p4: row.p4 ?? zero, p5: row.p5 ?? zero, p6: row.p6 ?? zero,
    tp_movimento: (row.tp_movimento || 'N') as Movement, dt_consegna: row.dt_consegna, cod_dep: row.cod_dep, des_dep: '',
    confezioni, ...packagingTerms(packaging), cod_conf: cod_conf ?? '', qta_conf: qta_base ?? zero, // also if the packaging is no longer offered
    ...(row.id_colore || size) && {
      id_colore: row.id_colore, cod_colore: row.cod_colore ?? '', des_colore: row.des_colore ?? '', sn_colore: row.sn_colore === 'S' ? 'S' : 'N',
      cod_tp_taglia: row.cod_tp_taglia, id_taglia: null, cod_taglia: null, ...size?.names,
    },
  };
}

/** How the units of a row belong together if the company no longer says it: as its quantities do. Otherwise a price per second unit would be for the old quantity. */
const unitsOf = ({ cod_um2, qta, qt2 }: Stored) => ({ operatore_um: '*', coeff_um: cod_um2 && Number(qta) && Number(qt2) ? rounded(big(qt2).div(big(qta)), 12) : null } as const);

/** The size that a barcode says, with its quantity in the row. */
async function sizeOf(db: Sql, { id_rigo_app }: Stored, { id_tag = null, cod_tag = null }: BarcodeReading = {}) {
  const [stored] = await db.select<Pick<DocumentiRRow, 'qta'>>(sql`SELECT qta FROM documenti_r_tg WHERE id_rigo_app = ${id_rigo_app} AND id_taglia = ${id_tag} LIMIT 1`);
  return id_tag ? { qta: stored?.qta ?? zero, names: { id_taglia: id_tag, cod_taglia: cod_tag } } : undefined;
}
