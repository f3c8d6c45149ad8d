// Older versions kept the terms and consignees of customers in files: "Rubrica/SoggAddInfo/<company>_<customer>.json".
import { dataFolder } from '#device/files.ts';
import type { Sql } from '../database.ts';
import { importaAgenti } from '../flags.ts';
import { insert } from '../insert.ts';
import { moveOldFiles, recordsIn, type Json } from '../old-files.ts';
import type { Tables } from '../rows.ts';
import { sql } from '../sql.ts';

type Members<Table extends keyof Tables> = { readonly [Column in keyof Tables[Table]]?: string };

const owner = { id_sogg: 'idsgg', id_ditta: 'company' };
const discounts = { des_div: 'ded', des_lv: 'del', p1: 'p1', p2: 'p2', p3: 'p3', descsconto: 'descsconto' };

/** The columns of each table, with the members that they are read from. */
const members = {
  info_com: {
    ...owner, idProsp: 'idProsp', cod_pagamento: 'cdp', des_pagamento: 'ddp', iva_sogg: 'sogivid', cod_iva_sog: 'sogivcod', des_b_iva_sog: 'sogivdes',
    cod_spedizione: 'cds', des_spedizione: 'dds', cod_porto: 'cdpo', des_porto: 'ddpo', cod_vettore1: 'cdv', des_vettore1: 'ddv', blocco_contenzioso: 'blocco',
    id_sco_t_p1: 'st1', id_sco_t_p2: 'st2', id_sco_t_p3: 'st3', id_sco_r_p1: 'sr1', id_sco_r_p2: 'sr2', id_sco_r_p3: 'sr3',
  },
  cod_pag_ven: { ...owner, cod_pagamento: 'cdp', des_pagamento: 'ddp', des_tpcls_div: 'dtd', des_div: 'ded', des_lv: 'del' },
  sco_t_ven: { ...owner, id_sconto_testa: 'ist', desc_sconto_t: 'dst', ...discounts },
  sco_r_ven: { ...owner, id_sconto_rigo: 'isr', desc_sconto_r: 'dsr', ...discounts },
  iva_divisione: { ...owner, cod_tpcls_div: 'ctd', des_tpcls_div: 'dstd', codice_div: 'cddv', id_iva: 'idiva', cod_iva: 'codiva', des_iva: 'deiva' },
  destinatari: {
    ...owner, id_destinatario: 'idd', id_soggetto_dest: 'idsd', cod_ditta: 'cdd', tp_soggetto: 'tps', cod_soggetto: 'cds', ragsoc_1: 'rs1', ragsoc_2: 'rs2',
    indirizzo: 'ind', cap: 'cap', localita: 'loc', prov: 'prov', nazione: 'naz', telefono_1: 'tel1', telefono_2: 'tel2', sn_attivo: 'sna', partita_iva: 'piva',
    cod_fiscale: 'cdf', cod_spedizione: 'cdsp', des_spedizione: 'desp', cod_vettore1: 'cdv', des_vettore1: 'ddv', cod_porto: 'cdp', des_porto: 'ddp',
    cod_agente: 'cda', des_agente: 'dda', note: 'not', sn_default: 'snd', cod_indir: 'cdi',
  },
} satisfies { readonly [Table in keyof Tables]?: Members<Table> };

type Table = keyof typeof members;
type Row = readonly [table: Table, record: Json];

/** Moves the content of the files into their tables. When this is repeated, nothing is stored twice. */
export async function moveCommercialFiles(db: Sql): Promise<void> {
  const stored = new Set((await db.select<{ key: string }>(sql`
    SELECT id_ditta || '_' || id_sogg || '_' || ifnull(idProsp, '') AS key FROM info_com
    UNION SELECT id_ditta || '_' || id_sogg FROM destinatari`)).map(({ key }) => key));
  const isNew = (key: string) => stored.size < stored.add(key).size;

  const terms = (content: Json, name: string): Row[] => recordsIn(content.infocomm).flatMap((info): Row[] => {
    const [company] = name.split('_');
    const own = { idsgg: info.idsgg, company };
    const lists = info.idProsp ? [] : [ // a prospect has the price lists of its reference customer
      ...recordsIn(info.cdplv).map((element): Row => ['cod_pag_ven', { ...element, ...own }]),
      ...recordsIn(info.scttlv).map((element): Row => ['sco_t_ven', { ...element, ...element.psclvt, ...own }]),
      ...recordsIn(info.sctrlv).map((element): Row => ['sco_r_ven', { ...element, ...element.psclvr, ...own }]),
      ...recordsIn(info.sogivdiv).map((element): Row => ['iva_divisione', { ...element, ...own }]),
    ];
    return isNew(`${company}_${info.idsgg}_${info.idProsp || ''}`) ? [['info_com', { ...info, company }], ...lists] : [];
  });
  const consignees = ({ iddest }: Json, name: string): Row[] => {
    const [company, idsgg] = name.replace(/\.json$/, '').split('_');
    const rows = recordsIn(iddest).map((record): Row => ['destinatari', { ...record, idsgg, company }]);
    return isNew(`${company}_${idsgg}`) ? rows : [];
  };
  const store = (rows: readonly Row[]): Promise<void> => db.transaction(async (db) => {
    for (const table of Object.keys(members) as Table[]) await storeIn(db, table, rows.filter(([of]) => of === table).map(([, record]) => record));
  });

  const keep = importaAgenti.value.length > 0; // the agents must still be read from these files
  for (const folder of ['Rubrica/SoggAddInfo', 'Rubrica/ProspAddInfo']) await moveOldFiles({ folder, rows: terms, store, keep });
  await moveOldFiles({ folder: 'Rubrica/SoggDest', rows: consignees, store });
  await dataFolder.remove('Rubrica/ProspDest');
}

/** Stores records in a table. A missing percentage becomes 0, and a record without its ids is left out. */
const storeIn = (db: Sql, table: Table, records: readonly Json[]): Promise<void> => insert(db, table, records.map((record) =>
  Object.fromEntries(Object.entries(members[table]).map(([column, member]) => [column, record[member] || (/^p\d$/.test(column) ? 0 : null)]))), 'OR IGNORE');
