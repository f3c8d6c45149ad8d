// Events of the second company that have collected in its calendar for twenty years.
import type { DemoEvent } from './event.ts';

const long = 'Verificare lo stato delle funi, delle guide e del limitatore di velocità prima di rimettere in servizio l\'impianto. ';

type Odd = Partial<Omit<DemoEvent, 'id'>> & Pick<DemoEvent, 'dtIni' | 'titolo'>;

/** Today and tomorrow: without a title, an end, a customer or a cause that there still is, over midnight, with long texts, and of a customer that isn't on the device. */
export const oddEvents = (at: (day: number, hour: number) => number): readonly Odd[] => [
  { dtIni: at(0, 8), dtFin: at(0, 9), titolo: '', subject: ['S', '104'] },
  { dtIni: at(0, 9.5), titolo: 'Chiamare il fornitore', id_caus: 3, id_scaus: null },
  { dtIni: at(0, 10), dtFin: at(0, 11), titolo: '', id_caus: 99, id_scaus: 98, cod_tipo: 'X', utenti: ['7', '88'], risorse: ['699'], contatti: ['1'] },
  { dtIni: at(0, 11), dtFin: at(0, 13), titolo: long.repeat(2), descr: long.repeat(20), subject: ['S', '105'] },
  { dtIni: at(0, 16), dtFin: at(0, 16), titolo: 'Consegna chiavi', subject: ['S', '580'] },
  { dtIni: at(0, 23), dtFin: at(1, 1), titolo: 'Prova notturna', subject: ['S', '103'] },
  { dtIni: at(1, 0), titolo: 'Inventario', orario: 'I', id_caus: 3, id_scaus: null },
  { dtIni: at(-400, 9), dtFin: at(400, 18), titolo: 'Contratto di assistenza', subject: ['S', '106'] },
];
