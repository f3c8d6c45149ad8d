// The sizes and colours in which articles are sold. The sizes of each size type are in a file of its own.
import { recordOf } from '#base/reading.ts';
import { safeName } from '#base/safe-name.ts';
import { readSent } from '#core/server/unreadable.ts';
import type { Sql } from '#database/database.ts';
import type { ColoriRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idExt_readFileJson, idOrdWriteJSON } from '#device/json-files.ts';
import { sizes, type Size } from './record.ts';
import { inOrder } from './rules/sizes.ts';

const folder = 'Articoli/Taglie';
const fileOf = (company: number, type: string): string => `${company}_${safeName(type)}`;

export const writeSizes = (company: number, type: string, taglie: readonly Size[]): Promise<void> => idOrdWriteJSON(folder, fileOf(company, type), { taglie });

/** The sizes of a type in their order. A type without a file has none. */
export async function readSizes(company: number, type: string): Promise<Size[]> {
  const file = await idExt_readFileJson(`${folder}/${fileOf(company, type)}.json`).catch(() => undefined);
  return inOrder(readSent(recordOf({ taglie: sizes }), file, 'taglie')?.taglie ?? []); // earlier versions wrote what the server had sent
}

/** What is known of a size or colour. */
type Known<T> = { readonly [K in keyof T]?: T[K] | null | undefined };

/** Finds a size by its id, or else by its code or position. */
export async function idArt_estraiTaglia(company: number, type: string, { idt, ctg, pos }: Known<Size>): Promise<Size | undefined> {
  const sizes = await readSizes(company, type);
  if (idt) return sizes.find((size) => size.idt === idt);
  if (ctg) return sizes.find((size) => size.ctg === ctg);
  return pos ? sizes.find((size) => Number(size.pos) === Number(pos)) : undefined; // a barcode has "07" for the position 7
}

type Colour = Pick<ColoriRow, 'id_colore' | 'cod_colore' | 'des_colore'>;

/** Finds a colour by its id, or else by its code. */
export async function idArt_estraiColore(db: Sql, company: number, { id_colore, cod_colore }: Known<Colour>): Promise<Colour | undefined> {
  const wanted = id_colore ? sql`id_colore = ${id_colore}` : sql`cod_colore = ${cod_colore ?? null}`;
  const [colour] = await db.select<Colour>(sql`SELECT id_colore, cod_colore, des_colore FROM colori WHERE id_az_mrv = ${company} AND ${wanted} ORDER BY id LIMIT 1`);
  return colour;
}
