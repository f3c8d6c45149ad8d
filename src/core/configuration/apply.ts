import { Failure, worded } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import type { Sql } from '#database/database.ts';
import { getDeviceType } from '#device/identity.ts';
import { refreshCompany } from '../company/company.ts';
import { idCat_download } from '../server/download.ts';
import { address } from '../server/request.ts';
import { groupsOf, type Section } from '../setting-codes.ts';
import { replaceSettings } from '../settings.ts';
import { writeClasses, writeReferenceFiles } from './files.ts';
import { settingsOf, textOf, type CompanyRecord } from './record.ts';
import { colourScheme, idPra_collRelaz, listedClasses, serverVersion } from './stored.ts';
import { storeBarcodeLayouts, storeCaseTemplates, storeCategoryDiscounts, storeCompany } from './tables.ts';

/** Takes over what the server says of a company: all that every area needs or, for a section, what that one needs. */
export async function idG_initialConfigByDitta(db: Sql, sent: CompanyRecord, section?: Section): Promise<void> {
  const given = Object.entries(sent).filter(([, value]) => (typeof value === 'string' ? value.trim() : value !== null));
  const record = Object.fromEntries(given) as CompanyRecord; // a blank is nothing, in the place of a list too
  if (record.errmsg) throw new Failure(record.errmsg.trim());
  await writeReferenceFiles(record);
  if (section === 'art' || section === 'sog') await writeClasses(record, section);
  await db.transaction((db) => store(db, record, section)).catch(worded((reason) => `Error processing SQL(2): ${reason}`));
  keep(record, section);
  await refreshCompany(db);
  if (section === 'art') void downloadIcons(record);
}

async function store(db: Sql, record: CompanyRecord, section?: Section): Promise<void> {
  const groups = groupsOf(section);
  const given = getDeviceType() === 'Desktop' ? { ...record, jsonp: 'S' } : record;
  await replaceSettings(db, settingsOf(given, section, 'app'));
  await replaceSettings(db, settingsOf(given, section, 'company'), record.idaz);
  if (groups.includes('cases')) await storeCaseTemplates(db, record);
  if (groups.includes('articles')) await storeBarcodeLayouts(db, record);
  if (section === 'art' || section === 'sog') await storeCategoryDiscounts(db, record);
  if (groups.includes('company')) await storeCompany(db, record);
}

function keep(record: CompanyRecord, section?: Section): void {
  serverVersion.value = textOf(record, 'versionMrv');
  colourScheme.value = textOf(record, 'appcs');
  if (groupsOf(section).includes('cases')) idPra_collRelaz(record.idaz).value = record.coll_relaz ?? [];
  if (section === 'art' || section === 'sog') {
    for (const kept of ['all', 'erp'] as const) listedClasses(section, kept, record.idaz).value = textOf(record, `cls${section}_${kept}`);
  }
}

/** Fetches the icons that a company has for its catalogue. Nobody waits for them, and one that fails comes the next time. */
async function downloadIcons({ imgcust }: CompanyRecord): Promise<void> {
  for (const { path } of imgcust?.find(({ area }) => area === 'CATAL')?.imglist ?? []) {
    await idCat_download(address.value + path, `IconeMRV/custom/catalogo/${safeName(path.split('/').at(-1)!)}`).catch(console.warn);
  }
}
