import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { syncLan } from '#database/flags.ts';
import { sql } from '#database/sql.ts';
import { deviceInfo } from '#device/identity.ts';
import { tellOfNewerApp } from '../newer-app.ts';
import { WS_GET } from '../server/calls.ts';
import type { Section } from '../setting-codes.ts';
import { idExt_getValoreCfgPropByCodice } from '../settings.ts';
import { idG_initialConfigByDitta } from './apply.ts';
import { getGlossario } from './language.ts';
import type { CompanyRecord } from './record.ts';

/** Asks the server for the user's companies and takes over their settings: all, or those of one area. Fails when the user would rather update the app first. */
export async function idS_getDitteUtente(db: Sql, area?: Section): Promise<CompanyRecord[]> {
  const records = await step('GETDU - 0', WS_GET<CompanyRecord>(db, 'res/mobile/RestMobile/getDitteUtente', { ...deviceInfo(), area }, 'aziende'));
  const [first] = records;
  const refusal = first?.errmsg?.trim();
  if (!first) throw new Failure(`${text('mob.G_ImpCaricareDatiRiprovare')}<br> (GETDU - 1)`);
  if (refusal) throw new Failure(`${text('mob.G_ImpCaricareDatiRiprovare')}<br> ${refusal} (GETDU - 2)`);
  const language = await idExt_getValoreCfgPropByCodice(db, 'LANGD');
  for (const record of records) await idG_initialConfigByDitta(db, record, area);
  await followLanguage(db, language);
  await tellOfNewerApp(Number(await idExt_getValoreCfgPropByCodice(db, 'APPVER')));
  return records;
}

/** Takes over the settings of documents, before these are synchronised. */
export const idS_eseguiDocumentiSync = (db: Sql): Promise<unknown> => idS_getDitteUtente(db, 'doc');

/** Runs before a document is sent. Fails when the server can't be asked, or when the user would rather update the app first. */
export const idS_spedisciDocumento = (db: Sql): Promise<unknown> => step('SendDoc - appver', idS_getDitteUtente(db, 'appver'));

/** The server may have another language for the user. What was customised in the one before goes; the next start fetches what there is in this one. */
async function followLanguage(db: Sql, before: string): Promise<void> {
  const language = await idExt_getValoreCfgPropByCodice(db, 'LANGD');
  if (language === before) return;
  await db.run(sql`DELETE FROM glossario`);
  syncLan.value = 'N';
  await getGlossario(db, language);
}
