// Reads the rows of a document, page by page.
import type { ReadonlySignal } from '@preact/signals-core';
import { step } from '#base/failure.ts';
import { idArt_cercaImgColori } from '#articles/pictures/colours.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { onlySecond } from '#documents/rules/entry-unit.ts';
import type { PackagingOfRow } from '#documents/rules/row-cells.ts';
import { rowOf, type RowRecord } from '#documents/storage/record.ts';

/** A row of a document that is only on the server tells itself what its colour is called. */
type Row = DocumentiRRow & Pick<RowRecord, 'cod_colore' | 'des_colore'>;

/** A row with what the device knows of its article. */
export interface GridRow extends Found {
  readonly row: DocumentiRRow;
  /** The address of the colour's picture. */
  readonly picture?: ReadonlySignal<string> | undefined;
}

interface Found extends PackagingOfRow {
  /** Null if the company's articles don't have it. */
  readonly article: string | null;
  readonly name: string | null;
  readonly cod_colore: string | null;
  readonly des_colore: string | null;
  readonly var_col: string | null;
}

/** The tables of what the device knows of the articles. */
export const tablesOfArticles = ['articoli', 'colori', 'art_colori', 'confezioni'] as const;

/** Reads the first rows of a document. Those of the `known` ones that have not changed stay the same objects. */
export async function readRows(db: Sql, header: DocumentHeader, limit: number, known: readonly GridRow[]): Promise<GridRow[]> {
  const rows = header.righe ? onServer(header).slice(0, limit) : await step('DOCR 3', db.select<Row>(sql`
    SELECT * FROM documenti_r WHERE id_testa_app = ${header.id_app} ORDER BY ${setting('ORDRI') === 'C' ? sql`cod_art,` : sql``} id_rigo_app LIMIT ${limit}`));
  const before = new Map(known.map((each) => [each.row.id_rigo_app, each]));
  const isKnown = (row: DocumentiRRow): boolean => JSON.stringify(before.get(row.id_rigo_app)?.row) === JSON.stringify(row);
  const read = new Map((await completed(db, header, rows.filter((row) => !isKnown(row)))).map((each) => [each.row.id_rigo_app, each]));
  return rows.map(({ id_rigo_app }) => read.get(id_rigo_app) ?? before.get(id_rigo_app)!);
}

/** The rows of a document that is only on the server. They have no ids on the device. */
const onServer = ({ righe }: DocumentHeader): Row[] => righe!.map((record, i) => ({ ...record, ...rowOf(record, 0, null), id_rigo_app: -1 - i }) as Row);

/** Adds the article, the colour and the packaging. An article's own packaging counts more than one for all articles, which has no article. */
async function completed(db: Sql, { id_ditta, tp_art_conf, GUMIS }: DocumentHeader, rows: readonly Row[]): Promise<GridRow[]> {
  if (!rows.length) return [];
  const keys = rows.map((row) => [row.id_articolo, row.id_colore, row.cod_conf, row.descr_art, row.cod_colore, row.des_colore].map((key) => key && String(key)));
  const unit = onlySecond(GUMIS) ? sql`a.um2_` : sql`a.um_`;
  const found = await step('DOCR 4', db.select<Found>(sql`
    SELECT a.id_articolo AS article, coalesce(a.descr_art, k.value ->> 3) AS name, coalesce(c.cod_colore, k.value ->> 4) AS cod_colore,
      coalesce(c.des_colore, k.value ->> 5) AS des_colore, p.operatore, p.coefficiente,
      coalesce(nullif(p.cod_um, ''), CASE p.tp_um_mov WHEN 'I' THEN ${unit}i WHEN 'A' THEN ${unit}a ELSE ${unit}v END) AS cod_um,
      (SELECT var_col FROM art_colori v WHERE v.id_articolo = a.id_articolo AND v.id_az_mrv = a.id_az_mrv AND v.id_colore = c.id_colore LIMIT 1) AS var_col
    FROM json_each(${JSON.stringify(keys)}) k
    LEFT JOIN articoli a ON a.id_articolo = k.value ->> 0 AND a.id_az_mrv = ${id_ditta}
    LEFT JOIN colori c ON c.id_colore = k.value ->> 1 AND c.id_az_mrv = ${id_ditta}
    LEFT JOIN confezioni p ON p.rowid = (
      SELECT rowid FROM confezioni o
      WHERE o.cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${id_ditta}) AND o.id_articolo IN (a.id_articolo, '') AND o.cod_conf = k.value ->> 2
      ORDER BY o.tp_conf = 'Generica', o.tp_um_mov IS NOT ${tp_art_conf}, rowid LIMIT 1)
    ORDER BY k.key`));
  const pictures = await picturesOf(rows, found);
  return rows.map((row, i) => ({ ...found[i]!, row, picture: pictures.get(pictureKey(row)) }));
}

const pictureKey = ({ cod_art, id_colore }: DocumentiRRow): string => JSON.stringify([cod_art, id_colore]);

/** The pictures of the colours, each searched once. */
async function picturesOf(rows: readonly DocumentiRRow[], found: readonly Found[]): Promise<ReadonlyMap<string, GridRow['picture']>> {
  const colours = new Map(rows.flatMap((row, i) => {
    const { cod_colore, var_col } = found[i]!;
    return cod_colore ? [[pictureKey(row), { cod_art: row.cod_art ?? '', cod_colore, var_col }] as const] : [];
  }));
  const addresses = colours.size && setting('AZCOL') === 'S' ? await idArt_cercaImgColori([...colours.values()]) : [];
  return new Map([...colours.keys()].map((key, i) => [key, addresses[i]]));
}
