// By which classes a company tells its customers apart: as the server said last, else as they were synchronised last.
import { idExt_getValoreCfgPropByCodice } from '#core/company/settings.ts';
import { listedClasses } from '#core/configuration/stored.ts';
import type { Sql } from '#database/database.ts';

/** The codes of the classes that the ERP keeps: people are filtered by them. */
export const idCla_getCodClsPerSog = (db: Sql, company: number): Promise<string[]> => codes(db, company, 'erp');
/** The codes of all classes. */
export const idCla_getCodClsPerSogAll = (db: Sql, company: number): Promise<string[]> => codes(db, company, 'all');

const codes = async (db: Sql, company: number, kept: 'all' | 'erp'): Promise<string[]> =>
  split(listedClasses('sog', kept, company).value ?? await idExt_getValoreCfgPropByCodice(db, `clssog_${kept}`, company));

/** The codes as they were synchronised last. */
export const syncedClasses = async (db: Sql, company: number): Promise<string[]> => split(await idExt_getValoreCfgPropByCodice(db, 'clssog_all', company));

const split = (text: string): string[] => text.split(',').filter(Boolean);
