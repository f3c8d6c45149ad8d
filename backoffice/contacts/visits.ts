// The visit rounds of the agents. Every weekday has some customers, and a few of them are visited at a consignee's address.
import { perDevice, type Caller, type Calls, type Who } from '../call.ts';
import { customers, person } from './people.ts';
import { agents, termsOf } from './terms.ts';

interface Stop {
  id_giro_r_sog: number; id_giro_r: number; ricorrenza: number; ordinamento: number; id_soggetto: string; id_destinatario: string; tp_log: 'I' | 'M' | 'C';
}

const changes = perDevice(() => new Map<number, { readonly fields: Partial<Stop>; readonly time: number }>());

/** Changes a stop. `{ tp_log: 'C' }` removes it. */
export const changeStop = (uuid: string, id: number, fields: Partial<Stop>): unknown =>
  changes(uuid).set(id, { fields: { tp_log: 'M', ...fields }, time: Date.now() });

const rounds = (company: number): number[] => agents.slice(0, 3).map((_, i) => company * 10 + i);

const STOPS = 8;

/** The first customer from this number on that is not a supplier. */
function customerFrom(who: Who, number: number): string {
  const id = String(101 + number % customers[who.size]);
  return person(who, 'S', id)?.tps === 'F' ? customerFrom(who, number + 1) : id;
}

/** The stops of a round that have changed, or all of them. */
function stopsOf(who: Caller, round: number): Stop[] {
  const stops = Array.from({ length: 7 * STOPS }, (_, i): Stop => {
    const id = round * 100 + i;
    const customer = customerFrom(who, round * 131 + i * 17);
    const [consignee] = (termsOf(who, 'S', customer).iddest?.iddest ?? []) as { idd: number }[];
    return {
      id_giro_r_sog: id, id_giro_r: round * 10 + (i % 7), ricorrenza: (i % 7) + 1, ordinamento: Math.floor(i / 7) + 1,
      id_soggetto: customer, id_destinatario: consignee ? String(consignee.idd) : '', tp_log: 'I', ...changes(who.uuid).get(id)?.fields,
    };
  });
  return stops.filter(({ id_giro_r_sog, tp_log }) => (who.since ? (changes(who.uuid).get(id_giro_r_sog)?.time ?? 0) > who.since : tp_log !== 'C'));
}

function getGirovisiteSync({ prope, id_giro_t }: { prope: 'S' | 'N'; id_giro_t: number }, who: Caller): object {
  if (prope === 'S') return { risultato: rounds(who.company).filter((round) => stopsOf(who, round).length > 0) };
  const { cod, rs1 } = agents[id_giro_t % 10]!;
  return { testa: { cod_agente: cod, desc: `Giro di ${rs1}` }, risultato: stopsOf(who, id_giro_t) };
}

export const visits: Calls = {
  'res/mobile/Girovisite/getGirovisiteSync': { root: 'giro_vis', post: getGirovisiteSync },
};
