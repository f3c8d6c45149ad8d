// The header of a new document.
import { big, rounded } from '#base/amount.ts';
import { dayOf } from '#base/dates.ts';
import type { Party } from '#contacts/subject.ts';
import { takesVatOfCustomer } from '#core/company/modules.ts';
import type { Sql } from '#database/database.ts';
import type { DestinatariRow } from '#database/rows.ts';
import { paymentTermsOf, vatCodesOf, type DocumentType } from './configuration.ts';
import type { CreditFields } from './credit.ts';
import type { DocumentHeader } from './header.ts';
import { destinationOf } from './rules/destination.ts';
import { paymentDiscounts } from './rules/payment.ts';
import { seasonFields } from './rules/seasons.ts';
import { subjectDiscounts } from './rules/subject-discounts.ts';
import { documentVat, vatName } from './rules/vat.ts';
import { surroundingsOf } from './surroundings.ts';

export interface Beginning {
  readonly type: DocumentType;
  readonly party: Party;
  readonly credit: CreditFields;
  /** Where the goods go, if not to the customer itself. */
  readonly consignee?: DestinatariRow | undefined;
  /** The case that the document belongs to. */
  readonly idCase?: number | undefined;
}

/** Makes the header of a new document, which is not stored before the user saves it. */
export async function newHeader(db: Sql, { type, party, credit, consignee, idCase }: Beginning): Promise<DocumentHeader> {
  const { subject, terms } = party;
  const company = subject.id_az_mrv!;
  const common = await surroundingsOf(db, party, { code: type.cod, type, idCase });
  const codes = await vatCodesOf(company);
  const id_iva = documentVat(type.zeroiva, terms.sogivid, takesVatOfCustomer());
  const cod_pag = terms.cdp || null;
  const [only, ...others] = common.depositi;
  const warehouse = only && others.length === 0 ? [only.cod, only.desc] : type.cod_dep === '@SOG' ? [terms.cdep, terms.ddep] : [type.cod_dep, type.des_dep];
  const none = rounded(big(0));
  return {
    ...common, ...credit, ...destinationOf(consignee), ...seasonFields(undefined), ...subjectDiscounts(terms),
    ...paymentDiscounts(await paymentTermsOf(company, 'all'), cod_pag),
    nuovoDoc: true, isDocERP: false, id_app: null, id_mrv: null, modificato_sn: 'S', tentato_invio: 'N', stato: type.prv === 'N' ? 'C' : 'P', cod_stato: null,
    id_sogg: subject.id_sogg, id_prosp: subject.tipo === 'P' ? subject.id_qel : null, id_ditta: company, rif_sogg: null, id_rif_sogg: null,
    cod_doc: type.cod, nr_doc_web: null, nr_doc_erp: null, suff: null, dt_ord: dayOf(Date.now()), dt_cons: null, dt_inizio_pag: null,
    cod_pag, des_pag: terms.ddp || null, id_iva, des_iva: vatName(codes, id_iva),
    cod_div: common.buyer.currency, cod_dep: warehouse[0] || null, des_dep: warehouse[1] || null,
    tot_imp: none, tot_iva: none, tot_doc: none, spe_tra: none, spe_inc: none, tot_spe: none,
    note: 'N', id_tipo_all: null, stato_all: null,
  };
}
