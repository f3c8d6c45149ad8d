// Downloads the codes by which articles are known besides their own: barcodes, and the codes that customers use.
import { step } from '#base/failure.ts';
import { asCode, asId, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';

const alternativeCode = recordOf({
  ida: needed(asCode),
  /** The letter of the kind of code. */
  tip: asCode,
  cda: needed(asCode),
  /** The customer, if the code is the customer's own. */
  ids: asId,
  /** The colour and size that the code stands for. */
  idc: asId,
  idt: asId,
  cdt: asCode,
});
const alternativeCodes = listOf(alternativeCode, 'ida', 'tip', 'cda', 'ids', 'idc', 'idt', 'cdt');
type AlternativeCode = Read<typeof alternativeCode>;

/** Replaces the alternative codes of some articles. If the server has none for a whole block of articles, the stored ones stay. */
export const idBar_syncAlternativi = (db: Sql, company: number, articles: readonly string[]): Promise<void> => inBlocks({
  label: 'mob.Load_ScaricoCodAlternativi', items: articles, size: 100, atOnce: 6,
  ask: (ids) => step('syncArtAlt 3', ask(db, company, ids)),
  store: (codes, ids) => step('syncArtAlt 2', store(db, company, codes, ids)),
});

async function ask(db: Sql, company: number, ids: readonly string[]): Promise<readonly AlternativeCode[]> {
  const payload = { aziende: String(company), area: 'artal', idarts: ids.join() };
  const { artal } = await callServer(db, 'res/mobile/RestMobile/getArts', payload, 'resarts', recordOf({ artal: alternativeCodes }));
  if (!artal) throw unanswered();
  return artal;
}

async function store(db: Sql, company: number, codes: readonly AlternativeCode[], articles: readonly string[]): Promise<void> {
  if (codes.length === 0) return;
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM art_alt WHERE id_az_mrv = ${company} AND id_articolo IN ${oneOf(articles)}`);
    await insert(db, 'art_alt', codes.map(({ ida, tip, cda, ids, idc, idt, cdt }) => ({
      id_articolo: ida, id_az_mrv: company, tipo: tip, cod_alternativo: cda, id_soggetto: ids, id_colore: idc, id_taglia: idt, cod_taglia: cdt,
    })));
  });
}
