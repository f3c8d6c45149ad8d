// What a document needs to know of its type, its company and its subject. It is read once, when the document is begun or opened.
import { idO_preparaListiniPerInsArt } from '#articles/buyer.ts';
import { idArt_estraiGruppiCategorieSog } from '#articles/query/matrix.ts';
import { idDec_getCodDecadi } from '#articles/stock/delivery-dates.ts';
import { all_getTipiAllPerArea } from '#attachments/types.ts';
import { text } from '#base/texts.ts';
import { idCat_setCatI18N } from '#catalogue/stock-name.ts';
import { currentKey } from '#contacts/current-key.ts';
import { idExt_caricaInfoComSogPerId, idExt_caricaListaEmail, idRub_controllaSogRif, type Party, type SubjectData } from '#contacts/subject.ts';
import { idExt_getAmbiente, setting } from '#core/company/company.ts';
import { idP_isLPROM } from '#core/company/rights.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow, PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentType } from './configuration.ts';
import type { DocumentHeader } from './header.ts';
import { subjectDiscounts } from './rules/subject-discounts.ts';
import { settingsOf } from './rules/type-settings.ts';

/** The customer or prospect that a document is for. A new prospect may have been sent since the document was opened. */
export const subjectOf = ({ id_prosp, id_sogg, id_ditta }: Pick<DocumentiRow, 'id_prosp' | 'id_sogg' | 'id_ditta'>): SubjectKey =>
  (id_prosp ? currentKey({ tipo: 'P', id: id_prosp }, id_ditta!) : { tipo: 'S', id: id_sogg ?? '' });

/** The same as in the address book, but with nothing except its ids. */
export const personOf = ({ id_prosp, id_sogg, id_ditta }: Pick<DocumentiRow, 'id_prosp' | 'id_sogg' | 'id_ditta'>): SubjectData =>
  ({ tipo: id_prosp ? 'P' : 'S', id_sogg, id_qel: id_prosp, id_az_mrv: id_ditta }) as SubjectData;

/** Reads a customer or prospect with the terms that it has in new documents. */
export async function partyOf(db: Sql, { tipo, id }: SubjectKey, company: number): Promise<Party> {
  const { subject, terms } = await idExt_caricaInfoComSogPerId(db, id, tipo, company);
  return { subject, terms: tipo === 'P' ? await idRub_controllaSogRif(terms) : terms };
}

type CaseFields = Pick<DocumentHeader, 'id_pratica_t' | 'titolo' | 'numero' | 'info_impianto'>;

type Surroundings = ReturnType<typeof settingsOf> & CaseFields & Pick<DocumentHeader,
  | 'decadi_attive' | 'aree_all' | 'FCDOC' | 'DTCON' | 'ACPZ0' | 'ambiente' | 'esist' | 'desCampCont'
  | 'buyer' | 'codSoggetto' | 'ragSoggetto' | 'lista_email' | 'cat_sog' | 'r_sco1' | 'r_sco2' | 'r_sco3'>;

interface Kind {
  /** The code of its type, and the type itself unless the company no longer uses it. */
  readonly code: string;
  readonly type: DocumentType | undefined;
  /** The case that it belongs to. */
  readonly idCase: number | null | undefined;
}

/** Reads the settings for a document, and what its prices depend on. */
export async function surroundingsOf(db: Sql, party: Party, { code, type, idCase }: Kind): Promise<Surroundings> {
  const { subject, terms } = party;
  const { id_sogg: idSogg, id_qel: idQel, id_az_mrv, cod_sog, rag_soc_1 } = subject;
  const { r_sco1, r_sco2, r_sco3 } = subjectDiscounts(terms);
  const settings = settingsOf(code, type);
  const [ofCase, table, aree_all, lista_email, cat_sog, buyer] = await Promise.all([
    caseFields(db, idCase ?? null),
    setting('GEDEC') === 'S' ? idDec_getCodDecadi(db, code) : '',
    all_getTipiAllPerArea(db, 'DOCUM', { codDoc: code, onlyUploadable: true, company: id_az_mrv! }),
    idExt_caricaListaEmail(db, { idSogg, idQel, company: id_az_mrv! }, true),
    idArt_estraiGruppiCategorieSog(db, idSogg),
    idO_preparaListiniPerInsArt(db, party),
    idCat_setCatI18N(),
  ]);
  return {
    ...settings, ...ofCase, buyer: { ...buyer, unit: type?.przum === '2' ? '2' : '1' }, aree_all, lista_email, cat_sog, r_sco1, r_sco2, r_sco3,
    LPROM: idP_isLPROM() ? settings.LPROM : null, decadi_attive: Boolean(table),
    FCDOC: setting('FCDOC') || code, DTCON: setting('DTCON'), ACPZ0: setting('ACPZ0'),
    ambiente: idExt_getAmbiente(), esist: setting('ESIST'), desCampCont: text('mob.CT_Disponibilita'), codSoggetto: cod_sog, ragSoggetto: rag_soc_1,
  };
}

async function caseFields(db: Sql, id_pratica_t: number | null): Promise<CaseFields> {
  const [found] = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id_pratica_t}`);
  return { id_pratica_t, titolo: found?.titolo ?? null, numero: found?.numero ?? null, info_impianto: found?.info_impianto ?? null };
}
