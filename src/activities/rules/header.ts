// What an activity can and must have. This depends on its type.
import { dayOf, lastDayOf } from '#base/dates.ts';
import type { TextKey } from '#base/texts.ts';
import type { SubjectMatch } from '#contacts/picker/search.ts';
import type { Activity, ActivityConfig, ActivityEvent, JobItem, Subtype } from '../records.ts';

/** Whether a field is required. Without this the activity doesn't have the field. */
export type Need = 'required' | 'optional' | undefined;

const needBy = (rule: string | undefined, ...offered: readonly string[]): Need =>
  (rule === 'S' ? 'required' : offered.includes(rule ?? '') ? 'optional' : undefined);

/** Whether activities of this type are for jobs. */
export const isForJobs = (type?: string): boolean => type === 'C';
/** Whether activities of this type come only from events. */
export const isOnlyFromEvents = (type?: string): boolean => type === 'D' || type === 'I';

/** What an activity can have depends on its type. */
type Typed = Pick<Activity, 'tp' | 'config'>;

/** The fields that depend on the type of an activity. */
export function needsOf({ tp: type, config: { obb = {}, attributi = {} } }: Typed) {
  const attribute = (code: string): Need => {
    const given = type ? attributi[type]?.[code] : undefined;
    return given && (given.sn_obb === 'S' ? 'required' : 'optional');
  };
  return {
    id_cau: type ? needBy(obb[`ATCA${type}`], 'N') : undefined,
    id_esito: type && !isOnlyFromEvents(type) ? needBy(obb.ATESI, 'N', '1', '2') : undefined,
    cod_inde: type === 'S' || type === 'I' ? undefined : attribute('ATIDN'),
    pagam: attribute('ATPAG'),
  };
}

export const subtypesOf = ({ tp, config }: Typed): readonly Subtype[] => (tp && config[`ATCL${tp}`]) || [];

/** The subtypes below the chosen one. */
export const secondSubtypesOf = (activity: Activity): readonly Subtype[] =>
  subtypesOf(activity).find(({ id_cfg_tab }) => id_cfg_tab === activity.id_st_tp_padre)?.figli ?? [];

/** Takes the values away that an activity of this type doesn't have. An event gives only one subtype, which may be of the second level: the one of the first level is added. */
export function fitted(activity: Activity): Activity {
  const missing = Object.entries(needsOf(activity)).filter(([, need]) => !need).map(([field]) => [field, undefined]);
  const first = subtypesOf(activity).find((one) => one.figli?.length && [one, ...one.figli].some(({ id_cfg_tab }) => id_cfg_tab === activity.id_st_tp));
  return { ...activity, ...(first && { id_st_tp_padre: first.id_cfg_tab }), ...Object.fromEntries(missing) };
}

/** Sets the customer or prospect. Another one has other events and cases, but those that can't be chosen stay. */
export function withSubject(activity: Activity, { id_ele, cod_ele, rag_soc_1, rag_soc_2, tp_ele }: SubjectMatch): Activity {
  const tipo = tp_ele === 'P' ? 'P' : 'S';
  if (id_ele === activity.id_ele && tipo === activity.tipo) return activity;
  return {
    ...activity, id_ele, cod_ele, rag_soc_1, rag_soc_2, tipo, id_bolla: undefined, des_bolla: undefined,
    ...(!activity.bloccaEditEvento && { id_eve: undefined, tito_eve: undefined, arr_tag: undefined }),
    ...(!activity.bloccaEditPratica && { id_pra_t: undefined, num_pra_t: undefined, tito_pra_t: undefined, id_pra_r: undefined }),
  };
}

/** Links an activity to an event and its case. The case of the event that was chosen before goes with it, but one that the user has chosen stays. */
export function withEvent(activity: Activity, { id_eve, titolo, arr_tag, idpra, num_pra, tito_pra }: ActivityEvent, before?: ActivityEvent): Activity {
  const hasOtherCase = idpra || activity.id_pra_t === before?.idpra;
  return { ...activity, id_eve, tito_eve: titolo, arr_tag, ...(hasOtherCase && { id_pra_t: idpra, num_pra_t: num_pra, tito_pra_t: tito_pra }) };
}

/** Whether the cause of an activity requires a case or a delivery note. */
const needsCase = ({ id_cau, config: { cau_t = [] } }: Activity): boolean =>
  cau_t.some(({ id_tab, sn_pra_bol }) => id_tab === id_cau && sn_pra_bol === 'S');

/** The first thing that is missing in a new activity. */
export function missingIn(activity: Activity): TextKey | undefined {
  const { tp, dt_ini, id_comm, id_comm_lav, id_st_tp, id_st_tp_padre, id_ele, id_esito, id_cau, cod_inde, pagam, bolla, id_bolla, id_pra_t } = activity;
  if (isForJobs(tp)) return !id_comm ? 'mob.Att_CommNonRil' : !id_comm_lav ? 'mob.Att_LavNonRil' : !dt_ini ? 'mob.Att_SelDataIni' : undefined;
  const needs = needsOf(activity);
  const subtypes = subtypesOf(activity);
  const levels = subtypes.length > 0 ? Number(activity.config.obb?.ATSTP) : 0;
  const hasSecond = subtypes.some(({ figli }) => figli?.length); // not all types have a second level
  const checks: readonly (readonly [isMissing: boolean, TextKey])[] = [
    [!dt_ini, 'mob.Att_SelDataIni'],
    [!tp, 'mob.Att_SelTipo'],
    [(levels > 0 && !id_st_tp) || (levels === 2 && hasSecond && !id_st_tp_padre), 'mob.Att_SelSottotipo'],
    [!id_ele, 'mob.Att_SelSogProsp'],
    [needs.id_esito === 'required' && !id_esito, 'mob.Att_SelEsito'],
    [needs.id_cau === 'required' && !id_cau, 'mob.Att_SelCausale'],
    [needs.cod_inde === 'required' && !cod_inde, 'mob.Att_SelIndennita'],
    [needs.pagam === 'required' && !pagam, 'mob.Att_SelPagam'],
    [needsCase(activity) && (bolla ?? id_bolla ?? id_pra_t) === undefined, 'mob.Att_PraBolObbl'],
  ];
  return checks.find(([isMissing]) => isMissing)?.[1];
}

/** A new activity. The company may decide that it is for the company itself. */
export function newActivity(config: ActivityConfig, now: number): Activity {
  const { COSOI, sog_int } = config;
  const activity: Activity = { dt_ini: now, config, attempts: {} };
  if (COSOI !== 'S' || !sog_int?.id_sogg) return activity; // without its own customer the user has to choose one
  const { tipo, id_sogg: id_ele, cod_sogg: cod_ele, rag_soc_1, rag_soc_2 } = sog_int;
  return { ...activity, tipo, id_ele, cod_ele, rag_soc_1, rag_soc_2, bloccaEditSoggetto: true };
}

/** Fills a new activity from an event. A job activity is for one of its work items. */
export function forEvent(activity: Activity, event: ActivityEvent, job?: JobItem): Activity {
  const { id_eve, titolo, dtIni, dtFin, arr_tag, tp_att_def, sot_att_def, idpra, num_pra, tito_pra, id_anag, tp_anag, cod_anag, rag_soc_1_anag, rag_soc_2_anag } = event;
  const first = dayOf(dtIni);
  return {
    ...activity,
    ...job,
    ...(job?.id_comm ? { tp: 'C' } : { tp: tp_att_def, id_st_tp: sot_att_def }),
    dt_ini: first, min_dt_ini: first, max_dt_ini: lastDayOf(dtIni, dtFin), arr_tag,
    ...(idpra && { id_pra_t: idpra, num_pra_t: num_pra, tito_pra_t: tito_pra, bloccaEditPratica: true }),
    ...(id_eve && { id_eve, tito_eve: titolo, bloccaEditEvento: true }),
    ...(id_anag && {
      tipo: tp_anag === 'P' ? 'P' : 'S', id_ele: id_anag, cod_ele: cod_anag, rag_soc_1: rag_soc_1_anag, rag_soc_2: rag_soc_2_anag, bloccaEditSoggetto: true,
    }),
  };
}

/** Moves the activity of an event to today. The result is undefined if the event is on other days. */
export function onToday(activity: Activity, now: number): Activity | undefined {
  const today = dayOf(now);
  const { min_dt_ini = today, max_dt_ini = today } = activity;
  return min_dt_ini <= today && today <= max_dt_ini ? { ...activity, dt_ini: today } : undefined;
}
