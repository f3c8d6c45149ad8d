// The events of the calendars. They lie around the day on which the server was started.
import { perDevice, type Who } from '../call.ts';
import { Random } from '../random.ts';
import { calendarsOf, ME } from './calendars.ts';
import type { DemoEvent } from './event.ts';
import { oddEvents } from './odd.ts';

/** An event without an end lasts no time. */
export const endOf = ({ dtIni, dtFin = dtIni }: DemoEvent): number => dtFin;

const today = new Date().setHours(0, 0, 0, 0);

/** A moment, by its distance from today and the time of day: `at(1, 9.5)` is tomorrow at 9:30. */
function at(day: number, hour: number): number {
  const date = new Date(today);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + day, Math.floor(hour), (hour % 1) * 60).getTime();
}

const work = { orario: 'D', cod_tipo: 'L', id_caus: 1, id_scaus: 12, cod_pianif: 'C', utenti: [ME], gruppi: [], risorse: [], contatti: [], visual: 2 } as const;

/** The demo user's events that show what is special: before and after the working hours, at the same time, over several days, with fewer rights. */
const special: readonly Omit<DemoEvent, 'id'>[] = [
  { ...work, dtIni: at(0, 7), dtFin: at(0, 7.5), titolo: 'Ritiro chiavi in portineria', subject: ['S', '104'] },
  { ...work, dtIni: at(0, 8), dtFin: at(0, 9.5), titolo: 'Manutenzione semestrale, impianto 4471/B, scala A', subject: ['S', '105'] },
  { ...work, dtIni: at(0, 9), dtFin: at(0, 10), id_caus: 2, id_scaus: null, titolo: 'Sopralluogo preventivo', subject: ['P', '72'] },
  {
    ...work, dtIni: at(0, 9.25), dtFin: at(0, 11.5), id_scaus: 11, titolo: 'Sostituzione funi di trazione montalettighe 4', subject: ['S', '101'],
    descr: 'Fermo dalle 6:40. Chiedere le chiavi in portineria, accesso dal cortile.', utenti: [ME, '3'], risorse: ['601', '621'], contatti: ['100002'],
  },
  { ...work, dtIni: at(0, 11.5), dtFin: at(0, 12.5), cod_tipo: 'I', id_caus: 9, id_scaus: null, titolo: 'Permesso', visual: 0, ecc: 'S' },
  { ...work, dtIni: at(0, 18), dtFin: at(0, 19), titolo: 'Consegna ricambi', subject: ['S', '106'], visual: 1 },
  { ...work, dtIni: at(0, 22), dtFin: at(1, 5), titolo: 'Ammodernamento quadro di manovra', subject: ['S', '107'] },
  {
    ...work, dtIni: at(0, 0), dtFin: at(0, 23.75), orario: 'N', id_caus: 3, id_scaus: null, cod_pianif: 'D',
    titolo: 'Ritirare le schede elettroniche in magazzino',
  },
  { ...work, dtIni: at(-1, 8), dtFin: at(1, 17), titolo: 'Cantiere stazione, binario 3', subject: ['S', '103'] },
  { ...work, dtIni: at(2, 15), dtFin: at(4, 11), titolo: 'Cantiere ospedale, padiglione D', subject: ['S', '101'] },
  { ...work, dtIni: at(-4, 0), dtFin: at(9, 23.75), orario: 'I', id_caus: 3, id_scaus: null, titolo: 'Reperibilità zona Est' },
];

/** Its first event has the same id as one of the first company. */
const ofSecondCompany: readonly (Omit<DemoEvent, 'id'> & { readonly id?: number })[] = [
  { ...work, id: 1_000_008, dtIni: at(0, 14), dtFin: at(0, 15), titolo: 'Collaudo piattaforma elevatrice', subject: ['S', '103'], visual: 1, everywhere: true },
  ...oddEvents(at).map((event) => ({ ...work, ...event })),
];

const titles = ['Manutenzione semestrale', 'Sostituzione quadro', 'Controllo funi', 'Persona bloccata in cabina', 'Lubrificazione guide', 'Prova paracadute'];

/** Three to five events for each user and working day of two months before and after today. */
function* ordinary(who: Who): Generator<Omit<DemoEvent, 'id'>> {
  for (const { idrecord: user } of calendarsOf(who, 'ute')) {
    for (let day = -62; day <= 62; day++) {
      if ([0, 6].includes(new Date(at(day, 0)).getDay()) || (user === ME && Math.abs(day) < 2)) continue;
      const random = new Random('event', user, day);
      const count = random.below(3) + 3;
      for (let i = 0; i < count; i++) {
        const begin = 8 + i * (9 / count);
        yield {
          ...work, utenti: [user], dtIni: at(day, Math.floor(begin * 2) / 2), dtFin: at(day, Math.floor(begin * 2) / 2 + random.of([1, 1.5, 2])),
          id_caus: 1 + random.below(2), id_scaus: null, titolo: random.of(titles), subject: ['S', String(101 + random.below(500))],
        };
      }
    }
  }
}

const stores = perDevice(() => new Map<string, Map<number, DemoEvent>>());

/** All events of a company by their ids. Changes stay with the device. */
export function eventsOf(who: Who): Map<number, DemoEvent> {
  const companies = stores(who.uuid);
  const key = `${who.company}/${who.size}`;
  const known = companies.get(key);
  if (known) return known;
  const all = [...who.company === 1 ? special : ofSecondCompany, ...ordinary(who)];
  const store = new Map(all.map((event, i) => ({ id: who.company * 1_000_000 + i, ...event })).map((event) => [event.id, event]));
  companies.set(key, store);
  return store;
}
