// The parts of a company's record that go into tables of their own.
import type { Sql } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idL_getInfoDitta } from '../company/company.ts';
import type { CompanyRecord } from './record.ts';

/** Stores a company with its modules. The user's choice of the current company and of those to synchronise stays. Without a code or environment the old row stays. */
export async function storeCompany(db: Sql, { idaz, texts }: CompanyRecord): Promise<void> {
  const modules = (texts.apatt ?? '').split('|').map((module) => module.trim()).filter(Boolean);
  await db.run(sql`DELETE FROM cfg_prop WHERE codice = 'APPAT' AND id_az_mrv = ${idaz}`);
  await insert(db, 'cfg_prop', modules.map((valore) => ({ codice: 'APPAT', valore, id_az_mrv: idaz, ambiente: 'P', whenlog: Date.now() })));
  if (!texts.codDittaErp || !texts.ambiente) return;
  const { syncro, azdef } = await idL_getInfoDitta(db, idaz) ?? { syncro: 'S', azdef: 'N' };
  await db.run(sql`DELETE FROM aziende WHERE id_az_mrv = ${idaz}`);
  await insert(db, 'aziende', [{
    id_az_mrv: idaz, cod_ditta: texts.codDittaErp, descr: texts.decrizione, ambiente: texts.ambiente, syncro, azdef, nazione: texts.naz_azi,
    provincia: texts.prov_azi, indirizzo: texts.ind_azi, localita: texts.loc_azi, cap: texts.cap_azi, telefono: texts.tel_azi, email: texts.email_azi, p_iva: texts.p_iva_azi,
  }]);
}

/** Stores the layouts of the company's barcodes. If the list is empty, the old ones stay. */
export async function storeBarcodeLayouts(db: Sql, { idaz, cfgbcode = [] }: CompanyRecord): Promise<void> {
  if (cfgbcode.length === 0) return;
  await db.run(sql`DELETE FROM cfg_bcode WHERE id_az_mrv = ${idaz}`);
  await insert(db, 'cfg_bcode', cfgbcode.map((layout) => ({ ...layout, id_az_mrv: idaz })));
}

type Template = NonNullable<CompanyRecord['precompilate']>[number];

/** The row of a template for new cases. Most members have the names of their columns. */
function templateRow(company: number, template: Template): NewRow<'pratiche_precompilate'> {
  const {
    idPrecomp, nomePrecomp, idSoggetto, idProspect, idRisorsa, idImpiantoT, idDivisione, isWf, idWorkflowT, idWorkflowUte, idWorkflowRIni,
    inCarico, idUtenteInc, idGruppoInc, noteIncaricato, pubblicaNota, idMail_predef, idMail_tipo, ...same
  } = template;
  return {
    ...same, id_ditta: company, id_precompilata: idPrecomp, nome_precompilata: nomePrecomp, id_soggetto: idSoggetto, id_prospect: idProspect, id_risorsa: idRisorsa,
    id_impianto_t: idImpiantoT, id_divisione: idDivisione, is_wf: isWf, id_workflow_t: idWorkflowT, id_workflow_ute: idWorkflowUte, id_workflow_r_ini: idWorkflowRIni,
    in_carico: inCarico, id_utente_inc: idUtenteInc, id_gruppo_inc: idGruppoInc, note_incaricato: noteIncaricato, pubblica_nota: pubblicaNota,
    id_mail_predef: idMail_predef, id_mail_tipo: idMail_tipo,
  };
}

/** Stores the templates for new cases, and the types that a case can have. */
export async function storeCaseTemplates(db: Sql, { idaz, precompilate = [], tipi_pra = [] }: CompanyRecord): Promise<void> {
  await db.run(sql`DELETE FROM pratiche_precompilate WHERE id_ditta = ${idaz}`);
  await insert(db, 'pratiche_precompilate', precompilate.map((template) => templateRow(idaz, template)));
  await db.run(sql`DELETE FROM pratiche_tipo WHERE id_ditta = ${idaz}`);
  await insert(db, 'pratiche_tipo', [...new Set(tipi_pra)].map((codice) => ({ id_ditta: idaz, codice })));
}

/** Stores discounts by categories of customers and articles, for every company with the same code. Discounts with an id come with the prices, and stay. */
export async function storeCategoryDiscounts(db: Sql, { cascm = [] }: CompanyRecord): Promise<void> {
  if (!cascm[0]) return;
  const companies = await db.select<{ id: number }>(sql`SELECT id_az_mrv AS id FROM aziende WHERE cod_ditta = ${cascm[0].cod_ditta}`);
  for (const { id } of companies) {
    await db.run(sql`DELETE FROM tab_scm WHERE id_tab_scm IS NULL AND ditta = ${id}`);
    await insert(db, 'tab_scm', cascm.map((discount) => ({
      ditta: id, ordinamento: 1, id_cat_sog_t: discount.cat_cli, id_cat_art_t: discount.cat_art, sco1: discount.scm_1, sco2: discount.scm_2, sco3: discount.scm_3,
      data_ini: discount.data_ini, data_fin: discount.data_fin, id_listino_base: discount.id_listino_base,
    })));
  }
}
