// Orders as an agent writes them: with rows, sizes, a note, a mail, a photo, a signed PDF and a case.
import { takeNumber } from '#core/counters.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, type NewRow } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { idO_inserisciAllegatoDocumento } from '#documents/attachments.ts';
import { documentFolder } from '#documents/storage/folders.ts';
import { writeNotes } from '#documents/storage/notes.ts';
import { amount } from './amount.ts';

/** Stores an order, and returns its local id. It is signed unless its `stato_all` is null. Its note decides how the stand-in server answers. */
export async function writeOrder(db: Sql, note: string, header: NewRow<'documenti'> = {}): Promise<number> {
  const company = header.id_ditta ?? 1;
  const season = `${company}1`;
  const nr_doc_web = await takeNumber(db, { company, code: 'VEN', season });
  const id = await insertOne(db, 'documenti', {
    id_ditta: company, id_sogg: '106', cod_doc: 'VEN', id_ese_stag: season, nr_doc_web, id_mob_crea: Number(deviceNumber.value), id_doc_erp: '', dt_ord: Date.now(), stato: 'C',
    tot_imp: amount(30), tot_iva: amount(6.6), modificato_sn: header.id_mrv ? 'N' : 'S', tentato_invio: 'N', tp_firma: 'C', note: 'S', id_tipo_all: 3, stato_all: 'S', whenlog: Date.now(), ...header,
  });
  for (const id_articolo of ['1001', '1002']) {
    const row = await insertOne(db, 'documenti_r', { id_testa_app: id, id_articolo, id_colore: '0', cod_um: 'PZ', qta: amount(3), unitario: amount(5), tipo_r: 'A' });
    await insert(db, 'documenti_r_tg', ['38', '40'].map((id_taglia) => ({ id_rigo_app: row, id_taglia, qta: amount(1), unitario: amount(0) })));
  }
  await db.run(sql`
    INSERT INTO articoli (id_articolo, id_az_mrv) SELECT value, ${company} FROM json_each('["1001", "1002"]')
    WHERE value NOT IN (SELECT id_articolo FROM articoli WHERE id_az_mrv = ${company})`);
  await writeNotes(id, [{ tipo: '', descr: note || 'Ring twice' }]);
  const mail = await insertOne(db, 'mail_doc', { id_doc_app: id, id_az_mrv: company, id_template: 1, cod_doc: 'VEN', nr_doc_web, tp_doc: 'C' });
  await insert(db, 'indirizzi_mail_doc', [{ id_mail_doc: mail, tipo: 'TO', email: 'shop@example.com' }]);
  await insert(db, 'pratiche_doc', [{ id_pratica_t: 1, id_doc_app: id, cod_doc: 'VEN', nr_doc: String(nr_doc_web) }]);
  await idO_inserisciAllegatoDocumento(db, id, [{ nome: 'photo.jpg', content: new Blob(['photo']), id_tipo_allegato: 3, descrizione: 'Shop', mime_type: 'image/jpeg' }]);
  if (header.stato_all !== null) await signOrder(db, id, 'signed');
  return id;
}

/** Replaces the signed PDF of an order. */
export async function signOrder(db: Sql, id: number, content: string): Promise<void> {
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  await documentsFolder.write(`${(await documentFolder(document!)).prints}/order.pdf`, content);
  await db.run(sql`UPDATE documenti SET stato_all = 'S' WHERE id_app = ${id}`);
}
