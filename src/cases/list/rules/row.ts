import { dateText, momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { today } from '#base/today.ts';
import type { CaseListRow } from '../../case.ts';

/** The date of a case that the company's setting PRDTS asks for: the due date or the scheduled one, also with its time. */
export function caseDate({ dt_scadenza, dt_schedula }: Pick<CaseListRow, 'dt_scadenza' | 'dt_schedula'>, setting: string): string {
  const time = setting === 'N' ? dt_scadenza : dt_schedula;
  return time ? (setting === 'O' ? momentText : dateText)(time) : '';
}

/** Whether the date that is shown is the due date, and its day has passed. */
export const isLate = ({ dt_scadenza, stato }: Pick<CaseListRow, 'dt_scadenza' | 'stato'>, setting: string): boolean =>
  setting === 'N' && stato !== 'C' && Boolean(dt_scadenza) && dt_scadenza! < today.value;

type Place = Pick<CaseListRow, 'indirizzo' | 'cap' | 'localita' | 'sigla_prov'>;

/** The town of a case: "40121 Bologna (BO)". */
export const caseTown = ({ cap, localita, sigla_prov }: Place): string => [cap, localita, sigla_prov && `(${sigla_prov})`].filter(Boolean).join(' ');

/** The place of a case: "Via Roma 1, 40121 Bologna (BO)". */
export const casePlace = (place: Place): string => [place.indirizzo, caseTown(place)].filter(Boolean).join(', ');

type Charge = Pick<CaseListRow, 'id_gruppo_lavoro' | 'descr_gruppo_lavoro' | 'id_utente_incaricato' | 'descr_utente_incaricato'>;

/** Who does the active step: a group, the user or somebody else. */
export const inCharge = ({ id_gruppo_lavoro, descr_gruppo_lavoro, id_utente_incaricato, descr_utente_incaricato }: Charge, me: number): string =>
  (id_gruppo_lavoro ? descr_gruppo_lavoro : id_utente_incaricato === me ? text('mob.Pra_Me') : descr_utente_incaricato) ?? '';
