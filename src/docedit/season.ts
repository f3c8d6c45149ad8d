import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idO_getNextNumeroDoc } from '#core/counters.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import type { Season } from '#documents/configuration.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { counterOf } from '#documents/numbering.ts';
import { withSeason } from '#documents/rules/header-changes.ts';

/** Puts a new document into a season, and shows the number that it will probably get there. */
export async function numbered(db: Sql, header: DocumentHeader, season: Season): Promise<DocumentHeader> {
  const { id_ditta, cod_num } = header;
  if (!cod_num || !deviceNumber.value) throw new Failure(text('mob.Doc_impCalcNumDoc'));
  return { ...withSeason(header, season), nr_doc_web: await idO_getNextNumeroDoc(db, await counterOf(db, id_ditta, cod_num, season.ide)) };
}
