// Opens the details of an article.
import { attachmentsOfArticle } from '#attachments/on-server.ts';
import { idArt_cercaImgColori } from '#articles/pictures/colours.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { Order } from '#documents/header.ts';
import { open } from '#ui/stack.ts';
import { idCat_controllaArticoloInDoc } from '../add-article.ts';
import { idCat_caricaInfoArticolo } from '../article-information.ts';
import { valuesOf } from './values.ts';

/** Shows an article in full. From there the user can add it to the document that it is for, or see its attachments. It ends when the user has left these, too. */
export async function idCat_apriDettaglioArt(db: Sql, listed: PricedArticle, order?: Order): Promise<void> {
  const article = await idCat_caricaInfoArticolo(db, listed, order?.value);
  const pictures = await idArt_cercaImgColori(article.colori.map((colour) => ({ ...colour, cod_art: article.cod_art ?? '' })));
  const colours = article.colori.map((colour, i) => ({ ...colour, url: pictures[i] }));
  const chosen = await open('idArtDetail', { article, order, colours, values: await valuesOf(db, article) });
  if (chosen === 'add') await idCat_controllaArticoloInDoc(db, order!, listed);
  if (chosen === 'attachments') await open('allegatiPanel', { owner: attachmentsOfArticle(db, { company: getIdDitta(), id: Number(article.id_articolo) }) });
}
