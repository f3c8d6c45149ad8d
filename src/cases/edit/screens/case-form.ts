import { searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { FieldFailure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { getIdDitta, setting, userName } from '#core/company/company.ts';
import type { Settings } from '#core/setting-codes.ts';
import { db } from '#database/db.ts';
import type { PratichePrecompilateRow } from '#database/rows.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { act } from '#ui/act.ts';
import { markField } from '#ui/field-fault.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon, value, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back, open } from '#ui/stack.ts';
import { namesIn, type CaseDraft, type CaseListRow } from '../../case.ts';
import { currentId } from '../../current-id.ts';
import { subjectIds } from '../../filter/rules/filter.ts';
import { caseWith } from '../../list/query.ts';
import { idPra_recuperoConfigurazione } from '../../settings.ts';
import '../../workflow/parts/assignee-field.ts';
import type { AssigneeField } from '../../workflow/parts/assignee-field.ts';
import type { Chosen } from '../../workflow/rules/assignee.ts';
import { assigneeOf, checkDraft, classLabel, idPra_getEtichettaPerTipoPra, withAssignee, withSubject, withTemplate } from '../rules/draft.ts';
import { headChanges, idPra_salvaModifichePratica, idPra_salvaNuovaPratica } from '../save-case.ts';
import { idPra_caricaImpiantiSoggetto, idPra_getPratichePrecompilate, type Installation } from '../templates.ts';

declare global {
  interface Elements { praticheCrea: CaseForm }
}

interface Wanted {
  /** What the case begins with, for example the resource that it is about. Only templates of its type are offered then. */
  readonly draft?: CaseDraft;
  /** The case to be changed. */
  readonly row?: CaseListRow;
}

const priorities = [['1', 'mob.Pra_PrioritaBassa'], ['2', 'mob.Pra_PrioritaMedia'], ['3', 'mob.Pra_PrioritaAlta'], ['4', 'mob.Pra_PrioritaBloccante']] as const;

/** The form for a new case of the current company, or for the head of a stored one. It answers with the id, which is negative until the server has the case. */
@screen('praticheCrea')
export class CaseForm extends FormScreen<Wanted, number> {
  @state() private draft: CaseDraft = {};
  @state() private templates: readonly PratichePrecompilateRow[] = [];
  @state() private template: string | number = '';
  /** The installations of the customer. They are undefined while they are being loaded, and without a connection there are none to choose. */
  @state() private installations: readonly Installation[] | undefined = [];
  @state() private settings: Settings = {};

  protected override entries(): unknown {
    return this.draft;
  }

  override async initialize(): Promise<void> {
    const { draft = {}, row } = this.params;
    if (row) {
      const { titolo, descrizione, priorita } = row;
      this.draft = { titolo, descrizione, priorita: Number(priorita) || 2 };
      return;
    }
    this.begin(draft); // at once, or it would replace what a quick user has typed
    this.settings = await idPra_recuperoConfigurazione(db, getIdDitta());
    this.templates = await idPra_getPratichePrecompilate(db, draft.tipo ?? undefined);
  }

  private begin(draft: CaseDraft): void {
    this.draft = { ...draft, priorita: draft.priorita || 2 };
    if (draft.is_wf !== 'S') this.assign(assigneeOf(draft));
  }

  private change(changes: CaseDraft): void {
    this.draft = { ...this.draft, ...changes };
  }

  private assign(chosen: Chosen): void {
    this.draft = withAssignee(this.draft, chosen, { id: Number(setting('id_utente')), name: userName() });
  }

  protected override render(): TemplateResult {
    const { row } = this.params;
    const { priorita } = this.draft;
    return html`
      ${pageHead(text(row ? 'mob.Pra_ModificaPratica' : 'mob.Pra_NuovaPratica'), { about: row && row.id_pratica_t > 0 ? row.numero : null, ids: { title: 'praticheCreaTitoloHeader' } })}
      <div class="scroll"><div class="panel-body">
        <div class="fields">
          ${row ? nothing : this.origin()}
          ${this.words('titolo', 'mob.Pra_Titolo', 100)}
          ${this.words('descrizione', 'mob.Pra_Descrizione', 250)}
          <select-field id="praticheCreaPriorita" label=${text('mob.Pra_Priorita')} .value=${String(priorita ?? 2)}
            .options=${priorities.map(([code, label]) => [code, text(label)] as const)}
            @ionChange=${({ target }: Changed<SelectField>) => this.change({ priorita: Number(target.value) })}></select-field>
          ${row || this.draft.is_wf === 'S' ? nothing : this.assignee()}
        </div>
        ${row ? nothing : this.given()}
      </div></div>
      <footer class="foot"><div class="panel-foot">
        <button type="button" class="btn" id="annullaPratica" @click=${back}>${text('mob.G_Annulla')}</button>
        <button type="button" class="btn main" id="salvaPratica" @click=${this.save}>${text('mob.G_Salva')}</button>
      </div></footer>`;
  }

  private words(field: 'titolo' | 'descrizione' | 'note_incaricato', label: TextKey, length: number): TemplateResult {
    const typed = ({ target }: Event): void => this.change({ [field]: (target as HTMLInputElement).value });
    const content = this.draft[field] ?? '';
    return html`
      <label class="field long" data-field=${field}>
        <span class="label">${text(label)}${field === 'titolo' ? '*' : ''}</span>
        ${field === 'titolo'
          ? html`<input maxlength=${length} .value=${content} @input=${typed} />`
          : html`<textarea rows="3" maxlength=${length} .value=${content} @input=${typed}></textarea>`}
      </label>`;
  }

  /** The template, and whom the case is for. */
  private origin(): TemplateResult {
    const { tipo, rag_soc_sog_prosp, id_impianto_t } = this.draft;
    const choose = ({ target }: Changed<SelectField>): void => {
      this.template = target.value;
      for (const field of this.querySelectorAll<HTMLElement>('[data-fault]')) markField(field, ''); // the template may have filled it
      const { id_precompilata: _, nome_precompilata: __, ...template } = this.templates.find(({ id_precompilata }) => id_precompilata === target.value)!;
      const { id_risorsa, des_risorsa } = this.params.draft ?? {};
      this.begin({ ...withTemplate(this.draft, template), ...(template.tipo === 'R' && id_risorsa && { id_risorsa, des_risorsa: des_risorsa ?? null }) });
      void this.loadInstallations();
    };
    const install = ({ target }: Changed<SelectField>): void => {
      const chosen = this.installations?.find(({ id_impianto_t }) => id_impianto_t === target.value);
      this.change({ id_impianto_t: chosen?.id_impianto_t ?? null, des_impianto_t: chosen?.des_impianto ?? null });
    };
    return html`
      <select-field id="praticheCreaPrecompSel" class="long" data-field="tipo" label="${text('mob.Pra_Precompilata')}${this.params.draft?.tipo ? '' : '*'}" .value=${this.template} @ionChange=${choose}
        .options=${this.templates.map(({ id_precompilata, nome_precompilata }) => [id_precompilata!, nome_precompilata ?? ''] as const)}></select-field>
      <button type="button" class="field long" id="cercaAnagrafica" data-field="id_soggetto" @click=${this.pickSubject}>
        <span class="label">${text('mob.Pra_SoggettoProspect')}*</span>
        <span class="chosen">${rag_soc_sog_prosp || text('mob.Plan_NessunSogProspSel')}${icon(searchOutline)}</span>
      </button>
      ${this.installations ? nothing : html`<div class="field long" readonly><span class="label">${text('mob.Pra_Impianto')}</span><span>${text('mob.Load_Loading')}</span></div>`}
      ${tipo === 'M' && this.installations?.length ? html`
        <select-field id="praticheCreaImpiantoSelect" class="long" label=${text('mob.Pra_Impianto')} clearable .value=${id_impianto_t ?? ''} @ionChange=${install}
          .options=${this.installations.map(({ id_impianto_t, des_impianto = '' }) => [id_impianto_t, des_impianto] as const)}></select-field>` : nothing}`;
  }

  private assignee(): TemplateResult {
    const chosen = assigneeOf(this.draft);
    return html`
      <assignee-field .value=${chosen} .company=${getIdDitta()} @ionChange=${({ target }: Changed<AssigneeField>) => this.assign(target.value)}></assignee-field>
      ${chosen.kind === 'M' ? nothing : html`
        ${this.words('note_incaricato', 'mob.Pra_NoteUteAssegnatario', 250)}
        <ion-toggle class="long" justify="space-between" .checked=${this.draft.pubblica_nota === 'S'}
          @ionChange=${({ target }: Event) => this.change({ pubblica_nota: (target as HTMLIonToggleElement).checked ? 'S' : 'N' })}>${text('mob.Pra_NotaPubblica')}</ion-toggle>`}`;
  }

  /** What the template has decided. */
  private given(): TemplateResult {
    const { draft, settings } = this;
    return html`
      <dl class="values card">
        ${value(text('mob.Pra_TipoPratica'), idPra_getEtichettaPerTipoPra(draft.tipo))}
        ${value(text('mob.Pra_Risorsa'), draft.tipo === 'R' ? draft.des_risorsa : '')}
        ${value(text('mob.Pra_Impianto'), this.installations?.length === 0 ? draft.des_impianto_t : '')}
        ${value(text('mob.Pra_Indirizzo'), draft.des_destinatario)}
        ${value(classLabel(1, settings), draft.cls1)}
        ${value(classLabel(2, settings), draft.cls2)}
        ${value(text('mob.Pra_Contatti'), namesIn(draft.des_contatti).join(', '))}
        ${value(text('mob.Pra_Visibilita'), [...namesIn(draft.des_utenti), ...namesIn(draft.des_gruppi)].join(', '))}
        ${value(text('mob.Pra_Divisione'), draft.des_divisione)}
        ${draft.is_wf === 'S' ? html`
          ${value(text('mob.Pra_Workflow'), draft.desc_workflow_t)}
          ${value(text('mob.Pra_WorkflowIngresso'), draft.desc_workflow_r_ini)}
          ${value(text('mob.Pra_Utente'), draft.rag_soc_ute_wf)}` : nothing}
      </dl>`;
  }

  private readonly pickSubject = async (): Promise<void> => {
    const found = await open('ricercaSoggettiProspect', { offline: !idDev_checkNetwork() });
    if (!found) return;
    const rag_soc_sog_prosp = [found.rag_soc_1, found.rag_soc_2].map((part) => part?.trim()).filter(Boolean).join(' ');
    this.draft = withSubject(this.draft, { ...subjectIds(found.tp_ele, found.id_ele), tipo_anag: found.tp_ele, rag_soc_sog_prosp });
    await this.loadInstallations();
  };

  private async loadInstallations(): Promise<void> {
    const { tipo, id_soggetto, id_impianto_t: id, des_impianto_t: name } = this.draft;
    this.installations = tipo === 'M' && id_soggetto ? undefined : [];
    if (!id_soggetto || this.installations) return;
    const found = await idPra_caricaImpiantiSoggetto(db, id_soggetto).catch(() => undefined);
    if (this.draft.id_soggetto !== id_soggetto || this.draft.tipo !== tipo) return; // the user has chosen another one
    const isMissing = found && id && !found.some(({ id_impianto_t }) => id_impianto_t === id); // the template may name another one
    this.installations = isMissing ? [...found, { id_impianto_t: id, des_impianto: name ?? '' }] : found ?? [];
  }

  private readonly save = (): Promise<void> => act(async () => {
    const { draft, params: { row } } = this;
    if (!row) {
      checkDraft(draft, this.settings);
      this.close(await idPra_salvaNuovaPratica(db, draft));
      return;
    }
    if (!draft.titolo?.trim()) throw new FieldFailure(text('mob.Pra_TitoloMancante'), 'titolo');
    const now = { titolo: draft.titolo, descrizione: draft.descrizione ?? null, priorita: String(draft.priorita) };
    const { id_pra_t_app } = await caseWith(db, currentId(row.id_pratica_t)) ?? row; // a new case may have been sent in the meantime
    await idPra_salvaModifichePratica(db, id_pra_t_app, headChanges(row, now));
    this.close(row.id_pratica_t);
  });
}
