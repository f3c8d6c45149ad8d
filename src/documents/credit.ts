// Checks before a document whether the customer is in dispute with the company or pays too late.
import { currencySign, formatted } from '#base/amount.ts';
import { dayOrDays } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idSca_loadScadenze } from '#contacts/stored-deadlines.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { getJsonLastSyncroDate, subjectSyncTime } from '#core/last-sync.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { idOrd_openConfirm, tell } from '#ui/dialogs.ts';
import type { DocumentHeader } from './header.ts';
import { creditOf, noPayments, type Credit } from './rules/credit.ts';

/** The result with the time of the payments. It is 0 if they were never downloaded. */
export interface DatedCredit extends Credit { readonly date: number }

/** Judges the open payments of a customer. */
export async function idO_verificaScaduto(db: Sql, customer: string, company = getIdDitta()): Promise<DatedCredit> {
  const [GGBLO, PASSS] = await Promise.all((['GGBLO', 'PASSS'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code, company))) as [string, string];
  const limit = GGBLO === '' || Number(GGBLO) < 0 ? undefined : Number(GGBLO);
  const own = await subjectSyncTime(db, { id_ditta: company, tp_object: 'SOG_S', id_object: customer, area: '_SURF' });
  const date = own || Number(getJsonLastSyncroDate()[`${company}|_SURF`] ?? 0); // a customer that came after the company's last download can get documents, too
  if (!date) return { ...noPayments, state: limit === undefined ? 'free' : 'unknown', date };
  const payments = (await idSca_loadScadenze(db, customer, company)).filter(({ tt }) => tt === 'N');
  const credit = creditOf(payments, limit, Date.now());
  return { ...credit, date, ...credit.state !== 'free' && await isNeverBlocked(db, customer, company, PASSS) && { state: 'free', days: 0 } };
}

/** Whether a customer has one of the payment terms with which nobody is blocked. */
async function isNeverBlocked(db: Sql, customer: string, company: number, terms: string): Promise<boolean> {
  const [own] = await db.select<{ code: string }>(sql`
    SELECT trim(cod_pagamento) AS code FROM info_com WHERE id_sogg = ${customer} AND id_ditta = ${company} AND ifnull(idProsp, 0) = 0`);
  return terms.split(',').map((code) => code.trim()).filter(Boolean).includes(own?.code ?? '');
}

/** What the header of a document says about the payments of its customer. */
export type CreditFields = Pick<DocumentHeader, 'CKCON' | 'CKINS' | 'GGBLO' | 'esposizione' | 'scaduto' | 'scadDtSync' | 'giorniAlBlocco'>;

interface Check {
  readonly subject: SubjectKey;
  /** Whether the customer is in dispute with the company. */
  readonly inDispute: boolean;
  /** Whether the document is new. An existing one can always be opened. */
  readonly isNew: boolean;
  /** Whether the user is told about late payments. */
  readonly show: boolean;
}

/** Checks a customer before a document, and returns what the header says about it. It is undefined if the user doesn't want to continue. */
export async function idO_ControllaScad(db: Sql, { subject, inDispute, isNew, show }: Check): Promise<CreditFields | undefined> {
  const settings = { CKCON: setting('CKCON') || 'N', CKINS: setting('CKINS') || 'N', GGBLO: setting('GGBLO') };
  const fields = ({ total, late, days }: Credit, date: number): CreditFields =>
    ({ ...settings, esposizione: total, scaduto: late, scadDtSync: date, giorniAlBlocco: days });
  if (subject.tipo !== 'S') return fields(noPayments, 0);
  if (isNew && inDispute) {
    if (settings.CKCON === 'B') throw new Failure(text('mob.Doc_InsBloccato4Contenzioso'));
    if (settings.CKCON === 'V' && !await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Doc_SoggBloccato4Contenzioso'))) return undefined;
  }
  if (settings.CKCON === 'N' && settings.CKINS !== 'S' && !(Number(settings.GGBLO || -1) >= 0)) return fields(noPayments, 0);
  const credit = await idO_verificaScaduto(db, String(subject.id));
  if (isNew && credit.state === 'unknown') throw new Failure(text('mob.Doc_ScadNoSyncBloccato'));
  if (show) await warn(credit, isNew);
  return fields(credit, credit.date);
}

async function warn({ state, late, nearest, days, currency }: Credit, isNew: boolean): Promise<void> {
  const sign = currencySign(currency);
  if (state === 'blocked') await tell(`${text('mob.Doc_InsBloccato4ImpScad')}: ${formatted(late)} ${sign}`);
  if (state === 'soon' && isNew) await tell(`${text('mob.Doc_SoggettoBloccatoEntro')} ${days} ${dayOrDays(days)} (${formatted(nearest)} ${sign})`);
}
