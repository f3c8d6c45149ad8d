/**
 * The columns that the user fills in the header. Each of them is saved, read from the server, and taken over or renewed in a copy: a new one does not compile before
 * all three places know it.
 */
export const enteredColumns = [
  'id_dest', 'dest_rs1', 'dest_rs2', 'dest_ind', 'dest_loc', 'dt_cons', 'cod_pag', 'des_pag', 'id_iva', 'p_sco1', 'p_sco2', 'p_sco3', 'stato', 'suff', 'rif_sogg', 'cod_dep',
] as const;
export type EnteredColumn = typeof enteredColumns[number];
