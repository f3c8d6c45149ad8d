import { Failure } from '#base/failure.ts';
import { asText, mapOf, recordOf } from '#base/reading.ts';
import { allGlossario, italian, text, type TextKey } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { leavable } from '#ui/mask.ts';
import { getIdDitta } from '../company/company.ts';
import { callServer } from '../server/calls.ts';
import type { ServerError } from '../server/request.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '../settings.ts';

interface Language { readonly name: string; texts(): Promise<{ default: Readonly<Record<TextKey, string>> }> }

/** The languages to choose from. The Italian texts are part of the code; the others are in files that are loaded when they are needed. */
export const languages: ReadonlyMap<string, Language> = new Map(Object.entries({
  IT: { name: 'Italiano', texts: async () => ({ default: italian }) },
  EN: { name: 'English', texts: () => import('../../../resources/json/glossarioEN.json') },
  FR: { name: 'Français', texts: () => import('../../../resources/json/glossarioFR.json') },
  DE: { name: 'Deutsch', texts: () => import('../../../resources/json/glossarioDE.json') },
}));

/** Loads the texts of a language, and then the company's customised texts. If one of them fails, the app starts all the same. */
export async function getGlossario(db: Sql, language = 'IT'): Promise<void> {
  const file = await languages.get(language)?.texts().catch((error) => console.error(`ERROR - LOAD GLOSSARIO ${language}`, error));
  allGlossario.value = file?.default ?? italian;
  await caricaGlossarioPers(db).catch((error) => console.error('ERROR - LOAD GLOSSARIO PERSONALIZZATO', error));
}

/** Puts the company's customised texts in the place of those of the app. */
async function caricaGlossarioPers(db: Sql): Promise<void> {
  const rows = await db.select<{ chiave: string; testo: string }>(sql`SELECT chiave, testo FROM glossario WHERE testo IS NOT NULL`);
  allGlossario.value = { ...allGlossario.value, ...Object.fromEntries(rows.map(({ chiave, testo }) => [chiave, testo])) };
}

/** The language of the app: "IT". */
export const currentLanguage = async (db: Sql): Promise<string> => await idExt_getValoreCfgPropByCodice(db, 'LANGD') || 'IT';

/** Changes the language, with the texts that the company has customised in it. A user who doesn't wait for these keeps the former one. */
export async function idL_ricaricaLingua(db: Sql, language: string): Promise<void> {
  const texts = await leavable(() => customisedTexts(db, language));
  if (texts) await useTexts(db, language, texts);
}

/** Downloads the customised texts of the current language again, while the user goes on. */
export async function refreshTexts(db: Sql): Promise<void> {
  const language = await currentLanguage(db);
  const texts = await customisedTexts(db, language);
  if (await currentLanguage(db) !== language) return refreshTexts(db); // another one was chosen meanwhile
  if (texts) await useTexts(db, language, texts);
}

async function useTexts(db: Sql, language: string, texts: Readonly<Record<string, string>>): Promise<void> {
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM glossario`);
    await db.runMany(`INSERT INTO glossario (chiave, testo, ambiente) VALUES (?, ?, 'P')`, Object.entries(texts));
    await replaceSettings(db, { LANGD: language });
  });
  await getGlossario(db, language);
}

const reply = recordOf({ langpers: recordOf({ glos: mapOf(asText) }) });

/** Downloads the customised texts. The result is undefined when the server doesn't know this call. */
async function customisedTexts(db: Sql, language: string): Promise<Readonly<Record<string, string>> | undefined> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  const question = { aziende: String(getIdDitta() || await firstCompany(db)), id_lingua: language, pers: 'S' };
  try {
    const { langpers } = await callServer(db, 'res/mobile/UtilityApp/getLangPers', question, '', reply);
    return langpers?.glos ?? {};
  } catch (error) {
    const { message, status, refused } = error as ServerError;
    if (status === 404) return undefined;
    throw new Failure(refused ? `${text('mob.G_ImpCaricareDatiRiprovare')}<br>(LANG - 3 - ${message})` : 'Connection error (LNG - 0)', { cause: error });
  }
}

async function firstCompany(db: Sql): Promise<number> {
  const [company] = await db.select<{ id_az_mrv: number }>(sql`SELECT id_az_mrv FROM aziende ORDER BY id LIMIT 1`);
  if (!company) throw new Failure('NO_AZ');
  return company.id_az_mrv;
}
