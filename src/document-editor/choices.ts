// What the user can choose from in the header of a document.
import type { Deliveries } from '#articles/stock/delivery-dates.ts';
import { idRubr_getDestinatariSoggetto } from '#contacts/subject.ts';
import { setting } from '#core/company/company.ts';
import { idP_isPAGAM } from '#core/company/rights.ts';
import type { Sql } from '#database/database.ts';
import type { DestinatariRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { paymentTermsOf, seasonsOf, vatCodesOf, type PaymentTerms, type Season, type VatCode } from '#documents/configuration.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { openDatesFor } from '#documents/rows/delivery.ts';
import { offersAllTerms, paymentChoices, type Payment } from '#documents/rules/payment.ts';
import { partyOf, subjectOf } from '#documents/surroundings.ts';

export interface Choices {
  readonly consignees: readonly DestinatariRow[];
  readonly seasons: readonly Season[];
  readonly vat: readonly VatCode[];
  readonly payments: readonly Payment[];
  /** All payment terms of the company, with their discounts. */
  readonly terms: readonly PaymentTerms[];
  /** The open dates if the document is delivered on one of them. */
  readonly deliveries?: Deliveries | undefined;
  /** Whether the document has rows, which have delivery dates of their own. */
  readonly hasRows: boolean;
}

/** Whether the user may choose how the customer pays. */
export const choosesPayment = (): boolean => idP_isPAGAM() || setting('ABPAG') !== 'F';

/** Reads the choices for a document. */
export async function choicesFor(db: Sql, header: DocumentHeader): Promise<Choices> {
  const { id_ditta, id_sogg, id_app } = header;
  const [seasons, vat, terms] = await Promise.all([seasonsOf(id_ditta), vatCodesOf(id_ditta), paymentTermsOf(id_ditta, 'all')]);
  return {
    seasons, vat, terms,
    consignees: id_sogg ? await idRubr_getDestinatariSoggetto(db, id_sogg, id_ditta) : [],
    payments: await paymentsFor(db, header, terms),
    deliveries: await openDatesFor(db, header),
    hasRows: (await db.select(sql`SELECT 1 FROM documenti_r WHERE id_testa_app = ${id_app} LIMIT 1`)).length > 0,
  };
}

async function paymentsFor(db: Sql, header: DocumentHeader, terms: readonly PaymentTerms[]): Promise<Payment[]> {
  const { id_ditta, cod_pag } = header;
  const { terms: { cdp, ddp, cdplv = [] } } = await partyOf(db, subjectOf(header), id_ditta);
  const enabled = await paymentTermsOf(id_ditta, 'enabled');
  const all = offersAllTerms({ mayChange: idP_isPAGAM(), ABPAG: setting('ABPAG') });
  const isOffered = (code: string): boolean => all || enabled.some(({ cdp }) => cdp === code);
  return paymentChoices({
    offered: terms.filter((one) => one.cdp === cod_pag || (choosesPayment() && isOffered(one.cdp))),
    usual: cdp ? { cdp, ddp: ddp ?? '' } : undefined,
    others: choosesPayment() ? cdplv.flatMap(({ cdp, ddp }) => (cdp ? { cdp, ddp: ddp ?? '' } : [])) : [],
  });
}
