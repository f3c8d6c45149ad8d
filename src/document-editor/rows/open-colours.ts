// Opens all stored rows of an article that is ordered by colour or size.
import { big, rounded, type Amount } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { idCat_caricaInfoArticolo } from '#catalogue/article-information.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { coloursOfRow, withoutColour } from '#documents/rows/colour-entries.ts';
import type { ColourDraft, ColourEntry } from '#documents/rows/draft.ts';
import { withAnother, withCopy, withEntry } from '../colours/rules/entries.ts';
import { withStored, type StoredColour } from './rules/stored-colours.ts';

/** What the user wants with a row: to open it, to copy it, or to add another one in its colour. */
export type Wish = 'open' | 'copy' | 'add';

const zero = rounded(big(0));

interface Wanted { readonly article: PricedArticle; readonly row: number; readonly wish: Wish }

/** Opens all rows of a document with an article, and selects the one that was tapped or a new one. */
export async function openColours(db: Sql, header: DocumentHeader, { article, row, wish }: Wanted): Promise<ColourDraft> {
  const { id_app, id_mrv } = header;
  const rows = await storedColours(db, header, article.id_articolo);
  const { cod_art, cod_um, id_iva, note, des_artsos } = rows.find(({ id_rigo_app }) => id_rigo_app === row)!;
  const complete = await idCat_caricaInfoArticolo(db, article, header);
  const { qtaColTag, colDefault } = await coloursOfRow(db, header, complete);
  const draft: ColourDraft = {
    id_rigo_app: null, id_testa_app: id_app!, id_testa_mrv: id_mrv, id_articolo: article.id_articolo,
    cod_art: cod_art ?? '', des_art: article.descr_art ?? '', des_artsos: des_artsos ?? '', note: note ?? '', cod_um, id_iva, des_iva: '', qta: zero, unitario: zero,
    colDefault, qtaColTag: withStored(qtaColTag, rows, { empty: withoutColour(complete), bloccato: hasStockByDate() ? 'G' : 'N' }), nuovaRiga: false,
  };
  return begin({ ...draft, opened: draft }, draft.qtaColTag.find(({ id_rigo_app }) => id_rigo_app === row)!, wish);
}

/** Selects the entry that the user wants to change. A new one can be changed, also if the stored ones can't. */
function begin(draft: ColourDraft, tapped: ColourEntry, wish: Wish): ColourDraft {
  if (wish === 'open') return withEntry(draft, tapped, { selezionato: true });
  const next = wish === 'copy' ? withCopy(draft, tapped) : withAnother(draft, tapped);
  return withEntry(next, next.qtaColTag.at(-1)!, { bloccato: 'N' });
}

/** The rows of a document with an article, and their sizes. */
async function storedColours(db: Sql, { id_ditta, id_app }: DocumentHeader, article: string): Promise<StoredColour[]> {
  const rows = await step('DOCR 5', db.select<Omit<StoredColour, 'sizes'> & { readonly sizes: string }>(sql`
    SELECT r.*, c.cod_colore, c.des_colore, (SELECT json_group_object(id_taglia, qta) FROM documenti_r_tg t WHERE t.id_rigo_app = r.id_rigo_app) AS sizes
    FROM documenti_r r LEFT JOIN colori c ON c.id_colore = r.id_colore AND c.id_az_mrv = ${id_ditta}
    WHERE id_testa_app = ${id_app} AND id_articolo = ${article} ORDER BY r.id_rigo_app`));
  return rows.map((row) => ({ ...row, sizes: JSON.parse(row.sizes) as Record<string, Amount> }));
}
