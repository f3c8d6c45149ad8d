import { sql } from '../sql.ts';
import { withMails } from './161-mail-addresses.ts';

export default [
  sql`DROP VIEW IF EXISTS vsg_contatti`,
  withMails(sql`a.tipo`, sql`, iif(a.tipo = 'S', a.id_sogg, a.id_qel) AS id_anag`),
];
