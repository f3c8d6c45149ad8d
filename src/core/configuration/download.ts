import { Failure, step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { deviceInfo } from '#device/identity.ts';
import { tell } from '#ui/dialogs.ts';
import { reachOf, tellOutOfReach } from '../company/out-of-reach.ts';
import { tellOfNewerApp } from '../newer-app.ts';
import { WS_GET } from '../server/calls.ts';
import type { Login } from '../server/login.ts';
import { get, read, refusalIn, type Reply } from '../server/request.ts';
import { readSent } from '../server/unreadable.ts';
import { groupsOf, type Section } from '../setting-codes.ts';
import { idExt_getValoreCfgPropByCodice } from '../settings.ts';
import { idG_initialConfigByDitta } from './apply.ts';
import { followLanguage, keepListed } from './listed.ts';
import { companyRecord, type CompanyRecord } from './record.ts';

/** Downloads the user's companies, with all their settings or with those of one section. */
export async function idS_getDitteUtente(db: Sql, area?: Section): Promise<readonly CompanyRecord[]> {
  const companies = await companiesOnServer(db, area);
  await takeOver(db, companies, area);
  return companies.records;
}

/** Downloads the settings for documents before these are synchronised. */
export const idS_eseguiDocumentiSync = (db: Sql): Promise<unknown> => idS_getDitteUtente(db, 'doc');

/** Runs before a document is sent, and sends nothing itself. It fails when the server can't be reached, or when the user wants to update the app first. */
export const idS_spedisciDocumento = (db: Sql): Promise<unknown> => step('SendDoc - appver', idS_getDitteUtente(db, 'appver'));

/** The companies of the user as far as the server has sent them. */
export interface Companies {
  readonly records: readonly CompanyRecord[];
  /** Whether a record is refused or can't be read. It may be that of any stored company. */
  readonly isPart: boolean;
  /** Why the server refuses one of the companies. The user goes on with the others. */
  readonly refusal: string;
}

/** Reads the answer of the server. */
export function companiesIn(sent: readonly Reply[]): Companies {
  const records = sent.flatMap((record) => (refusalIn(record) ? [] : readSent(companyRecord, record, 'getDitteUtente') ?? []));
  return { records: lastOfEach(records, ({ idaz }) => idaz), isPart: records.length < sent.length, refusal: sent.map(refusalIn).find(Boolean) ?? '' };
}

const CALL = 'res/mobile/RestMobile/getDitteUtente';

/** Asks the server for the user's companies. It fails when none of them can be used. */
export const companiesOnServer = (db: Sql, area?: Section): Promise<Companies> => usable(WS_GET(db, CALL, { ...deviceInfo(), area }, 'aziende'), area);

/** Asks a server for them where the user has just logged in, while all other calls still go to the server of before. */
export const companiesFor = ({ credentials: { url, accessToken, token: mytoken } }: Login): Promise<Companies> =>
  usable(get(url + CALL, { ...deviceInfo(), mytoken }, accessToken).then((response) => read(response, 'aziende')));

async function usable(sent: Promise<readonly Reply[]>, area?: Section): Promise<Companies> {
  const companies = companiesIn(await step('GETDU - 0', sent));
  const { records, refusal } = companies;
  if (refusal && records.length === 0) throw new Failure(`${text('mob.G_ImpCaricareDatiRiprovare')}<br> ${refusal} (GETDU - 2)`);
  if (!area && !records.some(({ texts }) => texts.codDittaErp && texts.ambiente)) throw new Failure(text('mob.G_NoCompanies'));
  if (records.length === 0) throw new Failure(`${text('mob.G_ImpCaricareDatiRiprovare')}<br> (GETDU - 1)`);
  return companies;
}

/** Stores the companies that the server listed, and removes the others. It fails when the user wants to update the app first. */
export async function takeOver(db: Sql, { records, isPart, refusal }: Companies, area?: Section): Promise<void> {
  const before = await reachOf(db);
  for (const record of records) await idG_initialConfigByDitta(db, record, area);
  const isForCompanies = groupsOf(area).includes('company');
  if (refusal && isForCompanies) void tell(refusal);
  await keepListed(db, records, { isPart, inUse: !isForCompanies });
  await tellOutOfReach(db, before);
  if (isForCompanies) await followLanguage(db, records);
  await tellOfNewerApp(Number(await idExt_getValoreCfgPropByCodice(db, 'APPVER')));
}
