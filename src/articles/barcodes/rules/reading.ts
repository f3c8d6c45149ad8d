import type { CfgBcodeRow } from '#database/rows.ts';

/** The parts of a barcode, with the beginning of the columns that say where they are. */
const parts = {
  cod_alt: 'alter', cod_colore: 'colore', n_tag: 'n_tag', cod_tag: 'd_tag', t_tag: 't_tag', qta: 'qta', cod_lotto: 'cod_lotto', cod_lotto2: 'cod_lotto2',
  n_matricola: 'n_matricola', variante: 'variante', commessa: 'commessa', n_rigo_prod: 'n_rigo_prod', cod_fase: 'cod_fase', operazione: 'operazione',
  cod_pack: 'cod_pack',
} as const;

/**
 * What a barcode says: the alternative code of the article, its colour, its size (id, code, position and type), the quantity, and parts that are only kept. An
 * alternative code (`cod_alt`) stands for one colour and size, if the article has any. A new row of the document takes colour, size and quantity from here.
 */
export type BarcodeReading = Readonly<Partial<Record<keyof typeof parts | 'id_colore' | 'des_colore' | 'id_tag', string | null>>>;

/** Cuts a barcode into its parts. Those that are shorter than their place are filled up with blanks. */
export const cut = (layout: CfgBcodeRow, code: string): BarcodeReading => Object.fromEntries(
  Object.entries(parts).flatMap(([part, column]) => {
    const [first, last] = [layout[`${column}_in`], layout[`${column}_fi`]];
    return first && last ? [[part, code.slice(first - 1, last).trim()]] : [];
  }),
);
