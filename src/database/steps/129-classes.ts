import { sql } from '../sql.ts';

export default [
  sql`CREATE TABLE attributi (
    id_cls VARCHAR(50),
    id_az_mrv INTEGER,
    cod_cls VARCHAR(5),
    des_cls VARCHAR(30),
    tipo_cnd VARCHAR(1),
    area VARCHAR(10),
    id_oggetto VARCHAR(50),
    id_classif VARCHAR(50),
    id_classif_p VARCHAR(50),
    codice VARCHAR(122),
    descrizione VARCHAR(255),
    descrizione_n DECIMAL,
    descrizione_d INTEGER
  )`,
  sql`UPDATE documenti SET id_dest = NULL WHERE id_dest = '-1'`,
];
