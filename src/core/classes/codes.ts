// The classes by which a company sorts its articles and subjects. The server's last list counts or, if there is none, that of the last synchronisation.
import type { Sql } from '#database/database.ts';
import { listedClasses } from '../configuration/stored.ts';
import { idExt_getValoreCfgPropByCodice } from '../settings.ts';

/** What can be classified: articles, or the customers and suppliers of the address book. */
export type Classified = 'art' | 'sog';

/** The codes of the classes that the ERP keeps, from the last synchronisation. Articles are filtered by them. */
export const idCla_getCodClsPerArtAna = (db: Sql, company: number): Promise<string[]> => syncedCodes(db, company, 'art', 'erp');
/** The codes of the classes that the ERP keeps. People are filtered by them. */
export const idCla_getCodClsPerSog = (db: Sql, company: number): Promise<string[]> => codes(db, company, 'sog', 'erp');
/** The codes of all classes. */
export const allCodes = (db: Sql, company: number, area: Classified): Promise<string[]> => codes(db, company, area, 'all');

const codes = async (db: Sql, company: number, area: Classified, kept: 'all' | 'erp'): Promise<string[]> => {
  const listed = listedClasses(area, kept, company).value;
  return listed === null ? syncedCodes(db, company, area, kept) : split(listed);
};

/** The codes from the last synchronisation. */
export const syncedCodes = async (db: Sql, company: number, area: Classified, kept: 'all' | 'erp' = 'all'): Promise<string[]> =>
  split(await idExt_getValoreCfgPropByCodice(db, `cls${area}_${kept}`, company));

const split = (text: string): string[] => text.split(',').map((code) => code.trim()).filter(Boolean);
