// What a document needs to know of its type, its company and its subject. It is read once, when the document is begun or opened.
import { idArt_estraiGruppiCategorieSog } from '#articles/query/matrix.ts';
import { idDec_getCodDecadi } from '#articles/stock/delivery-dates.ts';
import { all_getTipiAllPerArea } from '#attachments/types.ts';
import { text } from '#base/texts.ts';
import { idCat_setCatI18N } from '#catalogue/stock-name.ts';
import { idOf, type Person } from '#contacts/person.ts';
import { datiSog, idExt_caricaInfoComSogPerId, idExt_caricaListaEmail, idRub_controllaSogRif, infoComm, type InfoComm, type SubjectData } from '#contacts/subject.ts';
import { idExt_getAmbiente, setting } from '#core/company/company.ts';
import { idP_isLPROM } from '#core/company/rights.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentType } from './configuration.ts';
import { idO_preparaListiniPerInsArt } from './customer-prices.ts';
import { idO_setPrzum, type DocumentHeader } from './header.ts';
import { subjectDiscounts } from './rules/subject-discounts.ts';
import { settingsOf } from './rules/type-settings.ts';

/** Who a document is for, and its terms. */
export interface Party { readonly subject: SubjectData; readonly terms: InfoComm }

/** Makes a customer or prospect the current subject, with its present terms. If it was opened from a visit round, the visit stays. */
export async function partyOf(db: Sql, { tipo, id }: SubjectKey, company: number): Promise<Party> {
  const before = datiSog.value;
  await idExt_caricaInfoComSogPerId(db, id, tipo, company);
  const subject = datiSog.value!;
  if (before && isSame(before, subject)) datiSog.value = { ...before, ...subject };
  return { subject: datiSog.value!, terms: tipo === 'P' ? await idRub_controllaSogRif() : infoComm.value! };
}

const isSame = (one: Person, other: Person): boolean => one.tipo === other.tipo && idOf(one) === idOf(other) && one.id_az_mrv === other.id_az_mrv;

/** The customer whose prices apply. A prospect has those of its reference customer. */
export const pricedFor = ({ subject, terms }: Party): string | null => (subject.tipo === 'P' ? terms.idsgg && String(terms.idsgg) : subject.id_sogg) || null;

type CaseFields = Pick<DocumentHeader, 'id_pratica_t' | 'titolo' | 'numero' | 'info_impianto'>;

type Surroundings = ReturnType<typeof settingsOf> & CaseFields & Pick<DocumentHeader,
  | 'decadi_attive' | 'aree_all' | 'FCDOC' | 'DTCON' | 'ACPZ0' | 'TOT0' | 'ambiente' | 'esist' | 'desCampCont'
  | 'codSoggetto' | 'ragSoggetto' | 'lista_email' | 'cat_sog' | 'r_sco1' | 'r_sco2' | 'r_sco3'>;

interface Kind {
  /** The code of its type, and the type itself unless the company no longer uses it. */
  readonly code: string;
  readonly type: DocumentType | undefined;
  /** The case that it belongs to. */
  readonly idCase: number | null | undefined;
}

/** Prepares the prices and reads the settings for a document. */
export async function surroundingsOf(db: Sql, party: Party, { code, type, idCase }: Kind): Promise<Surroundings> {
  const { subject, terms } = party;
  const { id_sogg: idSogg, id_qel: idQel, id_az_mrv, cod_sog, rag_soc_1, rag_soc_ric } = subject;
  const { r_sco1, r_sco2, r_sco3 } = subjectDiscounts(terms);
  const settings = settingsOf(code, type);
  const [ofCase, table, aree_all, lista_email, cat_sog] = await Promise.all([
    caseFields(db, idCase ?? null),
    setting('GEDEC') === 'S' ? idDec_getCodDecadi(db, code) : '',
    all_getTipiAllPerArea(db, 'DOCUM', { codDoc: code, onlyUploadable: true }),
    idExt_caricaListaEmail(db, { idSogg, idQel, company: id_az_mrv! }, true),
    setting('CASCM') === 'S' ? idArt_estraiGruppiCategorieSog(db, idSogg) : [],
    idO_preparaListiniPerInsArt(db, pricedFor(party), rag_soc_ric),
    idCat_setCatI18N(),
  ]);
  idO_setPrzum(type?.przum); // last, because the price list has a unit, too
  return {
    ...settings, ...ofCase, aree_all, lista_email, cat_sog, r_sco1, r_sco2, r_sco3,
    LPROM: idP_isLPROM() ? settings.LPROM : null, decadi_attive: Boolean(table),
    FCDOC: setting('FCDOC') || code, DTCON: setting('DTCON'), ACPZ0: setting('ACPZ0'), TOT0: setting('TOT0'),
    ambiente: idExt_getAmbiente(), esist: setting('ESIST'), desCampCont: text('mob.CT_Disponibilita'), codSoggetto: cod_sog, ragSoggetto: rag_soc_1,
  };
}

async function caseFields(db: Sql, id_pratica_t: number | null): Promise<CaseFields> {
  const [found] = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id_pratica_t}`);
  return { id_pratica_t, titolo: found?.titolo ?? null, numero: found?.numero ?? null, info_impianto: found?.info_impianto ?? null };
}
