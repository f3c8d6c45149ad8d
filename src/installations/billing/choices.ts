// What can be chosen for a document from the work on a case.
import { idRubr_getDestinatariSoggetto } from '#contacts/subject.ts';
import { idP_isPAGAM } from '#core/company/rights.ts';
import type { Sql } from '#database/database.ts';
import { paymentTermsOf, seasonsOf, type DocumentType } from '#documents/configuration.ts';
import { offersAllTerms } from '#documents/rules/payment.ts';
import { seasonName, usableSeasons } from '#documents/rules/seasons.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { WorkPlace } from '../work/place.ts';
import { paymentChoices } from './rules/payments.ts';

/** The choices of each field. Their values are texts. */
export interface Choices {
  readonly seasons: Options;
  readonly payments: Options;
  /** Whether the user may choose other payment terms than those of the customer. */
  readonly mayPay: boolean;
  readonly consignees: Options;
}

/** Reads the choices for a type of documents. A list that can't be read is empty. */
export async function choicesFor(db: Sql, { head, party, settings, agreement }: WorkPlace, { tp_num = 'E' }: DocumentType): Promise<Choices> {
  const company = head.id_ditta!;
  const { cdp = null, ddp = null } = party.terms;
  const ABPAG = settings.ABPAG ?? 'F';
  const mayChange = idP_isPAGAM(settings);
  const mayPay = mayChange || ABPAG !== 'F';
  const [seasons, terms, consignees] = await Promise.all([
    seasonsOf(company),
    mayPay ? paymentTermsOf(company, offersAllTerms({ mayChange, ABPAG }) ? 'all' : 'enabled') : [],
    head.id_soggetto ? idRubr_getDestinatariSoggetto(db, head.id_soggetto, company).catch(() => []) : [],
  ]);
  return {
    seasons: usableSeasons(seasons, { tp_num }, Date.now()).map((season) => [season.ide, seasonName(season)]),
    payments: paymentChoices(terms, { cdp, ddp }, agreement), mayPay,
    consignees: [['-1', '-'], ...consignees.map((one) => [
      String(one.id_destinatario), [one.ragsoc_1, one.ragsoc_2, '-', one.indirizzo, one.cap, one.localita, one.prov].filter(Boolean).join(' '),
    ] as const)],
  };
}
