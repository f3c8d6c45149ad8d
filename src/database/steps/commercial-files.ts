// Older versions kept what a company agreed with a subject, and where it delivers to, in files: "Rubrica/SoggAddInfo/<company>_<subject>.json".
import { dataFolder } from '#device/files.ts';
import type { Sql } from '../database.ts';
import type { Value } from '../engine.ts';
import { importaAgenti } from '../flags.ts';
import { readOldFile, type Json } from '../old-files.ts';
import { sql } from '../sql.ts';

type Row = readonly [table: keyof typeof members, record: Json];

/** The members of a record that go into a table, in the order of its columns. */
const members = {
  info_com: 'idsgg idProsp company cdp ddp sogivid sogivcod sogivdes cds dds cdpo ddpo cdv ddv blocco st1 st2 st3 sr1 sr2 sr3',
  cod_pag_ven: 'idsgg company cdp ddp dtd ded del',
  sco_t_ven: 'idsgg company ist dst - ded del p3 p2 p1 descsconto',
  sco_r_ven: 'idsgg company isr dsr - ded del p3 p2 p1 descsconto',
  iva_divisione: 'idsgg company ctd dstd cddv idiva codiva deiva',
  destinatari: 'idd company ids idsd cdd tps cds rs1 rs2 ind cap loc prov naz tel1 tel2 sna piva cdf cdsp desp cdv ddv cdp ddp cda dda not snd cdi',
};
const BLOCK = 500;

/** Moves the files into their tables. Done again, it stores nothing twice. */
export async function moveCommercialFiles(db: Sql): Promise<void> {
  const stored = new Set((await db.select<{ key: string }>(sql`
    SELECT id_ditta || '_' || id_sogg || '_' || ifnull(idProsp, '') AS key FROM info_com
    UNION SELECT id_ditta || '_' || id_sogg FROM destinatari`)).map(({ key }) => key));
  const isNew = (key: string) => stored.size < stored.add(key).size;

  const terms = ({ infocomm }: Json, company: string): Row[] => {
    if (!infocomm || !isNew(`${company}_${infocomm.idsgg}_${infocomm.idProsp || ''}`)) return [];
    const rows: Row[] = [['info_com', { ...infocomm, company }]];
    if (infocomm.idProsp) return rows; // the lists are those of the customer whose terms he has
    const own = { idsgg: infocomm.idsgg, company };
    for (const element of infocomm.cdplv ?? []) rows.push(['cod_pag_ven', { ...element, ...own }]);
    for (const element of infocomm.scttlv ?? []) rows.push(['sco_t_ven', { ...element, ...element.psclvt, ...own }]);
    for (const element of infocomm.sctrlv ?? []) rows.push(['sco_r_ven', { ...element, ...element.psclvr, ...own }]);
    for (const element of infocomm.sogivdiv ?? []) rows.push(['iva_divisione', { ...element, ...own }]);
    return rows;
  };
  const consignees = ({ iddest }: Json, company: string, subject: string): Row[] =>
    isNew(`${company}_${subject}`) ? (iddest ?? []).map((record: Json) => ['destinatari', { ...record, ids: subject, company }]) : [];

  await move(db, 'Rubrica/SoggAddInfo', terms);
  await move(db, 'Rubrica/ProspAddInfo', terms);
  await move(db, 'Rubrica/SoggDest', consignees);
  const done = ['SoggDest', 'ProspDest', ...(importaAgenti.value.length > 0 ? [] : ['SoggAddInfo', 'ProspAddInfo'])]; // the agents are in these
  for (const folder of done) await dataFolder.remove(`Rubrica/${folder}`);
}

async function move(db: Sql, folder: string, rowsOf: (content: Json, company: string, id: string) => Row[]): Promise<void> {
  const files = await dataFolder.list(folder);
  for (let at = 0; at < files.length; at += BLOCK) {
    const contents = await Promise.all(files.slice(at, at + BLOCK).map(async ({ name }) => ({ name, content: await readOldFile(`${folder}/${name}`) })));
    const rows = contents.flatMap(({ name, content }) => rowsOf(content, ...name.replace(/\.json$/, '').split('_') as [string, string]));
    await db.transaction(async (db) => {
      for (const table of Object.keys(members) as (keyof typeof members)[]) {
        const names = members[table].split(' ');
        await db.runMany(`INSERT OR IGNORE INTO ${table} VALUES (${names.map(() => '?').join()})`, // a record without its ids is left out
          rows.filter(([of]) => of === table).map(([, record]) => names.map((name) => valueOf(record, name))));
      }
    });
  }
}

const valueOf = (record: Json, name: string): Value => record[name] || (/^p\d$/.test(name) ? 0 : null);
