import { sql } from '../sql.ts';
import { vsgContatti } from './160-catalogue-lists.ts';

/** A view of the contacts in which customers have several mail addresses. */
export const withMails = (tipo = sql`upper(a.tipo)`, more = sql``) => vsgContatti({
  tipo,
  mail: sql`iif(${tipo} = 'S', m.email, a.email)`,
  mails: sql`LEFT JOIN indirizzi_mail_rubr m ON ${tipo} = 'S' AND tipo_dato = '3email'
    AND m.id_sogg = a.id_sogg AND m.id_qel = a.id_qel AND m.id_az_mrv = a.id_az_mrv`,
  more: sql`, m.des_tipo_indirizzo, m.nota${more}`,
});

/** Mails of documents; subjects can have several addresses. */
export default [
  sql`CREATE TABLE mail_doc (
    id_mail_doc INTEGER PRIMARY KEY AUTOINCREMENT,
    id_doc_app INTEGER,
    id_doc_mrv INTEGER,
    id_doc_erp VARCHAR(25),
    cod_doc VARCHAR(10),
    nr_doc_web INTEGER,
    nr_doc_erp INTEGER,
    id_az_mrv INTEGER,
    id_template INTEGER,
    esito_invio VARCHAR(5),
    err_msg VARCHAR(100)
  )`,
  sql`CREATE TABLE indirizzi_mail_doc (
    id_mail_doc INTEGER NOT NULL,
    tipo VARCHAR(5),
    email VARCHAR(50)
  )`,
  sql`CREATE TABLE indirizzi_mail_rubr (
    id_mail INTEGER PRIMARY KEY AUTOINCREMENT,
    id_sogg VARCHAR(25),
    id_qel INTEGER,
    id_az_mrv INTEGER,
    email VARCHAR(50),
    nota VARCHAR(100),
    progressivo INTEGER,
    cod_tipo_indirizzo VARCHAR(1),
    des_tipo_indirizzo VARCHAR(50)
  )`,
  sql`INSERT INTO indirizzi_mail_rubr (id_sogg, id_qel, id_az_mrv, email)
    SELECT id_sogg, id_qel, id_az_mrv, email FROM anasog WHERE email IS NOT NULL`,
  sql`DROP VIEW IF EXISTS vsg_contatti`,
  withMails(),
];
