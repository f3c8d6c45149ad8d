import { worded } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import type { Sql } from '#database/database.ts';
import { getDeviceType } from '#device/identity.ts';
import { refreshCompany } from '../company/company.ts';
import { idCat_download } from '../server/download.ts';
import { address } from '../server/request.ts';
import { groupsOf, type Section } from '../setting-codes.ts';
import { replaceSettings } from '../settings.ts';
import { writeClasses, writeReferenceFiles } from './files.ts';
import { settingsOf, type CompanyRecord } from './record.ts';
import { colourScheme, idPra_collRelaz, listedClasses, quotaCatalogue, quotaPeople, serverVersion, visibleArticles } from './stored.ts';
import { storeBarcodeLayouts, storeCaseTemplates, storeCategoryDiscounts, storeCompany } from './tables.ts';

/** Stores the configuration that the server has sent for a company: the part for all areas or, with a section, the part for that one. */
export async function idG_initialConfigByDitta(db: Sql, record: CompanyRecord, section?: Section): Promise<void> {
  await writeReferenceFiles(record);
  if (section === 'art' || section === 'sog') await writeClasses(record, section);
  await db.transaction((db) => store(db, record, section)).catch(worded((reason) => `Error processing SQL(2): ${reason}`));
  keep(record, section);
  await refreshCompany(db);
  if (section === 'art') void downloadIcons(record);
}

async function store(db: Sql, record: CompanyRecord, section?: Section): Promise<void> {
  const groups = groupsOf(section);
  await replaceSettings(db, { ...settingsOf(record, section, 'app'), ...getDeviceType() === 'Desktop' && { JSONP: 'S' } });
  await replaceSettings(db, settingsOf(record, section, 'company'), record.idaz);
  if (groups.includes('cases')) await storeCaseTemplates(db, record);
  if (groups.includes('articles')) await storeBarcodeLayouts(db, record);
  if (section === 'art' || section === 'sog') await storeCategoryDiscounts(db, record);
  if (groups.includes('company')) await storeCompany(db, record);
}

function keep({ idaz, texts, coll_relaz = [] }: CompanyRecord, section?: Section): void {
  serverVersion.value = texts.versionMrv ?? '';
  colourScheme.value = texts.appcs ?? '';
  quotaCatalogue.value = texts.fpt ?? quotaCatalogue.value;
  quotaPeople.value = texts.apt ?? quotaPeople.value;
  if (groupsOf(section).includes('cases')) idPra_collRelaz(idaz).value = coll_relaz;
  if (section === 'art') visibleArticles.value = { ...visibleArticles.value, [idaz]: texts.artvi ?? '' };
  if (section === 'art' || section === 'sog') {
    for (const kept of ['all', 'erp'] as const) listedClasses(section, kept, idaz).value = texts[`cls${section}_${kept}`] ?? '';
  }
}

/** Downloads the company's icons for its catalogue, in the background. An icon that fails is downloaded the next time. */
async function downloadIcons({ imgcust }: CompanyRecord): Promise<void> {
  for (const { path } of imgcust?.find(({ area }) => area === 'CATAL')?.imglist ?? []) {
    await idCat_download(address.value + path, `IconeMRV/custom/catalogo/${safeName(path.split('/').at(-1)!)}`).catch(console.warn);
  }
}
