// What an event can be: its types, causes, places and reminders.
import type { Who } from '../call.ts';
import { calendarsOf, ME, subjectOf } from './calendars.ts';
import { eventsOf } from './events.ts';

export const types = [{ cod: 'L', val: 'Lavoro' }, { cod: 'I', val: 'Assenza' }, { cod: 'P', val: 'Promemoria' }];
export const states = [{ cod: 'C', val: 'Confermato' }, { cod: 'D', val: 'Da confermare' }];
const timeKinds = [{ cod: 'D', val: 'Da ora a ora' }, { cod: 'I', val: 'Tutto il giorno' }, { cod: 'N', val: 'Senza orario' }];
const reminders = [{ cod: '15', val: '15 minuti prima' }, { cod: '60', val: "Un'ora prima" }, { cod: '1440', val: 'Un giorno prima' }];
export const outcomes = ['Eseguito', 'Da completare', 'Cliente assente'].map((descrizione, i) => ({ id_cfg_tab: 41 + i, codice: `E${i + 1}`, descrizione }));

export const causes = [
  { id_eve_cau: 1, eve_des_cau: 'Intervento', sn_assenza: 'N', tp_pian_def: 'C', dur_med_eve: 90, sog_vuoto: 'N', tp_luogo: 'SS' },
  { id_eve_cau: 2, eve_des_cau: 'Sopralluogo', sn_assenza: 'N', tp_pian_def: 'D', dur_med_eve: 60, sog_vuoto: 'N', tp_luogo: 'SS' },
  { id_eve_cau: 3, eve_des_cau: 'Riunione', sn_assenza: 'N', tp_pian_def: 'C', dur_med_eve: 60, sog_vuoto: 'S', tp_luogo: '00', luogo: 'Sala riunioni' },
  { id_eve_cau: 8, eve_des_cau: 'Ferie', sn_assenza: 'S', tp_pian_def: 'C', dur_med_eve: 480, sog_vuoto: 'S' },
  { id_eve_cau: 9, eve_des_cau: 'Permesso', sn_assenza: 'S', tp_pian_def: 'C', dur_med_eve: 60, sog_vuoto: 'S' },
];
export const subcauses: Readonly<Record<string, readonly { id_eve_sottocau: number; eve_des_sottocau: string }[]>> = {
  1: [{ id_eve_sottocau: 11, eve_des_sottocau: 'Guasto' }, { id_eve_sottocau: 12, eve_des_sottocau: 'Manutenzione semestrale' }],
};

interface Asked { idEvento?: number | null; id_sogg?: string | number; id_prosp?: string | number }

/** The configuration for an event. The places are those of its customer or prospect. */
export function getCfgPlanning({ idEvento, id_sogg, id_prosp }: Asked, who: Who): object {
  const asked = id_prosp ? ['P', String(id_prosp)] as const : ['S', String(id_sogg)] as const;
  const [kind, id] = eventsOf(who).get(Number(idEvento))?.subject ?? asked;
  const { fn, ind, cap, ci, pr } = subjectOf(who, [kind, id]) ?? {};
  const own = fn ? [{ luogoTipoEvento: `S${kind}-${id}`, ragsoc: fn, indirizzo: ind, cap_zipcode: cap, localita: ci, prov: String(pr).slice(-2) }] : []; // that of a prospect begins with its country
  const me = calendarsOf(who, 'ute').find(({ idrecord }) => idrecord === ME)!;
  return {
    risultato: {
      tipologia: types, eve_causali: causes, eve_sottocausali: subcauses, orari: timeKinds, pianifica: states, promemoria: reminders, esiti: outcomes,
      luoghi: [...own, { luogoTipoEvento: 'AZ-1', ragsoc: 'Demo Srl', indirizzo: 'Via dei Mestieri 12', cap_zipcode: '20121', localita: 'Milano', prov: 'MI' },
        { luogoTipoEvento: '00', ragsoc: 'Altro luogo' }],
      TMPPM: 0, prome_cont: 'S', EVCOB: 'T', utente: { id_ute_eve: ME, tp: 'U', des: me.descrizione, what_can_see: 2 },
    },
  };
}
