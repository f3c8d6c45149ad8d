// Some work needs fresh data. If it is old, the user has to synchronise it first.
import { dayOf } from '#base/dates.ts';
import { step } from '#base/failure.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { currentKey } from '#contacts/current-key.ts';
import { idOf, type Person } from '#contacts/person.ts';
import { idSO_lanciaSyncPunt } from '#contacts/subject-sync/areas.ts';
import { hasArea, syncArea, type Area, type SyncCompany } from '#core/area.ts';
import { company, getDescrizioneDitta, getIdDitta, setting } from '#core/company/company.ts';
import { getAttivaPresaOrdini, isAttivoCatalogo } from '#core/company/modules.ts';
import { getJsonLastSyncroDate, type AreaCode } from '#core/last-sync.ts';
import { serverTime } from '#core/server/time.ts';
import { synchronising } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { idO_getInfoAz, lastGetInfoAzSync } from '#documents/exchange/information.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { articleAreas } from '../areas.ts';
import { stockArea } from './area.ts';

const MINUTE = 60_000;

const current = (): SyncCompany => ({ ...company.value, name: getDescrizioneDitta() });

/** When an area of the current company was last synchronised. It is 0 when it never was. */
const syncedAt = (area: AreaCode): number => Number(getJsonLastSyncroDate()[`${getIdDitta()}|${area}`] ?? 0);

const isToday = (time: number): boolean => dayOf(time) === dayOf(serverTime());

const askToSync = (): Promise<boolean> => idOrd_openConfirm('', text('mob.Doc_DatiNonAgg'), text('mob.G_Syncro'), text('mob.G_Annulla'));

/** Synchronises areas of the current company, also if the user has switched it off for the full synchronisation. */
const sync = (db: Sql, areas: readonly Area[]): Promise<void> => synchronising(db, async () => {
  for (const area of areas) await syncArea(db, area, async () => [current()]);
});

/** Whether articles may be added to a document: some companies want the stock to be no older than some minutes. */
export async function idSMaga_checkDISTM(db: Sql): Promise<boolean> {
  const minutes = Number(setting('DISTM'));
  if (!minutes || !hasArea(current(), stockArea) || serverTime() <= syncedAt('_MAGA') + minutes * MINUTE) return true;
  if (!await askToSync()) return false;
  await sync(db, [stockArea]);
  return true;
}

/** The customer or prospect that last passed the daily check, with its kind and the time: "104_S_1766448000000". */
const passed = () => stored(`DISAN_${getIdDitta()}`, '');

/** A prospect may become a customer when it is synchronised. */
function nameOf(person: Person): string {
  const { tipo, id } = currentKey({ tipo: person.tipo, id: idOf(person) });
  return `${id}_${tipo}_`;
}

/**
 * Whether work for a person may begin: some companies want the data of a customer or prospect, and all articles, to be of today. Whatever the work needs has to be
 * read after this, because it may be new.
 */
export async function idSMaga_checkDISAN(db: Sql, person: Person): Promise<boolean> {
  if (setting('DISAN') !== 'S' || !['S', 'P'].includes(person.tipo)) return true;
  const who = nameOf(person);
  const isKnown = passed().value.startsWith(who) && isToday(Number(passed().value.slice(who.length)));
  const needsNone = !(isAttivoCatalogo() || getAttivaPresaOrdini());
  const hasArticles = needsNone || (isToday(syncedAt('_ARTI')) && isToday(syncedAt('_LIST')));
  const hasInformation = needsNone || isToday(lastGetInfoAzSync.value);
  if (!isKnown || !hasArticles || !hasInformation) {
    if (!await askToSync()) return false;
    await sync(db, [...(hasArticles ? [] : articleAreas), ...(isKnown ? [] : [stockArea])]); // the stock is that of the articles that are there
    if (!isKnown) await idSO_lanciaSyncPunt(db, person);
    if (!hasInformation) await synchronising(db, () => step('STAG', idO_getInfoAz(db)));
  }
  passed().value = nameOf(person) + serverTime();
  return true;
}
