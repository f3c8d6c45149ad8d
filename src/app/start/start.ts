// Leads from the open database to the first screen. The app works without the server, so the user waits for it only after an update.
import { text } from '#base/texts.ts';
import { idL_getDitte, refreshCompany, settaAziendaDefault } from '#core/company/company.ts';
import { currentLanguage, getGlossario } from '#core/configuration/language.ts';
import { estraiProprietaLastSync } from '#core/last-sync.ts';
import { followTags, type NfcTag } from '#core/nfc.ts';
import { findDeviceNumber, idL_richiediAbilitazione } from '#core/server/device-number.ts';
import { restoreLogin } from '#core/server/login.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { deleteLeftFiles } from '#database/delete-files.ts';
import { syncLan } from '#database/flags.ts';
import { upgrade } from '#database/upgrade.ts';
import { all_caricaMimeType } from '#device/file-types.ts';
import { all_svuotaCache } from '#device/files.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { attempt } from '#ui/act.ts';
import { masked } from '#ui/mask.ts';
import { open, openHomeBy } from '#ui/stack.ts';
import { followDays, settleBeforeWork } from './before-work.ts';
import { loadTexts, refreshCompanies } from '../companies.ts';
import { gui_prepare_initial_setting, openHome } from '../home.ts';
import { offerLogin } from '../login.ts';
import { permessiPush } from '../notifications.ts';
import { removeTraces } from '../settings/erase.ts';

/** Opens the desktop, or the login if no user is logged in. `updated` is true if the database had another version. */
export async function idA_startApp(db: Sql, updated: boolean): Promise<void> {
  const [accepted, user] = await Promise.all((['AUTH', 'user'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code)));
  const isLoggedIn = accepted === 'S' && user !== ''; // an older app logged a user without companies out, but kept the mark
  if (accepted !== 'S' && (await idL_getDitte(db)).length === 0) await removeTraces(db); // with the mark there can be unsent work, whose files must stay
  await Promise.all([restoreLogin(db), chooseLanguage(db), chooseCompany(db), estraiProprietaLastSync(db), findDeviceNumber(db)]);
  offerLogin();
  openHomeBy(openHome); // not earlier: the back button must not lead into an app that couldn't start
  if (isLoggedIn) void openHome();
  const ready = attempt(() => masked(text('mob.Load_Loading'), async () => {
    if (!updated) await upgrade(db); // usually there is nothing to do, so the first screen does not wait for it
    if (!isLoggedIn) return;
    if (updated && idDev_checkNetwork()) await refreshCompanies(db).catch(console.warn); // the user has to wait, because this may change the current company
    await settleBeforeWork(db);
  }));
  void followTags(ready, (tag) => handleTag(db, tag));
  await ready;
  if (isLoggedIn) followDays(db);
  void (isLoggedIn ? refresh(db) : attempt(() => firstLogin(db)));
  tidyUp(db).catch(console.warn);
}

async function handleTag(db: Sql, tag: NfcTag): Promise<void> {
  const { idDev_defaultNfcCallback } = await import('../subsystems.ts');
  await idDev_defaultNfcCallback(db, tag);
}

async function firstLogin(db: Sql): Promise<void> {
  await open('loginPanel');
  followDays(db);
  void openHome();
  permessiPush(db).catch(console.warn);
  await gui_prepare_initial_setting();
}

const chooseLanguage = async (db: Sql): Promise<void> => getGlossario(db, await currentLanguage(db));

/** Reads the current company. If there is none, the last one in the list is chosen. */
async function chooseCompany(db: Sql): Promise<void> {
  const companies = await idL_getDitte(db);
  const last = companies.at(-1);
  if (last && !companies.some(({ azdef }) => azdef === 'S')) await settaAziendaDefault(db, last.id_az_mrv);
  else await refreshCompany(db);
}

/** Downloads data that may have changed on the server. */
async function refresh(db: Sql): Promise<void> {
  permessiPush(db).catch(console.warn);
  if (!idDev_checkNetwork()) return;
  if (syncLan.value !== 'S') await loadTexts(db);
  await idL_richiediAbilitazione(db).catch(console.warn);
}

/** Work that can wait until the first screen is shown. */
async function tidyUp(db: Sql): Promise<void> {
  const { correctEarlierDocuments, giri_eliminaVisiteVecchie, upgradeContracts } = await import('../subsystems.ts'); // loaded together with all other screens
  await Promise.all([correctEarlierDocuments(db), upgradeContracts(db), giri_eliminaVisiteVecchie(db), deleteLeftFiles(db), all_svuotaCache(), all_caricaMimeType()]);
}
