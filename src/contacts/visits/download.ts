// Downloads the visit rounds, which the back office plans.
import { step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer, companySince } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';

type Id = string | number;

interface StopRecord {
  readonly id_giro_r_sog: Id;
  readonly id_giro_r: Id;
  /** The day of the week, 1 for Monday. */
  readonly ricorrenza: Id;
  readonly ordinamento: Id;
  readonly id_soggetto: Id;
  readonly id_destinatario?: Id | null;
  /** "C" when the stop was deleted. */
  readonly tp_log: 'I' | 'M' | 'C';
}

interface RoundRecord {
  readonly testa: { readonly cod_agente?: string; readonly desc?: string };
  readonly risultato: readonly StopRecord[];
}

/** Downloads the visit rounds of a company that have changed since a time, or all. If a list is missing in a reply, the next run asks for the same again. */
export async function giri_syncGiriVisitePerDitta(db: Sql, company: number, since?: number): Promise<void | 'again'> {
  const ask = <T>(what: object): Promise<Partial<T>> =>
    callServer<T>(db, 'res/mobile/Girovisite/getGirovisiteSync', { aziende: companySince(company, since), ...what }, 'giro_vis');
  const { risultato: rounds } = await step('GVIS - 0', ask<{ risultato: readonly Id[] }>({ prope: 'S' }));
  if (!rounds) return 'again';
  const kept: Id[] = [];
  let outcome: 'again' | undefined;
  await inBlocks({
    label: 'mob.G_SyncGiriVisite', items: rounds, size: 1,
    ask: ([round]) => step('GVIS - 1', ask<RoundRecord>({ prope: 'N', id_giro_t: round })),
    async store({ testa, risultato: stops }, [round]) {
      if (stops?.length === 0) return;
      kept.push(round!);
      if (!stops) {
        outcome = 'again';
        return;
      }
      await step('GVIS - 3', db.transaction(async (db) => {
        if (testa) await storeHead(db, company, round!, testa);
        if (!since) await db.run(sql`DELETE FROM giri_r WHERE id_giro_t = ${round!}`);
        await storeStops(db, round!, stops);
      }));
    },
  });
  if (!since) await step('GVIS - 2', removeOthers(db, company, kept));
  return outcome;
}

async function storeHead(db: Sql, company: number, round: Id, { cod_agente = '', desc = '' }: RoundRecord['testa']): Promise<void> {
  await db.run(sql`DELETE FROM giri_t WHERE id_giro_t = ${round}`);
  await insert(db, 'giri_t', [{ id_giro_t: Number(round), id_ditta: company, cod_agente: cod_agente.trim(), descrizione: desc }]);
}

async function storeStops(db: Sql, round: Id, stops: readonly StopRecord[]): Promise<void> {
  await db.run(sql`DELETE FROM giri_r WHERE id_giro_r_sog IN ${oneOf(stops.map(({ id_giro_r_sog }) => id_giro_r_sog))}`);
  await insert(db, 'giri_r', lastOfEach(stops, ({ id_giro_r_sog }) => Number(id_giro_r_sog)).filter(({ tp_log }) => tp_log !== 'C').map((stop) => ({
    id_giro_r_sog: Number(stop.id_giro_r_sog), id_giro_r: Number(stop.id_giro_r), id_giro_t: Number(round), ricorrenza: String(Number(stop.ricorrenza)),
    ordinamento: Number(stop.ordinamento), id_soggetto: String(stop.id_soggetto), id_destinatario: stop.id_destinatario ? String(stop.id_destinatario) : null,
  })));
}

/** Removes the rounds that the server no longer lists. */
const removeOthers = (db: Sql, company: number, rounds: readonly Id[]): Promise<void> => db.transaction(async (db) => {
  const others = sql`id_giro_t IN (SELECT id_giro_t FROM giri_t WHERE id_ditta = ${company}) AND id_giro_t NOT IN ${oneOf(rounds)}`;
  for (const table of [sql`giri_r`, sql`giri_t`]) await db.run(sql`DELETE FROM ${table} WHERE ${others}`);
});
