// What the demo user has recorded: activities, and rows with their times.
import { perDevice } from '../call.ts';

export interface Row {
  id_att_r: number; id_att_t: number; id_cau: number; dt_ini: number; dt_fi?: number; dt_stop?: number; tot_minuti: number; sn_lib: 'S' | 'N';
  km?: number | null; note?: string; [field: string]: unknown;
  /** Who has recorded it. What was there at first is of whoever asks. */
  id_ute?: number | undefined;
}
export interface Head { id_att_t: number; company: number; dt_ini: number; tp: string; id_sogg?: string; id_pros?: number; [field: string]: unknown }
interface Store { readonly heads: Head[]; readonly rows: Row[] }

/** A time of today or, with -1, of yesterday. */
function moment(day: number, hour: number): number {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + day, Math.floor(hour), (hour % 1) * 60).getTime();
}

const ended = (from: number, to: number) => ({ dt_ini: moment(0, from), dt_fi: moment(0, to), dt_stop: moment(0, to), tot_minuti: (to - from) * 60 });

/**
 * What was recorded on each device. Yesterday the user forgot to end a row, which still runs.
 * In the second company an activity is for nobody, and the type, the event, the case and the causes of another one are gone.
 */
export const recorded = perDevice((): Store => ({
  heads: [
    { id_att_t: 1, company: 1, dt_ini: moment(-1, 0), tp: 'E', id_st_tp: 1, id_sogg: '104' },
    { id_att_t: 2, company: 1, dt_ini: moment(0, 0), tp: 'E', id_st_tp: 21, id_st_tp_padre: 2, id_sogg: '105', cod_inde: 'TI' },
    { id_att_t: 3, company: 1, dt_ini: moment(0, 0), tp: 'S', id_st_tp: 3, id_sogg: '101' },
    { id_att_t: 4, company: 2, dt_ini: moment(0, 0), tp: 'T' },
    { id_att_t: 5, company: 2, dt_ini: moment(0, 0), tp: 'X', id_st_tp: 99, id_cau: 99, esito: 99, cod_inde: 'X', id_sogg: '580', id_eve: 1, id_pra_t: 1 },
  ],
  rows: [
    { id_att_r: 1, id_att_t: 1, id_cau: 1, dt_ini: moment(-1, 16.5), tot_minuti: 0, sn_lib: 'N', note: 'Funi 3 e 4 da sostituire, carrucola da controllare' },
    { id_att_r: 2, id_att_t: 2, id_cau: 2, ...ended(0.5, 0.75), sn_lib: 'N', km: 14 },
    { id_att_r: 3, id_att_t: 2, id_cau: 1, ...ended(0.75, 1.5), sn_lib: 'N' },
    { id_att_r: 4, id_att_t: 3, id_cau: 4, ...ended(0, 0.5), sn_lib: 'S', note: 'Funi 10 mm, 4 x 62 m' },
    { id_att_r: 5, id_att_t: 4, id_cau: 1, ...ended(0, 0.25), sn_lib: 'N', note: 'Il cliente richiama quando ha il numero di matricola. '.repeat(20) },
    { id_att_r: 6, id_att_t: 5, id_cau: 99, ...ended(0.25, 0.5), sn_lib: 'N', km: 12.5, id_tag_ris: 99 },
    { id_att_r: 7, id_att_t: 5, id_cau: 2, ...ended(0.5, 1), dt_fi: undefined, sn_lib: 'N', km: 0 },
  ],
}));
