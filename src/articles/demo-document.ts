// Opens the articles for a demo document, until documents can be written.
import { big, rounded } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { nobody, priceContext } from '#catalogue/price-context.ts';
import type { SubjectData } from '#contacts/subject.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idO_settaDatiPerInsArt } from '#documents/customer-prices.ts';
import { documentHeader, idOrd_setDocInCorso, type DocumentHeader } from '#documents/header.ts';
import { choose } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import { idArt_estraiGruppiCategorieSog } from './query/matrix.ts';

const DAY = 86_400_000;

/** Lets the user choose how to look for articles for a customer. */
export async function openArticlesFor(db: Sql, { id_sogg, rag_soc_1 }: SubjectData): Promise<void> {
  const screen = await choose(text('mob.Doc_Articoli'), {
    idAnagraficaArticoliPanel: text('mob.Doc_Articoli'), idArticoliRecentiPanel: text('mob.Doc_ArticoliRecenti'), idBarcodePage: text('mob.Doc_Barcode'),
  });
  if (!screen) return;
  await addSales(db, id_sogg!);
  documentHeader.value = await headerFor(db, id_sogg!, rag_soc_1!);
  idOrd_setDocInCorso(true);
  if (await idO_settaDatiPerInsArt(db, id_sogg, rag_soc_1)) await open(screen);
  idOrd_setDocInCorso(false);
  documentHeader.value = null;
  priceContext.value = nobody;
}

const headerFor = async (db: Sql, customer: string, name: string): Promise<DocumentHeader> => ({
  id_app: null, id_sogg: customer, id_prosp: null, id_dest: null, ragSoggetto: name, id_ditta: getIdDitta(), cod_doc: 'OC', nr_doc_web: 417, cod_div: 'EUR',
  tot_imp: rounded(big(0)), dt_ord: Date.now(), dt_cons: null, tp_d_listino: '', cod_ese_stag: String(new Date().getFullYear()), listDoc: null, LPROM: '5', FCDOC: 'OC,OF',
  AHUPV: 'LS', GESCO: 0, VIPRZ: 'S', GUMIS: '1C', TRECONF: 'ART', tp_art_conf: '', r_sco1: null, r_sco2: null, r_sco3: null,
  depositi: [{ cod: '01', desc: '' }, { cod: '02', desc: '' }],
  cat_sog: setting('CASCM') === 'S' ? await idArt_estraiGruppiCategorieSog(db, customer) : [],
} as Partial<DocumentHeader> as DocumentHeader);

/** Adds three back-office documents with some articles, unless the customer has any. */
async function addSales(db: Sql, customer: string): Promise<void> {
  const company = getIdDitta();
  const [known] = await db.select(sql`SELECT 1 FROM documenti WHERE id_ditta = ${company} AND id_sogg = ${customer} AND id_doc_erp <> '' LIMIT 1`);
  if (known) return;
  await db.transaction(async (db) => {
    await insert(db, 'documenti', [998, 1002, 1010].map((id, i) => ({
      id_ditta: company, id_sogg: customer, id_doc_erp: String(id), nr_doc_erp: id, cod_doc: 'OC', dt_ord: Date.now() - [80, 40, 10][i]! * DAY,
    })));
    await db.run(sql`
      INSERT INTO documenti_r (id_testa_app, id_articolo, cod_um, qta, unitario, p1, tipo_r)
      SELECT id_app, id_articolo, um_v, 1 + a.id % 24, 5 + a.id % 40, 10 * (a.id % 2), 'A'
      FROM documenti d JOIN (SELECT * FROM articoli WHERE id_az_mrv = ${company} AND visibile_sn = 'S' ORDER BY id LIMIT 60) a ON (a.id + d.id_app) % 3 > 0
      WHERE id_ditta = ${company} AND id_sogg = ${customer}`);
  });
}
