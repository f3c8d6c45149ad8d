// What the user changes in the colours of a row. Each function returns the changed draft.
import Big from 'big.js';
import { big, rounded, type Amount } from '#base/amount.ts';
import type { ColourDraft, ColourEntry } from '#documents/rows/draft.ts';

type Sizes = ColourEntry['taglie'];

const NONE = rounded(big(0));

/** A typed number as it counts. Further decimals are cut off: 2.567 is 2.56. */
export const typedAmount = (typed: string, decimals: number): Amount => rounded(big(typed).round(decimals, Big.roundDown), decimals);

/** The discounts of the customer, if there are none. */
export const noOthers = { p4: null, p5: null, p6: null };

export const canBeOrdered = ({ bloccato }: ColourEntry): boolean => bloccato !== 'S';

/** Whether the quantities can't be changed: the colour can't be ordered, or its row is stored and the stock is known by date. */
export const hasFixedQuantities = (entry: ColourEntry): boolean => !canBeOrdered(entry) || entry.bloccato === 'G';

/** Changes one entry. */
export const withEntry = (draft: ColourDraft, { id_array }: ColourEntry, change: Partial<ColourEntry>): ColourDraft =>
  ({ ...draft, qtaColTag: draft.qtaColTag.map((entry) => (entry.id_array === id_array ? { ...entry, ...change } : entry)) });

/** The entries that the user sees, colour by colour. */
export const visible = ({ qtaColTag }: ColourDraft): ColourEntry[] => qtaColTag
  .filter(({ hidden }) => hidden !== 'S')
  .sort((a, b) => (a.cod_colore < b.cod_colore ? -1 : Number(a.cod_colore > b.cod_colore)) || a.id_array - b.id_array);

const totalOf = (taglie: Sizes): Amount => rounded(Object.values(taglie).reduce((sum, { qta }) => sum.plus(big(qta)), big(0)), 6);

/** The quantity of a size that can be ordered, now and after all arrivals. */
export const mostOf = ({ consegne }: ColourEntry, size: string): Amount =>
  rounded((consegne?.[size] ?? []).reduce((sum, { valore }) => sum.plus(big(valore)), big(0)), 6);

/** Changes the quantity of one size. */
export function withQuantity(draft: ColourDraft, entry: ColourEntry, size: string, qta: Amount): ColourDraft {
  const taglie = { ...entry.taglie, [size]: { ...entry.taglie[size]!, qta } };
  return withEntry(draft, entry, { taglie, qtaTot: totalOf(taglie) });
}

const each = (taglie: Sizes, change: Partial<Sizes[string]>): Sizes =>
  Object.fromEntries(Object.entries(taglie).map(([size, cell]) => [size, { ...cell, ...change }]));

/** The terms that an entry began with. A colour that the article no longer has keeps its own. */
function termsOf({ colDefault }: ColourDraft, entry: ColourEntry): Partial<ColourEntry> {
  const { prezzo, cod_um = null, sco1, sco2, sco3, others = noOthers, dt_cons = null, tp_movimento } = colDefault[entry.id_colore] ?? entry;
  return { prezzo, cod_um, sco1, sco2, sco3, others, dt_cons, tp_movimento };
}

/** Adds another row of the same colour with the same quantities and terms, and selects it. */
export const withCopy = (draft: ColourDraft, entry: ColourEntry): ColourDraft => ({
  ...draft, qtaColTag: [...draft.qtaColTag, {
    ...entry, id_array: draft.qtaColTag.length, id_rigo_app: null, nuovaRiga: true, hidden: 'N', selezionato: true,
    taglie: each(entry.taglie, { nuovaRiga: true }),
  }],
});

/** Adds an empty row of the same colour. */
export function withAnother(draft: ColourDraft, entry: ColourEntry): ColourDraft {
  const copied = withCopy(draft, entry);
  return withEntry(copied, copied.qtaColTag.at(-1)!, { ...termsOf(draft, entry), taglie: each(entry.taglie, { qta: NONE, nuovaRiga: true }), qtaTot: NONE });
}

const emptied = ({ taglie }: ColourEntry): Partial<ColourEntry> => ({ taglie: each(taglie, { qta: NONE }), qtaTot: NONE });

/** Empties a row of a colour. It disappears, unless it is the only one of its colour. When the document is saved, a stored row without quantities is deleted. */
export function cleared(draft: ColourDraft, entry: ColourEntry): ColourDraft {
  const isOnly = !visible(draft).some(({ id_array, id_colore }) => id_colore === entry.id_colore && id_array !== entry.id_array);
  return withEntry(draft, entry, { ...emptied(entry), ...(isOnly ? termsOf(draft, entry) : { hidden: 'S' }) });
}

/** Empties all rows of a colour, and shows only the first one. It can be filled again, also if it is stored. */
export function clearedColour(draft: ColourDraft, { id_colore }: ColourEntry): ColourDraft {
  const first = draft.qtaColTag.find((entry) => entry.id_colore === id_colore)!;
  const { tp_movimento: _, ...terms } = termsOf(draft, first);
  const free: Partial<ColourEntry> = { ...terms, ...(first.bloccato === 'G' ? { bloccato: 'N' } : {}) };
  const change = (entry: ColourEntry): ColourEntry => ({ ...entry, ...emptied(entry), ...(entry === first ? free : { hidden: 'S' }) });
  return { ...draft, qtaColTag: draft.qtaColTag.map((entry) => (entry.id_colore === id_colore ? change(entry) : entry)) };
}
