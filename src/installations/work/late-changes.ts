import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import { idPra_getImpiantoPraticaOnline } from '../tree/download.ts';
import { workIn } from '../tree/record.ts';
import { storeBilled } from '../tree/store.ts';
import { workOf, type StoredWork } from './list.ts';
import { inDocuments } from './rules/in-documents.ts';
import { findDocument } from './unanswered.ts';

/**
 * Asks the server which of these rows are in a document by now, and returns the others. The office makes documents, too, and an answer may have got lost. Changes of what
 * is in a document come too late: the user is told, and gets the row as the server has it.
 */
export async function withoutBilled<Row extends PraticheArtRow>(db: Sql, company: number, rows: readonly Row[]): Promise<readonly Row[]> {
  const known = rows.filter(({ id_pratica_art }) => id_pratica_art);
  const areBilled = sql`sn_doc_generato = 'S' AND id_pratica_art_app IN ${oneOf(known.map(({ id_pratica_art_app }) => id_pratica_art_app))}`;
  const late: StoredWork[] = [];
  for (const id of new Set(known.map(({ id_pratica_t }) => id_pratica_t!))) {
    const installation = await idPra_getImpiantoPraticaOnline(db, company, id);
    if (!installation.risultato) throw new Failure(text('mob.G_ImpossibileCaricareDati')); // half an answer doesn't say that nothing is in a document
    const sent = workIn(installation);
    await storeBilled(db, id, sent.filter((record) => record.sn_doc_generato === 'S' && known.some(({ id_pratica_art }) => id_pratica_art === record.id_pratica_art)));
    await findDocument(db, company, id, sent);
    late.push(...await workOf(db, { id_pratica_t: id, id_ditta: company }, areBilled));
  }
  if (late.length > 0) void tell(inDocuments(late));
  return rows.filter((row) => !late.some(({ id_pratica_art_app }) => id_pratica_art_app === row.id_pratica_art_app));
}
