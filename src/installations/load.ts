import { Failure, worded } from '#base/failure.ts';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { setting } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { reason } from '#ui/act.ts';
import type { Installation } from './tree/node.ts';
import { idImp_getImpiantoPraticaDaDb } from './tree/read.ts';
import { installationRecord, type InstallationRecord } from './tree/record.ts';
import { idImp_salvaImpiantiSuDB } from './tree/store.ts';
import { idImp_inviaPraticheArt } from './work/upload.ts';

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
    return { ...await idImp_getImpiantoPraticaDaDb(db, head.id_pratica_t), notice: reason(error) };
  }
}

/** Stores the server's copy, and returns it, because the device doesn't keep everything. */
async function refresh(db: Sql, head: CaseListRow): Promise<InstallationRecord> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.Pra_SincImpPraOffline'));
  const sent = await idPra_getImpiantoPraticaOnline(db, head).catch(worded((reason) => `${text('mob.Pra_ErrSincImpPra')}<br>${reason}`));
  await idImp_salvaImpiantiSuDB(db, head.id_pratica_t, head.id_ditta!, sent).catch(worded((reason) => `${text('mob.Pra_ErrSalvaImpPra')}<br>${reason}`));
  return sent;
}

/** Asks the server for an installation. Work that waits goes first, so that it is not overwritten. What the user reports while the server answers isn't in the answer. */
async function idPra_getImpiantoPraticaOnline(db: Sql, head: CaseListRow): Promise<InstallationRecord> {
  const { id_pratica_t: id, id_ditta } = head;
  await idImp_inviaPraticheArt(db, id_ditta!, sql`id_pratica_t = ${id}`);
  const changes = changesOf(['pratiche_art']);
  const sent = await callServer(
    db, 'res/mobile/Impianti/getImpiantoByIdPratica', { aziende: id_ditta!, id_pra: id, id_lingua: setting('LANGD') || 'IT' }, 'pra_imp', installationRecord);
  return changesOf(['pratiche_art']) === changes ? sent : idPra_getImpiantoPraticaOnline(db, head);
}
