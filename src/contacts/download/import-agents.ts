// Older versions kept the agents of customers and prospects in files of the address book: "Rubrica/SoggAddInfo/<company>_<customer>.json".
import { step } from '#base/failure.ts';
import { listOf, recordOf } from '#base/reading.ts';
import { forgetSync } from '#core/last-sync.ts';
import { cut } from '#core/server/blocks.ts';
import { readSent } from '#core/server/unreadable.ts';
import type { Sql } from '#database/database.ts';
import { importaAgenti } from '#database/flags.ts';
import { readOldFile } from '#database/old-files.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { counted } from '#ui/progress-bars.ts';
import { storeAgents } from '../fetch/terms.ts';
import { agentRecord, type Agent } from '../terms.ts';

const folders = { S: 'Rubrica/SoggAddInfo', P: 'Rubrica/ProspAddInfo' };

/** Takes over the agents from these files. Companies without files get their agents with the next download of the address book. */
export async function idRubr_trasfAgeDaJsonADB(db: Sql): Promise<void> {
  for (const company of importaAgenti.value) {
    const files = await filesOf(company);
    if (files.length > 0) await step('AGE', importAgents(db, Number(company), files));
    else await forgetSync(db, Number(company), '_RUBR');
    importaAgenti.value = importaAgenti.value.filter((other) => other !== company);
  }
  for (const folder of Object.values(folders)) await dataFolder.remove(folder);
}

const oldFile = recordOf({ infocomm: recordOf({ agerif: listOf(agentRecord, 'cod') }) });

interface File { readonly path: string; readonly owner: string }

async function filesOf(company: string): Promise<File[]> {
  const found = await Promise.all(Object.entries(folders).map(async ([kind, folder]) => (await dataFolder.list(folder))
    .filter(({ name }) => name.startsWith(`${company}_`))
    .map(({ name }) => ({ path: `${folder}/${name}`, owner: `${name.slice(company.length + 1, -'.json'.length)}_${kind}` }))));
  return found.flat();
}

/** Customers and prospects that already have agents keep them: theirs came from the server. */
async function importAgents(db: Sql, company: number, files: readonly File[]): Promise<void> {
  const known = await db.select<{ owner: string }>(sql`SELECT DISTINCT id_anag || '_' || tp_anag AS owner FROM sog_age WHERE id_ditta = ${company}`);
  const fromServer = new Set(known.map(({ owner }) => owner));
  const agents = new Map<string, readonly Agent[]>();
  await counted('mob.Load_SalvataggioDatiAge', files.length, async (done) => {
    for (const block of cut(files, 500)) {
      await Promise.all(block.map(async ({ path, owner }) => {
        const { infocomm } = readSent(oldFile, await readOldFile(path), path) ?? {};
        if (infocomm?.agerif?.length && !fromServer.has(owner)) agents.set(owner, infocomm.agerif);
      }));
      done(block.length);
    }
  });
  await storeAgents(db, { company }, agents);
}
