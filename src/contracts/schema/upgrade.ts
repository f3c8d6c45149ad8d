// The tables of the contracts. Only the companies with this module need them, so they are created by its first synchronisation.
import { refreshCompany } from '#core/company/company.ts';
import { joined } from '#core/server/joined.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import type { Step, Steps } from '#database/steps.ts';
import { upgradeModule } from '#database/upgrade.ts';
import { createViews } from '#database/views.ts';
import { hasContracts } from '../of-person.ts';
import { addColumns } from './steps/add-columns.ts';
import views from './views.sql?raw';

const files = Object.entries(import.meta.glob<Step>('./steps/[0-9]*.ts', { eager: true }));
export const steps: Steps = Object.fromEntries(files.map(([path, step]) => [parseInt(path.slice('./steps/'.length)), step]));

/** Brings the tables of the contracts up to the version of the app. */
export const idAggContr_checkDbVer = joined(async (db: Sql): Promise<void> => {
  await upgradeModule(db, 'DBVER_CONTHLV', steps, complete);
  await createViews(db, views);
});

/** Does the same for the tables that an older app may have left. Every start calls this. */
export async function upgradeContracts(db: Sql): Promise<void> {
  if (!await hasContracts(db)) return;
  await idAggContr_checkDbVer(db);
  await refreshCompany(db); // its settings tell that the contracts can be opened
}

/** Creates what older versions of the app created only with the first catalogue of quotas, and what none of them has. */
async function complete(db: Sql): Promise<Query[]> {
  const has = async (table: string, column: string): Promise<boolean> =>
    (await db.select(sql`SELECT name FROM pragma_table_info(${table}) WHERE name = ${column}`)).length > 0;
  return [
    ...(await has('per_hlv_holval', 'sn_ctr_ann') ? [] : addColumns('per_hlv_holval', 'sn_ctr_ann VARCHAR(1)')),
    ...(await has('contratti_hlv_r', 'posti_letto') ? []
      : addColumns('contratti_hlv_r', 'posti_letto NUMERIC', 'des_tipo_suite VARCHAR(255)', 'prezzo_alberghiero NUMERIC')),
    sql`CREATE TABLE IF NOT EXISTS per_hlv_pesi_molt (cod_str VARCHAR(50), peso NUMERIC)`,
    sql`CREATE INDEX IF NOT EXISTS per_hlv_holval_ida_di ON per_hlv_holval (id_articolo, disp_immob, rogitato, data_inizio_per, data_fine_per)`,
  ];
}
