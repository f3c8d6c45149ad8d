// The entries for a new case, and what they depend on.
import { FieldFailure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { CaseDraft } from '../../case.ts';
import type { Chosen } from '../../workflow/rules/assignee.ts';

/** The labels of the types of cases, by their codes. */
const types: Readonly<Record<string, TextKey>> = {
  S: 'mob.Pra_Standard', P: 'mob.Pra_Presentazione', C: 'mob.Pra_Commessa', R: 'mob.Pra_Risorsa', M: 'mob.Pra_Manutenzione', I: 'mob.Pra_Istruttoria',
  H: 'mob.Pra_ConcessioneIdrica', K: 'mob.Pra_ConcessioneGestione', A: 'mob.Pra_StruttureCemeArmato', F: 'mob.Pra_Conferimenti',
};

export function idPra_getEtichettaPerTipoPra(type: string | null | undefined): string {
  const label = types[type ?? ''];
  return label ? text(label) : '';
}

/** Who gets the case, according to the draft: `in_carico` is 0 for the user himself, 1 for any user and 2 for a group. If it is missing, the ids tell. */
export function assigneeOf({ in_carico, id_utente_inc, id_gruppo_inc, rag_soc_ute_grp_inc }: CaseDraft): Chosen {
  if (in_carico === 0) return { kind: 'M' };
  const id = id_utente_inc || id_gruppo_inc;
  return { kind: !id_utente_inc && (id_gruppo_inc || in_carico === 2) ? 'G' : 'U', ...(id && { id, name: rag_soc_ute_grp_inc ?? '' }) };
}

/** Gives the case to somebody. The user needs no note for himself. */
export function withAssignee(draft: CaseDraft, { kind, id = null, name = '' }: Chosen, me: { readonly id: number; readonly name: string }): CaseDraft {
  if (kind === 'M') return { ...draft, in_carico: 0, id_utente_inc: me.id, id_gruppo_inc: null, rag_soc_ute_grp_inc: me.name, note_incaricato: null, pubblica_nota: null };
  return { ...draft, in_carico: kind === 'U' ? 1 : 2, id_utente_inc: kind === 'U' ? id : null, id_gruppo_inc: kind === 'G' ? id : null, rag_soc_ute_grp_inc: name };
}

type Subject = Required<Pick<CaseDraft, 'tipo_anag' | 'id_soggetto' | 'id_prospect' | 'rag_soc_sog_prosp'>>;

/** Gives the case another customer or prospect. What belongs to the one before is left out. */
export function withSubject(draft: CaseDraft, subject: Subject): CaseDraft {
  const next = { ...draft, ...subject };
  const isSame = (['tipo_anag', 'id_soggetto', 'id_prospect'] as const).every((column) => (draft[column] || null) === subject[column]);
  return isSame ? next : { ...next, id_impianto_t: null, des_impianto_t: null, contatti: null, des_contatti: null, id_destinatario: null, des_destinatario: null };
}

/** Begins the case with a template. With the first one, what the user has entered stays where the template says nothing. */
export function withTemplate(draft: CaseDraft, template: CaseDraft): CaseDraft {
  if (draft.tipo) return template;
  const { titolo = null, descrizione = null, tipo_anag = null, id_soggetto = null, id_prospect = null, rag_soc_sog_prosp = null } = draft;
  const hasSubject = template.id_soggetto || template.id_prospect;
  return {
    ...template, titolo: template.titolo || titolo, descrizione: template.descrizione || descrizione, ...!hasSubject && { tipo_anag, id_soggetto, id_prospect, rag_soc_sog_prosp },
  };
}

/** The label of a classification, which the company may have named. */
export const classLabel = (number: 1 | 2, settings: Settings): string => settings[`I18NPRCL${number}`] || `${text('mob.Pra_Classificazione')} ${number}`;

/** Refuses a draft that lacks something. Its type comes from a template. */
export function checkDraft(draft: CaseDraft, settings: Settings): void {
  const { tipo, titolo, id_soggetto, id_prospect, id_risorsa, is_wf, in_carico, id_utente_inc, id_gruppo_inc, id_workflow_t } = draft;
  const isWorkflow = is_wf === 'S';
  const faults: readonly (readonly [boolean, field: string, message: string])[] = [
    [!tipo, 'tipo', `${text('mob.Pra_Precompilata')} ${text('mob.Pra_Mancante')}`],
    [!titolo?.trim(), 'titolo', text('mob.Pra_TitoloMancante')],
    [!id_soggetto && !id_prospect, 'id_soggetto', text('mob.Pra_SoggProspMancante')],
    [tipo === 'R' && !id_risorsa, 'id_risorsa', text('mob.Pra_RisorsaMancante')],
    ...([1, 2] as const).map((number) => [settings[`ATCL${number}`] === 'S' && !draft[`cls${number}`], `cls${number}`, `${classLabel(number, settings)} ${text('mob.Pra_Mancante')}`] as const),
    [!isWorkflow && in_carico === 1 && !id_utente_inc, 'in_carico', text('mob.Pra_UteIncMancante')],
    [!isWorkflow && in_carico === 2 && !id_gruppo_inc, 'in_carico', text('mob.Pra_GruppoIncMancante')],
    [isWorkflow && !id_workflow_t, 'is_wf', text('mob.Pra_WorkflowMancante')],
  ];
  const fault = faults.find(([isMissing]) => isMissing);
  if (fault) throw new FieldFailure(fault[2], fault[1]);
}
