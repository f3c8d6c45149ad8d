// A company that sells quotas of 40,000 suites. It is measured after the others, because its tables exist only in companies with contracts.
import type { Amount } from '#base/amount.ts';
import { company } from '#core/company/company.ts';
import { importCatalogue } from '#contracts/download/catalogue.ts';
import { idContrHlv_getContrattiHlv } from '#contracts/list/list.ts';
import { quotasForSale } from '#contracts/quotas/search.ts';
import { allContracts } from '#contracts/rules/contract-filter.ts';
import { noFilter } from '#contracts/rules/quota-filter.ts';
import { idContHlv_salvaContratto } from '#contracts/saved/save.ts';
import { idAggContr_checkDbVer } from '#contracts/schema/upgrade.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { catalogue } from '../backoffice/contracts/catalogue.ts';
import { today } from './company.ts';
import { shortest, took } from './measure.ts';

const contracts = 300;
const PAGE = 60;

/**
 * Saves contracts one by one through the app's own function, for the customers 1 to 300. Each buys
 * one article of its own, 9001 to 9300, and sells none.
 */
async function fillContracts(db: Sql): Promise<void> {
  for (let n = 1; n <= contracts; n++) {
    await idContHlv_salvaContratto(db, {
      tipo_vendita: 'C', operazione: 'VEN', hotel: 'H1', id_intest: String(n), tp_intest: 'S', dt_ord: today, righeVen: [],
      righeAcq: [{ tipo_riga: 'A', id_articolo: String(9000 + n), prezzo: 9000 as unknown as Amount, p1: 0 as unknown as Amount }],
    });
  }
}

/** Measures the contracts in milliseconds. */
export async function measureContracts(db: Sql): Promise<Record<string, number>> {
  // Must come first, because the import and the contracts need the tables it creates.
  await idAggContr_checkDbVer(db);
  await insert(db, 'aziende', [{ id_az_mrv: 3, cod_ditta: 'HV3', ambiente: 'E' }]);
  // Company 3 stays the current one afterwards, so nothing that expects company 1 can be measured
  // after this without setting it back.
  company.value = { ...company.value, id: 3, code: 'HV3' };
  // Built before the clock starts, so that only the import is timed.
  const quotaFile = catalogue('large');
  // Returns a function, so that each of the five runs makes its search anew instead of reusing
  // one. The properties below are awaited from top to bottom: quotas and contracts are stored
  // before the lists read them.
  const quotas = (hotel: string) => () => quotasForSale(db, { ...noFilter, hotel }).page(0, PAGE);
  return {
    'storing the quotas': await took(() => importCatalogue(db, 3, quotaFile)),
    'storing 300 contracts': await took(() => fillContracts(db)),
    'contracts': await shortest(() => idContrHlv_getContrattiHlv(db, { filter: allContracts }).page(0, PAGE)),
    'quotas': await shortest(quotas('')),
    'quotas of a hotel': await shortest(quotas('H1')),
  };
}
