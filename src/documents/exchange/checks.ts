// What speaks against sending a document.
import type Big from 'big.js';
import { big, currencySign, formatted } from '#base/amount.ts';
import { dayOrDays } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { readTerms } from '#contacts/terms.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { idO_AreaAllegatiObbligatoriDoc } from '../attachments.ts';
import { idO_verificaScaduto } from '../credit.ts';
import { isInErp, isRefusedForGood } from '../rules/document.ts';
import { recordFailure } from '../storage/errors.ts';
import { vatWarning } from '../totals.ts';
import { lacksPdfType } from './signed-pdfs.ts';

/** A document with the number of its rows, and of those whose article is not on the device. */
interface Examined extends DocumentiRow { readonly rows: number; readonly unknown: number }

/** Why a document should not be sent. If there is a question, the user can decide to send it all the same. */
interface Objection { readonly reason: string; readonly question?: string }

type Check = (db: Sql, document: Examined) => Promise<Objection | undefined>;

const refusal = (key: TextKey): Objection => ({ reason: text(key) });
/** The reason tells the user, who isn't asked when many documents are sent, that this one has to be confirmed. */
const doubt = (reason: string, question: string): Objection => ({ reason: `${reason} (${text('mob.Doc_RichiestaConferma')})`, question });

const checks: readonly Check[] = [
  async function total(db, { id_ditta, tot_imp, tot_iva }) {
    const policy = await idExt_getValoreCfgPropByCodice(db, 'TOT0', id_ditta!);
    const sum: Big = big(tot_imp).plus(big(tot_iva));
    if (policy === 'S' || !sum.eq(0)) return undefined;
    return policy === 'N' ? refusal('mob.Doc_ImpInviareDocTotZero') : doubt(text('mob.Doc_ImpInviareDocTotZero'), text('mob.Doc_TotaleDocZeroConfirm'));
  },
  async (_, { rows }) => (rows === 0 ? refusal('mob.Doc_DocSenzaRigheAlert') : undefined),
  async (_, { unknown }) => (unknown > 0 ? refusal('mob.G_DocConArticoliNonInAnag') : undefined),
  async function vat(db, { id_app, id_ditta }) {
    const warning = await vatWarning(db, { id_app, id_ditta: id_ditta! });
    return warning ? doubt(warning, `${warning}. ${text('mob.Doc_ConfermaInvioQel')}`) : undefined;
  },
  async (_, document) => (isRefusedForGood(document) ? refusal('mob.Doc_NonInviabilePerErr') : undefined),
  async function dispute(db, { id_ditta, id_sogg, id_prosp }) {
    if (id_prosp || await idExt_getValoreCfgPropByCodice(db, 'CKCON', id_ditta!) !== 'V') return undefined;
    const { blocco } = await readTerms(db, id_ditta!, 'S', id_sogg);
    return blocco === 'S' ? doubt(text('mob.Doc_SoggBloccato4ContenNoCont'), text('mob.Doc_SoggBloccato4Contenzioso')) : undefined;
  },
  async function payments(db, { id_ditta, id_sogg, id_prosp }) {
    if (id_prosp) return undefined;
    const { state, late, nearest, days, currency } = await idO_verificaScaduto(db, id_sogg!, id_ditta!);
    const sign = currencySign(currency);
    const overdue = ` ( ${sign} ${formatted(late)} )`;
    const due = ` ( ${days} ${dayOrDays(days)} - ${sign} ${formatted(nearest)} )`;
    switch (state) {
      case 'free': return undefined;
      case 'unknown': return refusal('mob.Doc_ScadNoSyncInvioBloccato');
      case 'blocked': return doubt(text('mob.Doc_PresenteImpScad') + overdue, text('mob.Doc_PresenteImpScadContinuare') + overdue);
      case 'soon': return doubt(text('mob.Doc_SogConImpInScad') + due, text('mob.Doc_SogConImpInScadContinuare') + due);
    }
  },
  async (db, { id_app }) => (await idO_AreaAllegatiObbligatoriDoc(db, id_app) ? undefined : refusal('mob.Doc_AllObblMancanti')),
  async (db, document) => (await lacksPdfType(db, document) ? refusal('mob.Doc_SelezAreaAll') : undefined),
];

export interface Checked {
  /** The documents that can be sent. */
  readonly ready: readonly number[];
  /** Why the others can't, by their ids. */
  readonly errors: ReadonlyMap<number, string>;
}

/**
 * Checks documents before they are sent, each by the rules of its own company. An interactive check fails with the first objection, or asks the user, whose
 * "no" leaves nothing to send. Otherwise the reasons are stored with the documents. One that the ERP has is never sent again.
 */
export async function idO_controlliPreInvioDoc(db: Sql, ids: readonly number[], interactive: boolean): Promise<Checked> {
  const documents = await db.select<Examined>(sql`
    SELECT *, (SELECT count(*) FROM documenti_r WHERE id_testa_app = id_app) AS rows,
      (SELECT count(*) FROM documenti_r r WHERE id_testa_app = id_app
        AND NOT EXISTS (SELECT 1 FROM articoli a WHERE a.id_articolo = r.id_articolo AND a.id_az_mrv = id_ditta)) AS unknown
    FROM documenti WHERE id_app IN ${oneOf(ids)} ORDER BY id_app`);
  if (interactive && documents.length < ids.length) throw new Failure(text('mob.Doc_DocNonRiconosciuto')); // a download has deleted it while it was open
  const open = documents.filter((document) => !isInErp(document));
  const errors = new Map<number, string>();
  for (const document of open) {
    if (interactive) {
      if (!await isAccepted(db, document)) return { ready: [], errors };
    } else {
      const reason = await firstObjection(db, document);
      if (reason) errors.set(document.id_app, reason);
    }
  }
  for (const [id, reason] of errors) await recordFailure(db, id, reason);
  return { ready: open.map(({ id_app }) => id_app).filter((id) => !errors.has(id)), errors };
}

async function isAccepted(db: Sql, document: Examined): Promise<boolean> {
  const questions: string[] = []; // they come last: nobody has to decide about a document that can't be sent anyway
  for (const check of checks) {
    const objection = await check(db, document);
    if (objection && !objection.question) throw new Failure(objection.reason);
    if (objection?.question) questions.push(objection.question);
  }
  for (const question of questions) if (!await idOrd_openConfirm(text('mob.G_Attenzione'), question)) return false;
  return true;
}

/** A check that can't read its data is an objection, too. What the user decides was decided when a document was sent whose answer got lost. */
async function firstObjection(db: Sql, document: Examined): Promise<string> {
  for (const check of checks) {
    const objection = await check(db, document).catch((error: Error): Objection => ({ reason: `${text('mob.G_InvioFallito')} ( 0 - ${error.message} )` }));
    if (objection && !(objection.question && document.tentato_invio === 'S')) return objection.reason;
  }
  return '';
}
