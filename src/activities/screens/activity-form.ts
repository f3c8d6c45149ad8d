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
import type { ActivityHeader, Subtype } from '../records.ts';
import { fitted, missingIn, needsOf, secondSubtypesOf, subtypesOf, type Need } from '../rules/header.ts';
import { att_cfgAttivita } from '../server.ts';

declare global {
  interface Elements { attivitaInsT: ActivityForm }
}

const named = (subtypes: readonly Subtype[]): Options => subtypes.map(({ id_cfg_tab, des_cfg }) => [id_cfg_tab, des_cfg]);

/** A new activity. It is saved together with its first row, and then the form answers with its id. */
@screen('attivitaInsT')
export class ActivityForm extends FormScreen<ActivityHeader, number> {
  @state() private header!: ActivityHeader;

  override initialize(): void {
    const { tp } = this.params;
    this.header = fitted({ ...this.params, tp: tp === 'C' ? null : tp }, att_cfgAttivita.value); // job activities begin in the tree of jobs
  }

  protected override entries(): unknown {
    return this.header;
  }

  private change(next: Partial<ActivityHeader>): void {
    this.header = { ...this.header, ...next };
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.G_Attivita'))}
      <ion-content><div class="panel-body"><div class="fields">${this.day()}${this.subject()}${this.type()}${this.links()}${this.more()}</div></div></ion-content>
      <ion-footer><div class="panel-foot">
        <button type="button" class="btn main" @click=${this.continue}>${text('mob.Att_Continua')}</button>
      </div></ion-footer>`;
  }

  /** The day can be changed only for an event of several days. */
  private day(): TemplateResult {
    const { dt_ini, min_dt_ini: first, max_dt_ini: last } = this.header;
    return html`
      <date-field class="long" label=${text('mob.Att_Data')} .value=${dayOf(dt_ini)} .min=${first} .max=${last} ?disabled=${first === last}
        @ionChange=${({ target }: Changed<DateField>) => this.change({ dt_ini: target.value! })}></date-field>`;
  }

  private search(label: string, content: string | null | undefined, isFixed: boolean | undefined, find: () => Promise<unknown>): TemplateResult {
    return html`
      <button type="button" class="field long" ?disabled=${isFixed} @click=${() => act(find)}>
        <span class="label">${label}</span><span class="chosen">${content}${isFixed ? nothing : icon(searchOutline)}</span>
      </button>`;
  }

  private subject(): TemplateResult {
    const { cod_ele, rag_soc_1, rag_soc_2, bloccaEditSoggetto } = this.header;
    const name = [rag_soc_1, rag_soc_2].filter(Boolean).join(' ');
    return this.search(`${text('mob.Att_Soggetto')}*`, [cod_ele, name].filter(Boolean).join(' - '), bloccaEditSoggetto, this.findSubject);
  }

  /** Another customer or prospect has other events and cases. */
  private readonly findSubject = async (): Promise<void> => {
    const found = await open('ricercaSoggettiProspect', {});
    if (!found || String(found.id_ele) === String(this.header.id_ele)) return;
    const { id_ele, cod_ele = null, rag_soc_1 = null, rag_soc_2 = null, tp_ele } = found;
    this.change({
      id_ele, cod_ele, rag_soc_1, rag_soc_2, tipo: tp_ele === 'P' ? 'P' : 'S', id_eve: null, tito_eve: null,
      id_pra_t: null, num_pra_t: null, tito_pra_t: null, id_pra_r: null, id_bolla: null, des_bolla: null,
    });
  };

  private select<V extends string | number>(
    label: string, value: V | null | undefined, options: Options, choose: (value: V, name: string) => void, clearable = false,
  ): TemplateResult {
    const chosen = ({ target }: Changed<SelectField>): void =>
      choose(target.value as V, options.find(([option]) => option === target.value)?.[1] ?? '');
    return html`<select-field label=${label} .value=${value ?? ''} .options=${options} .clearable=${clearable} @ionChange=${chosen}></select-field>`;
  }

  /** The type and its subtypes. Types that come from an event can't be chosen. */
  private type(): TemplateResult {
    const [config, { tp, id_st_tp, id_st_tp_padre }] = [att_cfgAttivita.value, this.header];
    const types = (config.tipo ?? []).map(({ cod_tp, des_tp }) => [cod_tp, des_tp] as const).filter(([type]) => type === tp || !['C', 'D', 'I'].includes(type));
    const [first, second] = [subtypesOf(config, tp), secondSubtypesOf(config, this.header)];
    const mark = (level: string): string => (config.obb?.ATSTP === level ? '*' : '');
    const chooseType = (tp: string, des_tp: string): void => {
      this.header = fitted({ ...this.header, tp, des_tp, id_st_tp: null, st_tp: null, id_st_tp_padre: null }, config);
    };
    const chooseFirst = (id: number, st_tp: string): void => {
      const hasChildren = first.find(({ id_cfg_tab }) => id_cfg_tab === id)?.figli?.length;
      this.change({ id_st_tp: id, st_tp, id_st_tp_padre: hasChildren ? id : null });
    };
    return html`
      ${this.select(`${text('mob.Att_Tipo')}*`, tp, types, chooseType)}
      ${first.length > 0 ? this.select(text('mob.Att_Sottotipo') + mark('1'), id_st_tp_padre ?? id_st_tp, named(first), chooseFirst) : nothing}
      ${second.length > 0
        ? this.select(text('mob.Att_Sottotipo2') + mark('2'), id_st_tp, named(second), (id, st_tp) => this.change({ id_st_tp: id, st_tp }))
        : nothing}`;
  }

  /** The event, the case, and the delivery note that came with it. */
  private links(): TemplateResult {
    const [{ GEATT, obb }, { tito_eve, bloccaEditEvento, num_pra_t, tito_pra_t, bloccaEditPratica, des_bolla }] = [att_cfgAttivita.value, this.header];
    return html`
      ${this.search(text('mob.Att_Evento'), tito_eve, bloccaEditEvento, this.findEvent)}
      ${GEATT === 'N' ? nothing : this.search(text('mob.Att_Pratica'), [num_pra_t, tito_pra_t].filter(Boolean).join(' - '), bloccaEditPratica, this.findCase)}
      ${obb?.DBPNO && des_bolla ? html`<div class="field long" readonly><span class="label">${text('mob.Att_Bolla')}</span>${des_bolla}</div>` : nothing}`;
  }

  /** Finds a case of the customer or prospect on the server. */
  private readonly findCase = async (): Promise<void> => {
    const { id_ele, tipo, rag_soc_1, rag_soc_2 } = this.header;
    if (!id_ele) throw new Failure(text('mob.Att_SelSogProsp'));
    const filter = signal({ ...noFilter, ...subjectIds(tipo, id_ele), subject: [rag_soc_1, rag_soc_2].filter(Boolean).join(' ') });
    const found = await findCase(db, { company: getIdDitta(), filter, ofOne: true });
    if (found) this.change({ id_pra_t: found.idPraT, num_pra_t: found.num, tito_pra_t: found.titolo });
  };

  private readonly findEvent = async (): Promise<void> => {
    if (!this.header.id_ele) throw new Failure(text('mob.Att_SelSogProsp'));
    const event = await open('attivitaEventiSearch', this.header);
    if (!event) return;
    const { id_eve, titolo, arr_tag = null, idpra, num_pra, tito_pra } = event;
    this.change({ id_eve: id_eve ?? null, tito_eve: titolo ?? null, arr_tag, ...(idpra && { id_pra_t: idpra, num_pra_t: num_pra ?? null, tito_pra_t: tito_pra ?? null }) });
  };

  /** The fields that only some types have. */
  private more(): TemplateResult {
    const [config, { tp, id_cau, cod_inde, id_esito, pagam }] = [att_cfgAttivita.value, this.header];
    const needs = needsOf(config, tp);
    const field = (need: Need, label: TextKey, draw: (label: string, clearable: boolean) => TemplateResult): TemplateResult | typeof nothing =>
      (need ? draw(`${text(label)}${need === 'required' ? '*' : ''}`, need === 'optional') : nothing);
    const causes = (config.cau_t ?? []).map(({ id_tab, des_t }) => [id_tab, des_t] as const);
    const allowances = (config.inde ?? []).map((allowance) => [allowance.cod_inde, allowance.des_inde] as const);
    const yesOrNo = [['S', text('mob.G_Yes')], ['N', text('mob.G_No')]] as const;
    return html`
      ${field(needs.id_cau, 'mob.Att_Causale', (label, clearable) =>
        this.select(label, id_cau, causes, (id, des_cau) => this.change({ id_cau: id || null, des_cau }), clearable))}
      ${field(needs.cod_inde, 'mob.Att_Indennita', (label, clearable) =>
        this.select(label, cod_inde, allowances, (code, des_inde) => this.change({ cod_inde: code, des_inde }), clearable))}
      ${field(needs.id_esito, 'mob.Att_Esito', (label, clearable) =>
        this.select(label, id_esito, named(config.esiti ?? []), (id, des_esito) => this.change({ id_esito: id || null, des_esito }), clearable))}
      ${field(needs.pagam, 'mob.Att_Pagamento', (label, clearable) => this.select(label, pagam, yesOrNo, (chosen) => this.change({ pagam: chosen }), clearable))}`;
  }

  private readonly continue = (): Promise<void> => act(async () => {
    const missing = missingIn(this.header, att_cfgAttivita.value);
    if (missing) throw new Failure(text(missing));
    const id = await att_actionSheetCauR(db, this.header);
    if (id) this.close(id);
  });
}
