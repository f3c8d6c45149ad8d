// Takes new and changed events.
import { nextId, type Who } from '../call.ts';
import { causeOf, known, nameOf } from './detail.ts';
import type { DemoEvent } from './event.ts';
import { endOf, eventsOf } from './events.ts';

export interface Saved {
  forza_ins: 'N' | 'S'; id_eve?: number; titolo: string | null; descr?: string; cod_pianif: string; cod_tipo: string; id_caus: number; id_scaus?: number;
  orario: DemoEvent['orario']; dtIni: number; dtFin: number; id_sogg?: string; id_prosp?: string; luogo?: string;
  risorse?: string; utenti: string; gruppi: string; contatti: string; [field: string]: unknown;
}

const ids = (text = ''): string[] => text.split(';').filter(Boolean);

/** Events are stored without milliseconds. */
const inSeconds = (time: number): number => Math.floor(time / 1000) * 1000;

function eventOf(sent: Saved, id: number, before?: DemoEvent): DemoEvent {
  const { titolo, descr, cod_pianif, cod_tipo, id_caus, id_scaus = null, orario, dtIni, dtFin, id_sogg, id_prosp, luogo } = sent;
  const { esito, tp_prome, sn_remind_cont, riservato } = sent;
  return {
    ...before, id, titolo: titolo ?? '', ...(descr && { descr }), cod_pianif, cod_tipo, id_caus, id_scaus, orario, dtIni: inSeconds(dtIni), dtFin: inSeconds(dtFin), visual: 2,
    utenti: ids(sent.utenti), gruppi: ids(sent.gruppi), risorse: ids(sent.risorse), contatti: ids(sent.contatti),
    ...(id_prosp ? { subject: ['P', String(id_prosp)] } : id_sogg ? { subject: ['S', String(id_sogg)] } : {}),
    more: { esito, tp_prome, sn_remind_cont, riservato, ...(luogo && { luogo, tp_luogo: '00' }) },
  };
}

/** The events at the same time that have somebody in common with this one. */
const overlapping = (all: Iterable<DemoEvent>, event: DemoEvent): DemoEvent[] => (event.orario === 'D'
  ? [...all].filter((other) => other.id !== event.id && other.orario === 'D' && other.dtIni < endOf(event) && endOf(other) > event.dtIni
    && (other.utenti.some((user) => event.utenti.includes(user)) || other.risorse.some((resource) => event.risorse.includes(resource))))
  : []);

/** Stores an event. If somebody who takes part is busy at that time, the app must ask first. */
export function setEvento(sent: Saved, who: Who): object {
  const all = eventsOf(who);
  const before = sent.id_eve ? known(who, sent.id_eve) : undefined;
  const event = eventOf(sent, before?.id ?? nextId(who, `events of ${who.company}`, who.company * 1_000_000 + 500_000), before);
  const others = overlapping(all.values(), event);
  if (sent.forza_ins === 'S' || others.length === 0) {
    all.set(event.id, event);
    return { risultato: { status: 'OK', msg: '' } };
  }
  const time = new Intl.DateTimeFormat('it', { dateStyle: 'short', timeStyle: 'short' });
  const sovr = others.map((other) => ({
    titSov: other.titolo, sogSov: nameOf(who, other), datiSov: causeOf(other), dataSov: time.formatRange(other.dtIni, endOf(other)), oraLav: '08:00 - 17:00',
  }));
  return { risultato: { status: 'KO', msg: '', cod: 'sovrapposti', sovr } };
}
