/*
 * Lets the user fill in the head of a new activity and passes it on to att_actionSheetCauR, whose
 * id closes the form. All fields are drawn from one activity object, which is replaced at each
 * change and never altered in place, so that Lit notices it. Simple fields go through change,
 * while a new type, subject or event goes through fitted, withSubject or withEvent, because other
 * fields depend on them. Which fields appear, and which carry a star, follows from the
 * configuration inside the activity and from the rules in header.ts. The check for missing fields
 * comes last, in continue.
 */
import { signal } from '@preact/signals-core';
import { searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { dayOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { noFilter, subjectIds } from '#cases/filter/rules/filter.ts';
import { findCase } from '#cases/search/find-case.ts';
import { getIdDitta } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { att_actionSheetCauR } from '../activities.ts';
import type { Activity, ActivityEvent, Subtype } from '../records.ts';
import { fitted, isForJobs, isOnlyFromEvents, missingIn, needsOf, secondSubtypesOf, subtypesOf, withEvent, withSubject } from '../rules/header.ts';

declare global {
  interface Elements { attivitaInsT: ActivityForm }
}

/**
 * Turns subtypes into options with the id as value. A subtype without a description gets a blank
 * label.
 */
const named = (subtypes: readonly Subtype[]): Options => subtypes.map(({ id_cfg_tab, des_cfg = '' }) => [id_cfg_tab, des_cfg]);

/** A new activity. It is saved together with its first row, and then the form answers with its id. */
@screen('attivitaInsT')
export class ActivityForm extends FormScreen<Activity, number> {
  /**
   * The working copy. The parameters stay as they were given.
   */
  @state() private activity!: Activity;
  /** The event that the user has chosen. */
  private event: ActivityEvent | undefined;

  override initialize(): void {
    const { tp } = this.params;
    // The type is removed before fitted runs, so that fitted sees the activity without it. Other
    // types are kept.
    this.activity = fitted({ ...this.params, tp: isForJobs(tp) ? undefined : tp }); // job activities begin in the tree of jobs
  }

  /**
   * The configuration is blanked, so that it has no part in what counts as entered.
   */
  protected override entries(): unknown {
    return { ...this.activity, config: null };
  }

  /**
   * Merges plain fields without running fitted. Changes that make other fields invalid, such as a
   * new type, need their own path.
   */
  private change(next: Partial<Activity>): void {
    this.activity = { ...this.activity, ...next };
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.G_Attivita'))}
      <div class="scroll"><div class="panel-body"><div class="fields">${this.day()}${this.subject()}${this.type()}${this.links()}${this.more()}</div></div></div>
      <footer class="foot"><div class="panel-foot">
        <button type="button" class="btn main" @click=${this.continue}>${text('mob.Att_Continua')}</button>
      </div></footer>`;
  }

  /** The day can be changed only for an event of several days. */
  private day(): TemplateResult {
    // Equal limits lock the field. That includes the case where neither limit is given, since
    // undefined equals undefined.
    const { dt_ini, min_dt_ini: first, max_dt_ini: last } = this.activity;
    return html`
      <date-field class="long" label=${text('mob.Att_Data')} .value=${dayOf(dt_ini)} .min=${first} .max=${last} ?disabled=${first === last}
        @ionChange=${({ target }: Changed<DateField>) => this.change({ dt_ini: target.value! })}></date-field>`;
  }

  /** A field that is filled by a search. Without one it can't be changed. */
  private search(label: string, content: string | undefined, find: (() => Promise<unknown>) | false): TemplateResult {
    // The label and content look the same either way. With false for find the button is disabled
    // and has no search icon, and the check in the click handler also keeps act from being called.
    return html`
      <button type="button" class="field long" ?disabled=${!find} @click=${() => find && act(find)}>
        <span class="label">${label}</span><span class="chosen">${content}${find ? icon(searchOutline) : nothing}</span>
      </button>`;
  }

  private subject(): TemplateResult {
    const { cod_ele, rag_soc_1, rag_soc_2, bloccaEditSoggetto } = this.activity;
    const name = [rag_soc_1, rag_soc_2].filter(Boolean).join(' ');
    // A blocked subject turns the search into false, which locks the field. The events and cases
    // do the same with their own flags.
    return this.search(`${text('mob.Att_Soggetto')}*`, [cod_ele, name].filter(Boolean).join(' - '), !bloccaEditSoggetto && this.findSubject);
  }

  private readonly findSubject = async (): Promise<void> => {
    const found = await open('ricercaSoggettiProspect', {});
    // Without a result the activity stays as it was. Otherwise withSubject builds the new one,
    // because more than the name may depend on the subject.
    if (found) this.activity = withSubject(this.activity, found);
  };

  /** The type and its subtypes. Types that come from an event can't be chosen. */
  private type(): TemplateResult {
    const { activity } = this;
    const { config, tp, id_st_tp, id_st_tp_padre } = activity;
    // Types for jobs and types that come only from events are not offered. The current type is
    // kept even if it is one of these, as the field would otherwise hold a value that has no
    // option.
    const types = (config.tipo ?? []).filter(({ cod_tp: type }) => type === tp || !(isForJobs(type) || isOnlyFromEvents(type)))
      .map(({ cod_tp, des_tp = cod_tp }) => [cod_tp, des_tp] as const);
    // The second list depends on what was chosen in the first. Either field is left out when its
    // list is empty.
    const [first, second] = [subtypesOf(activity), secondSubtypesOf(activity)];
    // The configuration names one level, so at most one of the two labels gets the star. It is
    // only a mark: missingIn does the checking.
    const mark = (level: string): string => (config.obb?.ATSTP === level ? '*' : '');
    // Subtypes belong to a type, so both levels are cleared before fitted adapts the activity to
    // the new one.
    const chooseType = ({ target }: Changed<SelectField>): void => {
      this.activity = fitted({ ...this.activity, tp: String(target.value), id_st_tp: undefined, id_st_tp_padre: undefined });
    };
    const chooseFirst = ({ target }: Changed<SelectField>): void => {
      // The value must come from the list first, which also supplied the options. Otherwise find
      // gives undefined and the destructuring throws.
      const { id_cfg_tab: id, figli } = first.find(({ id_cfg_tab }) => id_cfg_tab === target.value)!;
      // The parent is set only if there is a second level to choose from. Picking 5, which has
      // children, stores 5 in both fields. Picking 8 below it then changes id_st_tp to 8 and
      // leaves 5 as the parent. Picking 6, which has no children, stores 6 with no parent. The
      // first field shows the parent if there is one, else the subtype, so it reads 5, 5 and 6.
      this.change({ id_st_tp: id, id_st_tp_padre: figli?.length ? id : undefined });
    };
    return html`
      <select-field label="${text('mob.Att_Tipo')}*" .value=${tp ?? ''} .options=${types} @ionChange=${chooseType}></select-field>
      ${first.length > 0 ? html`
        <select-field label=${text('mob.Att_Sottotipo') + mark('1')} .value=${id_st_tp_padre ?? id_st_tp ?? ''} .options=${named(first)}
          @ionChange=${chooseFirst}></select-field>` : nothing}
      ${second.length > 0 ? html`
        <select-field label=${text('mob.Att_Sottotipo2') + mark('2')} .value=${id_st_tp ?? ''} .options=${named(second)}
          @ionChange=${({ target }: Changed<SelectField>) => this.change({ id_st_tp: Number(target.value) })}></select-field>` : nothing}`;
  }

  /** The event, the case, and the delivery note that came with it. */
  private links(): TemplateResult {
    // A GEATT of 'N' removes the case field altogether, whereas a blocked case is still shown but
    // can't be changed. The delivery note needs both the setting DBPNO and a description.
    const { config: { GEATT, obb }, tito_eve, bloccaEditEvento, num_pra_t, tito_pra_t, bloccaEditPratica, des_bolla } = this.activity;
    return html`
      ${this.search(text('mob.Att_Evento'), tito_eve, !bloccaEditEvento && this.findEvent)}
      ${GEATT === 'N' ? nothing : this.search(text('mob.Att_Pratica'), [num_pra_t, tito_pra_t].filter(Boolean).join(' - '), !bloccaEditPratica && this.findCase)}
      ${obb?.DBPNO && des_bolla ? html`<div class="field long" readonly><span class="label">${text('mob.Att_Bolla')}</span>${des_bolla}</div>` : nothing}`;
  }

  /** Finds a case of the customer or prospect on the server. */
  private readonly findCase = async (): Promise<void> => {
    const { id_ele, tipo, rag_soc_1, rag_soc_2 } = this.activity;
    // The search is limited to one subject, so it can't begin before one is chosen. The failure is
    // thrown inside act, which the search button uses to run this method.
    if (!id_ele) throw new Failure(text('mob.Att_SelSogProsp'));
    // Starts from an empty filter and adds the ids for this kind of subject, together with the
    // name in one string.
    const filter = signal({ ...noFilter, ...subjectIds(tipo, id_ele), subject: [rag_soc_1, rag_soc_2].filter(Boolean).join(' ') });
    const found = await findCase(db, { company: getIdDitta(), filter, ofOne: true });
    if (found) this.change({ id_pra_t: found.idPraT, num_pra_t: found.num, tito_pra_t: found.titolo });
  };

  private readonly findEvent = async (): Promise<void> => {
    if (!this.activity.id_ele) throw new Failure(text('mob.Att_SelSogProsp'));
    // The whole activity is passed, not just the subject.
    const event = await open('attivitaEventiSearch', this.activity);
    if (!event) return;
    // withEvent also gets the event chosen before, so this line must run before the next one
    // replaces it. At the first choice that is undefined.
    this.activity = withEvent(this.activity, event, this.event);
    this.event = event;
  };

  /** The fields that only some types have. */
  private more(): TemplateResult {
    // Lists that the configuration lacks count as empty, so a field may appear without options.
    const { cau_t = [], inde = [], esiti = [] } = this.activity.config;
    // For each field the need is 'required', 'optional' or nothing, and it is worked out again at
    // each render from the current activity.
    const needs = needsOf(this.activity);
    // The first entry is a key of the needs and also the name of the activity's field, so one loop
    // can draw and store all of them.
    const fields: readonly (readonly [keyof typeof needs, TextKey, Options])[] = [
      ['id_cau', 'mob.Att_Causale', cau_t.map(({ id_tab, des_t = '' }) => [id_tab, des_t])],
      ['cod_inde', 'mob.Att_Indennita', inde.map(({ cod_inde, des_inde = cod_inde }) => [cod_inde, des_inde])],
      ['id_esito', 'mob.Att_Esito', named(esiti)],
      ['pagam', 'mob.Att_Pagamento', [['S', text('mob.G_Yes')], ['N', text('mob.G_No')]]],
    ];
    // Only optional fields can be cleared. A cleared field is stored as undefined rather than as
    // an empty string, and a value of 0 would become undefined too.
    return html`${fields.filter(([field]) => needs[field]).map(([field, label, options]) => html`
      <select-field label="${text(label)}${needs[field] === 'required' ? '*' : ''}" .value=${this.activity[field] ?? ''} .options=${options}
        .clearable=${needs[field] === 'optional'} @ionChange=${({ target }: Changed<SelectField>) => this.change({ [field]: target.value || undefined })}></select-field>`)}`;
  }

  private readonly continue = (): Promise<void> => act(async () => {
    // Gives the text key of a problem or nothing. It runs first, so nothing is passed on while a
    // needed field is missing.
    const missing = missingIn(this.activity);
    if (missing) throw new Failure(text(missing));
    const id = await att_actionSheetCauR(db, this.activity);
    // Without an id the form stays open with all its entries.
    if (id) this.close(id);
  });
}
