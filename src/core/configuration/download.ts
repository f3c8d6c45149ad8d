import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { deviceInfo } from '#device/identity.ts';
import { tellOfNewerApp } from '../newer-app.ts';
import { WS_GET } from '../server/calls.ts';
import { groupsOf, type Section } from '../setting-codes.ts';
import { idExt_getValoreCfgPropByCodice } from '../settings.ts';
import { idG_initialConfigByDitta } from './apply.ts';
import { followLanguage, keepListed } from './listed.ts';
import type { CompanyRecord } from './record.ts';

/** Downloads the user's companies, with all their settings or with those of one section. */
export async function idS_getDitteUtente(db: Sql, area?: Section): Promise<CompanyRecord[]> {
  const records = await companiesOnServer(db, area);
  await takeOver(db, records, area);
  return records;
}

/** Downloads the settings for documents before these are synchronised. */
export const idS_eseguiDocumentiSync = (db: Sql): Promise<unknown> => idS_getDitteUtente(db, 'doc');

/** Runs before a document is sent. It fails when the server can't be reached, or when the user wants to update the app first. */
export const idS_spedisciDocumento = (db: Sql): Promise<unknown> => step('SendDoc - appver', idS_getDitteUtente(db, 'appver'));

/** Asks the server for the user's companies. It fails when none of them can be used. */
export async function companiesOnServer(db: Sql, area?: Section): Promise<CompanyRecord[]> {
  const records = await step('GETDU - 0', WS_GET<CompanyRecord>(db, 'res/mobile/RestMobile/getDitteUtente', { ...deviceInfo(), area }, 'aziende'));
  const refusal = records[0]?.errmsg?.trim();
  if (refusal) throw new Failure(`${text('mob.G_ImpCaricareDatiRiprovare')}<br> ${refusal} (GETDU - 2)`);
  if (!area && !records.some(({ codDittaErp, ambiente }) => codDittaErp && ambiente)) throw new Failure(text('mob.G_NoCompanies'));
  if (records.length === 0) throw new Failure(`${text('mob.G_ImpCaricareDatiRiprovare')}<br> (GETDU - 1)`);
  return records;
}

/** Stores the companies that the server listed, and removes the others. It fails when the user wants to update the app first. */
export async function takeOver(db: Sql, records: readonly CompanyRecord[], area?: Section): Promise<void> {
  for (const record of records) await idG_initialConfigByDitta(db, record, area);
  await keepListed(db, records);
  if (groupsOf(area).includes('company')) await followLanguage(db, records);
  await tellOfNewerApp(Number(await idExt_getValoreCfgPropByCodice(db, 'APPVER')));
}
