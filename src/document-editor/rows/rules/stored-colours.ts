// Puts the stored rows of an article into its colours, so that all of them can be changed together.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import type { ColourEntry, Movement } from '#documents/rows/draft.ts';

export interface StoredColour extends DocumentiRRow {
  readonly cod_colore: string | null;
  readonly des_colore: string | null;
  /** Its quantities by the size's id. Without sizes there is none. */
  readonly sizes: Readonly<Record<string, Amount>>;
}

const zero = rounded(big(0));

interface Stored { readonly empty: ColourEntry; readonly bloccato: 'G' | 'N' }

/**
 * The first row of a colour takes its entry, and each further one gets an entry of its own. A colour or a size that the article no longer has stays as long as a
 * row has it; such a colour begins as the `empty` entry. `bloccato` says whether the quantities can be changed.
 */
export function withStored(entries: readonly ColourEntry[], rows: readonly StoredColour[], { empty, bloccato }: Stored): ColourEntry[] {
  const all = [...entries];
  for (const row of rows) {
    const colour = row.id_colore || empty.id_colore;
    const first = all.findIndex(({ id_colore }) => id_colore === colour);
    const known = all[first] ?? { ...empty, id_colore: colour, cod_colore: row.cod_colore ?? '', des_colore: row.des_colore ?? '', sn_sempre_ord: 'N' };
    const at = known.id_rigo_app === null && first >= 0 ? first : all.length;
    all[at] = { ...filled({ ...known, taglie: empty.taglie }, row), id_array: at, bloccato };
  }
  return all;
}

function filled(entry: ColourEntry, { id_rigo_app, unitario, cod_um, p1, p2, p3, p4, p5, p6, dt_consegna, tp_movimento, qta, sizes }: StoredColour): ColourEntry {
  const quantities = Object.keys(sizes).length || !('qta' in entry.taglie) ? sizes : { qta: qta ?? zero };
  return {
    ...entry, id_rigo_app, prezzo: unitario ?? zero, cod_um, sco1: p1 ?? zero, sco2: p2 ?? zero, sco3: p3 ?? zero, others: { p4, p5, p6 }, dt_cons: dt_consegna, qtaTot: qta ?? zero,
    nuovaRiga: false, tp_movimento: (tp_movimento || 'N') as Movement,
    taglie: { ...entry.taglie, ...Object.fromEntries(Object.entries(quantities).map(([size, qta]) => [size, { qta, nuovaRiga: false }])) },
  };
}
