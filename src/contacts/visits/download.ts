// Downloads the visit rounds, which the back office plans.
import { step } from '#base/failure.ts';
import { among, asCode, asId, asNumber, asText, listOf, needed, recordOf, type Read, type Reader } from '#base/reading.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer, companySince } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';

const stopRecord = recordOf({
  id_giro_r_sog: needed(asNumber),
  id_giro_r: needed(asNumber),
  /** The day of the week, 1 for Monday. */
  ricorrenza: asNumber,
  ordinamento: asNumber,
  id_soggetto: needed(asCode),
  id_destinatario: asId,
  /** "C" when the stop was deleted. */
  tp_log: among('I', 'M', 'C'),
});

const roundRecord = recordOf({ testa: recordOf({ cod_agente: asCode, desc: asText }), risultato: listOf(stopRecord, 'id_giro_r_sog') });
type RoundRecord = Read<typeof roundRecord>;

/** Downloads the visit rounds of a company that have changed since a time, or all. If a list is missing in a reply, the next run asks for the same again. */
export async function giri_syncGiriVisitePerDitta(db: Sql, company: number, since?: number): Promise<void | 'again'> {
  const ask = <T>(what: object, reader: Reader<T>): Promise<T> =>
    callServer(db, 'res/mobile/Girovisite/getGirovisiteSync', { aziende: companySince(company, since), ...what }, 'giro_vis', reader);
  const { risultato: rounds } = await step('GVIS - 0', ask({ prope: 'S' }, recordOf({ risultato: listOf(asNumber) })));
  if (!rounds) return 'again';
  const kept: number[] = [];
  let outcome: 'again' | undefined;
  await inBlocks({
    label: 'mob.G_SyncGiriVisite', items: rounds, size: 1,
    ask: ([round]) => step('GVIS - 1', ask({ prope: 'N', id_giro_t: round }, roundRecord)),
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

async function storeHead(db: Sql, company: number, round: number, { cod_agente = '', desc = '' }: NonNullable<RoundRecord['testa']>): Promise<void> {
  await db.run(sql`DELETE FROM giri_t WHERE id_giro_t = ${round}`);
  await insert(db, 'giri_t', [{ id_giro_t: round, id_ditta: company, cod_agente, descrizione: desc }]);
}

async function storeStops(db: Sql, round: number, stops: NonNullable<RoundRecord['risultato']>): Promise<void> {
  await db.run(sql`DELETE FROM giri_r WHERE id_giro_r_sog IN ${oneOf(stops.map(({ id_giro_r_sog }) => id_giro_r_sog))}`);
  await insert(db, 'giri_r', stops.filter(({ tp_log }) => tp_log !== 'C').map((stop) => ({
    id_giro_r_sog: stop.id_giro_r_sog, id_giro_r: stop.id_giro_r, id_giro_t: round, ricorrenza: String(stop.ricorrenza), ordinamento: stop.ordinamento,
    id_soggetto: stop.id_soggetto, id_destinatario: stop.id_destinatario,
  })));
}

/** Removes the rounds that the server no longer lists. */
const removeOthers = (db: Sql, company: number, rounds: readonly number[]): Promise<void> => db.transaction(async (db) => {
  const others = sql`id_giro_t IN (SELECT id_giro_t FROM giri_t WHERE id_ditta = ${company}) AND id_giro_t NOT IN ${oneOf(rounds)}`;
  for (const table of [sql`giri_r`, sql`giri_t`]) await db.run(sql`DELETE FROM ${table} WHERE ${others}`);
});
