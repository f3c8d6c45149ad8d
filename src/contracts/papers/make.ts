// Makes the documents that the customer signs.
import { worded } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { countries } from '#contacts/prospects/places.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { esporta } from '#device/pdf.ts';
import { idContHlv_jsonAnagrafiche } from '../download/people.ts';
import type { ContractData } from '../rules/contract.ts';
import { firstYear } from '../rules/delivery.ts';
import { DOCUMENTS } from '../rules/road.ts';
import { folderName, signedFolder } from '../saved/folders.ts';
import { papersOf, type Paper } from './papers.ts';
import type { Surroundings } from './texts.ts';

/** Makes all documents of a contract, and returns the contract with the name of their folder. Those that were made before are deleted, also if this fails. */
export async function popolaArrayPerPdf(db: Sql, given: ContractData): Promise<ContractData> {
  const righeAcq = given.righeAcq.map((row) => ({ ...row, anno_prima_consegna: firstYear(row.data_inizio_per ?? 0, given.dt_ord) }));
  const contract = { ...given, righeAcq, suff: await freeName(db, { ...given, suff: null }) };
  const papers = papersOf(contract, await surroundingsOf(db, contract));
  const names = await descriptions(db, papers);
  const folder = signedFolder(contract);
  if (given.suff) await documentsFolder.remove(signedFolder(given)); // its number or document may have been another one
  await documentsFolder.remove(folder);
  try {
    for (const { code, count, texts } of papers) {
      const name = [code, names.get(code) ?? '', ...(count ? [count] : [])].join(' - ');
      await esporta(texts, `Conthv/DOC/${safeName(code)}.pdf`, `${folder}/${safeName(name)}.pdf`).catch(worded(() => `${text('mob.Co_errorePdf')} (1)`));
    }
  } catch (error) {
    await documentsFolder.remove(folder);
    throw error;
  }
  return contract;
}

/** Older versions gave contracts of different kinds the same number. The one whose documents are made later gets its id into the name of its folder. */
async function freeName(db: Sql, contract: ContractData): Promise<string> {
  const name = folderName(contract);
  const others = await db.select(sql`
    SELECT id_app FROM contratti_hlv WHERE id_app <> ${contract.id_app!}
    AND (suff = ${name} OR (suff IS NULL AND step >= ${DOCUMENTS} AND nr_doc_web || ' - ' || ifnull(cod_doc, operazione) = ${name}))`);
  return others.length > 0 ? `${name} - ${contract.id_app}` : name;
}

async function surroundingsOf(db: Sql, contract: ContractData): Promise<Surroundings> {
  const known = await countries();
  return {
    countries: new Map(known.map(({ iso, des }) => [iso, des])), people: idContHlv_jsonAnagrafiche(), ownerOptions: setting('CONAZ'), today: Date.now(),
    SDD: await idContrHlv_generaSDD(db, contract, contract.cod_sepa_immob), SDD_alb: await idContrHlv_generaSDD(db, contract, contract.cod_sepa_alb),
  };
}

/** The reference of a direct debit. There is none if a part of it is not set up. */
async function idContrHlv_generaSDD(db: Sql, { righeAcq, nr_doc_web }: ContractData, form: string | null | undefined): Promise<string | undefined> {
  const [product = ''] = (righeAcq[0]?.cod_art ?? '').split('.');
  const [parts] = await db.select<Record<string, string | null>>(sql`
    SELECT cod_sdd_1, cod_sdd_2, cod_sdd_3, cod_sdd_4, tip_cont FROM per_hlv_sepa WHERE cod_prod = ${product} AND cod_mod = ${form ?? null} ORDER BY rowid LIMIT 1`);
  return parts && Object.values(parts).every(Boolean) ? Object.values(parts).join('') + nr_doc_web : undefined;
}

async function descriptions(db: Sql, papers: readonly Paper[]): Promise<ReadonlyMap<string, string>> {
  const rows = await db.select<{ code: string; name: string }>(sql`
    SELECT cod_modulo AS code, descrizione AS name FROM per_hlv_moduli WHERE cod_modulo IN ${oneOf([...new Set(papers.map(({ code }) => code))])}`);
  return new Map(rows.map(({ code, name }) => [code, name]));
}
