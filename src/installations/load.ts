import { Failure, worded } from '#base/failure.ts';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { reason } from '#ui/act.ts';
import { idPra_getImpiantoPraticaOnline } from './tree/download.ts';
import type { Installation } from './tree/node.ts';
import { idImp_getImpiantoPraticaDaDb } from './tree/read.ts';
import { workIn, type InstallationRecord } from './tree/record.ts';
import { idImp_salvaImpiantiSuDB } from './tree/store.ts';
import { findDocument, identifyDocument } from './work/unanswered.ts';
import { idImp_inviaPraticheArt, isWorkUnanswered } from './work/upload.ts';

interface Loaded extends Installation {
  /** Why it is not as on the server. */
  readonly notice?: string;
}

/** Loads the installation of a case: from the server or, if this is not possible, as it was stored last. */
export async function idImp_caricaImpiantoPratica(db: Sql, head: CaseListRow): Promise<Loaded> {
  try {
    const { info, risultato } = await refresh(db, head);
    const { head: tree, nodes } = await idImp_getImpiantoPraticaDaDb(db, head.id_pratica_t);
    return { head: { ...tree, ...(info?.attributi && { attributi: info.attributi }) }, nodes: nodes.map((node) => ({ ...risultato![node.ordinamento], ...node })) };
  } catch (error) {
    const stored = await idImp_getImpiantoPraticaDaDb(db, head.id_pratica_t).catch(() => { throw error; }); // it was never loaded
    return { ...stored, notice: reason(error) };
  }
}

/** Stores the server's copy, and returns it, because the device doesn't keep everything. */
async function refresh(db: Sql, head: CaseListRow): Promise<InstallationRecord> {
  const { id_pratica_t: id, id_ditta } = head;
  if (!idDev_checkNetwork()) throw new Failure(text('mob.Pra_SincImpPraOffline'));
  const failed = worded((reason) => `${text('mob.Pra_ErrSincImpPra')}<br>${reason}`);
  const sent = await latest(db, id_ditta!, id).catch(failed);
  await idImp_salvaImpiantiSuDB(db, id, id_ditta!, sent).catch(worded((reason) => `${text('mob.Pra_ErrSalvaImpPra')}<br>${reason}`));
  const candidates = await findDocument(db, id_ditta!, id, workIn(sent)).catch(failed);
  if (candidates.length === 0) return sent;
  if (await identifyDocument(id, candidates)) return refresh(db, head);
  throw new Failure(text('mob.Pra_MaybeArrived'));
}

/** Asks the server for an installation. Work that waits goes first, so that it is not overwritten. What the user reports while the server answers isn't in the answer. */
async function latest(db: Sql, company: number, id: number): Promise<InstallationRecord> {
  const refused = await idImp_inviaPraticheArt(db, company, sql`id_pratica_t = ${id}`);
  if (await isWorkUnanswered(db, id)) throw refused.length > 0 ? new Failure(refused.join('<br>')) : unanswered(); // the server may send it with an id, and it would be here twice
  const changes = changesOf(['pratiche_art']);
  const sent = await idPra_getImpiantoPraticaOnline(db, company, id);
  return changesOf(['pratiche_art']) === changes ? sent : latest(db, company, id);
}
