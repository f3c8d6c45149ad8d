import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';

/** A value of a classification that cases must have. */
export interface FilterCondition {
  readonly id_cls: number;
  /** Which of the two classifications it belongs to. */
  readonly num_cls: 1 | 2;
  readonly valore: string;
  /** The group and the value: "Guasto / Elettrico". */
  readonly descrizione: string;
}

/** The conditions for the cases of a list. */
export interface CaseFilter {
  /** The cases of which the user is in charge, or all that he may see. */
  readonly pratiche_mostrate: '' | 'INCARICO' | 'DICOMPETENZA';
  readonly numero: string;
  readonly soggetto: string;
  /** A text in the title or the description. */
  readonly tit_desc: string;
  /** A text in the title of the active step. */
  readonly tit_passo: string;
  readonly solo_nuove: boolean;
  readonly solo_notificate: boolean;
  readonly classes: readonly FilterCondition[];
  readonly data_scad_da: number | null;
  readonly data_scad_a: number | null;
  readonly data_schedula_da: number | null;
  readonly data_schedula_a: number | null;
  readonly id_soggetto: string | null;
  readonly id_prospect: number | null;
  /** The name of this customer or prospect. */
  readonly subject: string;
  /** The resource that the cases are about, for searches on the server. */
  readonly resource?: { readonly id: number; readonly name: string } | null;
  /** The saved filter that it was read from. */
  readonly id_filtri_t: number | null;
  readonly descrizione: string;
  /** "S" if the company's list begins with it. */
  readonly filtro_default: 'S' | 'N';
}

export const noFilter: CaseFilter = {
  pratiche_mostrate: '', numero: '', soggetto: '', tit_desc: '', tit_passo: '', solo_nuove: false, solo_notificate: false, classes: [],
  data_scad_da: null, data_scad_a: null, data_schedula_da: null, data_schedula_a: null, id_soggetto: null, id_prospect: null, subject: '',
  id_filtri_t: null, descrizione: '', filtro_default: 'N',
};

type SubjectIds = Pick<CaseFilter, 'id_soggetto' | 'id_prospect'>;

/** The two columns that say whose a case is. The id of a customer is a text, and that of a prospect (kind "P") a number. */
export const subjectIds = (kind: string | null | undefined, id: string | number): SubjectIds =>
  (kind === 'P' ? { id_soggetto: null, id_prospect: Number(id) } : { id_soggetto: String(id), id_prospect: null });

/** The values of one of the two classifications that a filter lets through. Without any it lets all through. */
export const valuesIn = ({ classes }: CaseFilter, number: 1 | 2): FilterCondition[] => classes.filter(({ num_cls }) => num_cls === number);

/** The same filter for the cases of one customer or prospect, or of all if there is none. */
export const ofSubject = (filter: CaseFilter, { id_soggetto, id_prospect }: SubjectIds): CaseFilter =>
  ({ ...filter, id_soggetto, id_prospect, ...((id_soggetto ?? id_prospect) !== null && { soggetto: '' }) });

/** The conditions in words, as the list shows them. Whose cases they are stands in the title of the list. */
export function idPra_checkJsonFiltro(filter: CaseFilter): string[] {
  const labels = {
    numero: 'mob.Pra_Numero', soggetto: 'mob.Pra_Soggetto', tit_desc: 'mob.Pra_TitoloDescrizione', tit_passo: 'mob.Pra_TitoloPasso',
    data_scad_da: 'mob.Pra_DataScadenzaDa', data_scad_a: 'mob.Pra_DataScadenzaA', data_schedula_da: 'mob.Pra_DataSchedulaDa', data_schedula_a: 'mob.Pra_DataSchedulaA',
  } as const;
  const conditions = [
    filter.solo_nuove && text('mob.Pra_NovitaFiltro'),
    filter.solo_notificate && text('mob.Pra_NotificaFiltro'),
    ...Object.entries(labels).map(([key, label]) => {
      const value = filter[key as keyof typeof labels];
      const words = typeof value === 'number' ? dateText(value) : value?.trim();
      return words && `${text(label)}: ${words}`;
    }),
    ...filter.classes.map(({ descrizione }) => descrizione),
  ].filter((condition) => typeof condition === 'string' && condition !== '') as string[];
  return conditions.length === 0 && filter.id_filtri_t !== null ? [filter.descrizione] : conditions;
}
