/*
 * Drives the contract wizard in a real browser by its visible labels, and checks the outcome on
 * the screen, in the shared `draft` signal and in the database. Before each test the database gets
 * a company, a configuration and one payment code, and the wizard opens on a sale of 10,000 at
 * step 3. The amounts that the tests expect follow from that price and those payment rows. The
 * signals outlive a test, so the preparation sets them again.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { text, type TextKey } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { back, open } from '#ui/stack.ts';
import { configuration } from '../../../backoffice/contracts/configuration.ts';
import { storeConfiguration } from '../download/configuration.ts';
import { bought, euros, sale, traded } from '../rules/price/sample.ts';
import { setupOf } from '../saved/setup.ts';
import { idAggContr_checkDbVer } from '../schema/upgrade.ts';
import { draft, reprice, setup } from './draft.ts';
import '../quotas/screens/quota-filter.ts';
import './screens/contract-wizard.ts';
import './screens/personal-plan.ts';

/**
 * A string has to match the whole name, so that '1' does not find '10'. Labels are passed as
 * patterns because the name of such a button may go on after the label.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });
const tap = (key: TextKey) => button(text(key)).click();

/** Replaces the content of a field. */
async function type(label: RegExp, digits: string): Promise<void> {
  await button(label).first().click();
  // Without clearing, the digits would be added to the number that is already there.
  await page.getBySelector('[data-key="clear"]').click();
  for (const digit of digits) await button(digit).click();
  await button('OK').click();
}

async function choose(label: RegExp, option: string): Promise<void> {
  await button(label).first().click();
  await page.getByRole('option', { name: option }).click();
}

// The order matters: the tables must exist before rows go in, `setupOf` reads what was stored just
// before, and the sale is priced with that setup.
beforeEach(async () => {
  await idAggContr_checkDbVer(db);
  await insert(db, 'aziende', [{ id_az_mrv: 3, cod_ditta: 'HV3', ambiente: 'E', azdef: 'S' }]);
  company.value = { ...company.value, id: 3, code: 'HV3' };
  await storeConfiguration(db, 3, configuration);
  // The weights 30 and 70 split the total between two payments. Of 9,000 the first is 2,700, the
  // lower bound that the first test runs into.
  await db.run(sql`INSERT INTO pagamenti_scad (cod_pag, prog, n_giorni_scad, peso_imp_scad, cod_tipo_pag) VALUES ('R3', 1, 30, 30, 'BN'), ('R3', 2, 30, 70, 'BN')`);
  setup.value = await setupOf(db);
  reprice(sale([bought(10_000, { des_hotel: 'Alfa', prezzo_originale: euros(10_000) })], [], { hotel: 'H1', step: 3, minus_price: 'N' }));
  void open('idEditContrHlv', draft.value);
});

/**
 * The amount stands beside its label, so the parent of the label is what contains both.
 */
const total = () => expect.element(page.getByText(text('mob.Cohv_TotaleDaPagare')).element().parentElement!);

// The discount of 50 is cut to 10 %, which brings 10,000 down to 9,000. A down payment of 1 is
// refused, and one of 3,000 leaves 6,000 for the second payment.
test('a price below that of the catalogue and a discount above the highest one are corrected; the down payment stays within its bounds', async () => {
  await type(/^Prezzo/, '9');
  await expect.element(page.getByText(`${text('mob.Cohv_ValoreNonValido')} (MIN: 10.000,00)`)).toBeVisible();
  await tap('mob.G_Ok');
  await type(/^Sconto \(MAX: 10 %\)/, '50');
  await total().toHaveTextContent('9.000,00');
  await choose(/^Tipo pagamento/, '3 rate');
  await tap('mob.Cohv_Avanti');
  await type(/^Acconto/, '1');
  await expect.element(page.getByText(`${text('mob.Doc_AccontoInferioreLimite')} : 2.700,00`)).toBeVisible();
  await tap('mob.G_Ok');
  // Takes the last payment, so the first one keeps 'BN'.
  await button(/Bonifico/).last().click();
  await page.getByRole('option', { name: 'Assegno' }).click();
  await type(/^Acconto/, '3000');
  await expect.poll(() => draft.value.righePag!.map(({ iscad, cod_tp_pag }) => [iscad, cod_tp_pag])).toEqual([[3000, 'BN'], [6000, 'AS']]);
});

test('a plan of the user: down payments must be the whole value unless instalments follow', async () => {
  await tap('mob.Cohv_PianoPagamentiPers');
  await tap('mob.G_Yes');
  await choose(/^Nr. rate di acconto/, '1');
  await choose(/^Tipo pagamento/, 'Assegno');
  await button(/^Acconto 1/).click();
  // Today's number, matched exactly, so that on the 1st the 11th is not tapped.
  await page.getByRole('button', { name: String(new Date().getDate()), exact: true }).click();
  await tap('mob.Cohv_ConfermaRateAcconto');
  // Confirmed without choosing a period: a count of zero is a valid answer here.
  await tap('mob.Cohv_ConfermaRateIntermedie');
  await type(/^Acconto 1/, '900');
  await expect.element(page.getByRole('alert')).toHaveTextContent(text('mob.Cohv_TotSenzaRateIntermInfValContratto'));
  await expect.element(button(text('mob.Cohv_ConfermaPianoPagamenti'))).toBeDisabled();
  await type(/^Acconto 1/, '10000');
  await tap('mob.Cohv_ConfermaPianoPagamenti');
  // Waits for the draft to have the plan before the rows are read once from the database.
  await expect.poll(() => draft.value.cod_pag).toBe('PERS');
  expect(await db.select(sql`SELECT importo, sn_acconto, cod_tipo_pag FROM pagamenti_piano`)).toEqual([{ importo: 10_000, sn_acconto: 'S', cod_tipo_pag: 'AS' }]);
});

test('a search for quotas that is given up leaves the hotel of the contract', async () => {
  // Repeats each row of the matrix for a second hotel, so that the filter has another one to
  // choose.
  setup.value = { ...setup.value, matrix: setup.value.matrix.flatMap((row) => [row, { ...row, prodotto: 'H2' }]) };
  reprice({ ...draft.value, step: 1 });
  await tap('mob.Cohv_CercaDisponibilita');
  await choose(/^Hotel/, 'H2 - Beta');
  void back();
  // The draft is compared after the filter has gone, when a late change by it would show.
  await expect.poll(() => document.querySelector('#idContrFiltroHotel')).toBeNull();
  expect(draft.value).toMatchObject({ hotel: 'H1', righeAcq: [{ cod_hotel: 'H1' }] });
});

test('another contract is opened over one with unsaved changes only if the user agrees', async () => {
  await type(/^Sconto \(MAX: 10 %\)/, '5');
  await tap('mob.Cohv_PianoPagamentiPers');
  await tap('mob.G_Yes');
  await expect.element(button(/^Nr. rate di acconto/)).toBeVisible(); // the plan of the user covers the wizard
  // This sale has no quotas. The discount of 5 found in the draft afterwards proves that it was
  // not replaced.
  void open('idEditContrHlv', sale([]));
  await tap('mob.G_Annulla');
  expect(draft.value.righeAcq).toMatchObject([{ p1: 5 }]);
});

// On the way to 'C-15' the field reads 'C-1' for a moment, which is the number of the first row.
// Had that row's total been taken over, the second would end with 5,000 instead of 7,000.
test('while the number of a traded-in contract is typed, nothing is taken over from another one', async () => {
  const [first, second] = [['C-1', 5000], ['', 7000]].map(([num_contr_perm, total]) => traded(1000, { num_contr_perm: String(num_contr_perm), tot_contr_perm: euros(total!) }));
  draft.value = { ...draft.value, step: 9, righeVen: [first!, second!] };
  await page.getByLabelText(new RegExp(`^${text('mob.Cohv_NumeroContratto')}`)).nth(1).click();
  await userEvent.keyboard('C-15{Tab}');
  await expect.poll(() => draft.value.righeVen.map((row) => [row.num_contr_perm, row.tot_contr_perm])).toEqual([['C-1', 5000], ['C-15', 7000]]);
});
