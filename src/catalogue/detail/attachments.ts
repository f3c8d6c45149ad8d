// The attachments of an article, which are only on the server.
import type { AttachmentListEntry, AttachmentOwner } from '#attachments/owner.ts';
import { attachmentsIn } from '#attachments/rules/listed.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';

interface Listed extends AttachmentListEntry { readonly area: string }

export const attachmentsOfArticle = (db: Sql, { id_articolo }: Pick<PricedArticle, 'id_articolo'>): AttachmentOwner =>
  ({ area: 'ARTICOLO', list: () => idArt_getAllegatiByIdArticolo(db, id_articolo) });

async function idArt_getAllegatiByIdArticolo(db: Sql, article: string): Promise<AttachmentListEntry[]> {
  const payload = { aziende: getIdDitta(), id_art: Number(article) };
  const { risultato } = await callServer<{ risultato: readonly Listed[] }>(db, 'res/mobile/Articoli/getAllegatiByIdArticolo', payload, 'all_art');
  if (!risultato) throw unanswered();
  return attachmentsIn(risultato);
}
