import type { Amount } from '#base/amount.ts';
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { ContractData, PaymentPlanRow } from '../rules/contract.ts';
import { downPayments, needsPlan, standardPlan, type Term } from '../rules/price/plan.ts';

const termsOf = (db: Sql, code: string | null | undefined): Promise<Term[]> =>
  step('PAG', db.select(sql`SELECT * FROM pagamenti_scad WHERE cod_pag = ${code ?? null} ORDER BY prog`));

/** The payment plan that belongs to the payment code of a contract. A code without terms has none. */
export async function idC_elaboraDatePagamentiScad(db: Sql, { cod_pag, tot_imp, dt_ord }: ContractData, downPayment?: Amount): Promise<PaymentPlanRow[] | null> {
  const terms = await termsOf(db, cod_pag);
  return terms.length > 0 ? standardPlan(terms, { total: tot_imp!, signed: dt_ord!, downPayment: downPayment ?? null }) : null;
}

export const needsNewPlan = async (db: Sql, contract: ContractData): Promise<boolean> =>
  needsPlan(contract, (await termsOf(db, contract.cod_pag)).length > 0);

/** The lowest and the highest down payment. */
export const idC_getPrimaSecondaRata = async (db: Sql, { cod_pag, tot_imp }: ContractData): Promise<readonly [lowest: Amount, highest: Amount]> =>
  downPayments(await termsOf(db, cod_pag), tot_imp!);
