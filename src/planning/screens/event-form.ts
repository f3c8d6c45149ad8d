import type { Signal } from '@preact/signals-core';
import { addOutline, searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { dayOf, minutesOf, momentAt } from '#base/dates.ts';
import { text, type TextKey } from '#base/texts.ts';
import '#core/attributes/parts/table-value-field.ts';
import type { TableValueField } from '#core/attributes/parts/table-value-field.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import '#ui/fields/time-field.ts';
import type { TimeField } from '#ui/fields/time-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { pageHead } from '#ui/page-head.ts';
import { chip, icon, iconButton, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { idPla_cancellaEvento, idPla_salvaEvento, withPlaces } from '../edit.ts';
import { openParticipantSearch, removeParticipant, takesPart, titles } from '../participants.ts';
import type { Choices } from '../records.ts';
import { hasTimes } from '../rules/days.ts';
import {
  canRemindContacts, causesOf, endOf, hasReminders, isAbsence, limitsOf, needsSubject, placeOf, subcausesOf, withCause, withFirstDay, withPlace, withSubcause,
  withSubject, withTimeKind, withType, type EditedEvent,
} from '../rules/edit.ts';
import { participantsOf, type ParticipantKind } from '../rules/participants.ts';
import { checkEvent } from '../rules/save.ts';
import { companyOf } from '../server.ts';

declare global {
  interface Elements { PlanningEditEvento: EventForm }
}

const named = (choices: Choices = []): Options => choices.map(({ cod, val = cod }) => [cod, val]);

/** Creates or changes an event. The answer tells whether it was deleted. */
@screen('PlanningEditEvento')
export class EventForm extends FormScreen<Signal<EditedEvent>, 'deleted'> {
  private get event(): EditedEvent {
    return this.params.value;
  }

  protected override entries(): unknown {
    return { ...this.event, config: null };
  }

  private change(next: Partial<EditedEvent>): void {
    this.params.value = { ...this.event, ...next };
  }

  protected override render(): TemplateResult {
    const { id_eve } = this.event;
    const absent = isAbsence(this.event);
    return html`
      ${pageHead(text(id_eve ? 'mob.Plan_modificaEvento' : 'mob.Plan_creaEvento'))}
      <div class="scroll"><div class="panel-body"><div class="fields">
        ${this.kind()}${absent ? nothing : this.subject()}${this.times()}${absent ? nothing : this.place()}${this.people()}${this.rest()}
      </div></div></div>
      <footer class="foot"><div class="panel-foot">
        ${id_eve ? html`<button type="button" class="btn danger" @click=${this.discard}>${text('mob.Plan_Elimina')}</button>` : nothing}
        <button type="button" class="btn main" @click=${this.save}>${text('mob.Plan_Salva')}</button>
      </div></footer>`;
  }

  private input(field: 'titolo' | 'descr' | 'luogo', label: TextKey, isRequired: boolean): TemplateResult {
    const typed = ({ target }: Changed<HTMLTextAreaElement>): void => this.change({ [field]: target.value });
    return html`
      <label class="field long" data-field=${field}>
        <span class="label">${text(label)}${isRequired ? '*' : ''}</span>
        ${field === 'descr'
          ? html`<textarea rows="3" .value=${this.event.descr ?? ''} @input=${typed}></textarea>`
          : html`<input .value=${this.event[field] ?? ''} @input=${typed} />`}
      </label>`;
  }

  /** The type, the cause and the title. */
  private kind(): TemplateResult {
    const { event } = this;
    const { tipologia, EVCOB } = event.config;
    const isReminder = event.cod_tipo === 'P'; // this type can't be chosen or changed
    const types = (tipologia ?? []).filter(({ cod }) => (cod === 'P') === isReminder);
    const causes = causesOf(event).map(({ id_eve_cau, eve_des_cau = '' }) => [id_eve_cau, eve_des_cau] as const);
    const subcauses = subcausesOf(event).map(({ id_eve_sottocau, eve_des_sottocau = '' }) => [id_eve_sottocau, eve_des_sottocau] as const);
    return html`
      <select-field data-field="cod_tipo" label="${text('mob.Plan_Tipo')}*" ?disabled=${isReminder} .value=${event.cod_tipo ?? ''} .options=${named(types)}
        @ionChange=${({ target }: Changed<SelectField>) => this.change(withType(this.event, String(target.value)))}></select-field>
      <select-field data-field="id_caus" label="${text('mob.Plan_Causale')}*" .value=${event.id_caus ?? ''} .options=${causes}
        @ionChange=${this.pickCause}></select-field>
      ${subcauses.length > 0
        ? html`
          <select-field data-field="id_scaus" label="${text('mob.Plan_SottoCausale')}*" .value=${event.id_scaus ?? ''} .options=${subcauses}
            @ionChange=${({ target }: Changed<SelectField>) => this.change(withSubcause(this.event, Number(target.value)))}></select-field>`
        : nothing}
      ${this.input('titolo', 'mob.Plan_Titolo', EVCOB?.includes('T') ?? false)}
      ${this.input('descr', 'mob.Plan_Descrizione', EVCOB?.includes('D') ?? false)}`;
  }

  private subject(): TemplateResult {
    const mark = needsSubject(this.event) ? '*' : '';
    return html`
      <button type="button" class="field long" data-field="id_anag" @click=${this.pickSubject}>
        <span class="label">${text('mob.Plan_SoggettoProspect')}${mark}</span>
        <span class="chosen">${this.event.anag || text('mob.Plan_NessunSogProspSel')}${icon(searchOutline)}</span>
      </button>`;
  }

  private readonly pickSubject = (): Promise<void> => act(async () => {
    const found = await open('ricercaSoggettiProspect', { company: companyOf(this.event.ditta) });
    if (!found) return;
    this.change(withSubject(this.event, found));
    await this.loadPlaces();
  });

  /** A cause may bring its usual customer. */
  private readonly pickCause = ({ target }: Changed<SelectField>): Promise<void> => act(async () => {
    const { id_anag } = this.event;
    this.change(withCause(this.event, Number(target.value)));
    if (this.event.id_anag !== id_anag) await this.loadPlaces();
  });

  /** Loads the places of the customer or prospect. If this fails, they come when he is chosen again. */
  private async loadPlaces(): Promise<void> {
    const { config } = await withPlaces(db, this.event);
    this.change({ config });
  }

  private times(): TemplateResult {
    const { orario, config: { orari, pianifica } } = this.event;
    const isTimed = hasTimes(orario);
    return html`
      <select-field data-field="orario" label=${text('mob.Plan_Orario')} .value=${orario ?? ''} .options=${named(orari)}
        @ionChange=${({ target }: Changed<SelectField>) => this.change(withTimeKind(this.event, target.value as EditedEvent['orario']))}></select-field>
      <select-field label=${text('mob.Plan_Pianificazione')} .options=${named(pianifica)} ${bind(this.params, 'cod_pianif')}></select-field>
      ${this.moment('dtIni', ['mob.Plan_DataInizio', 'mob.Plan_OraInizio'], isTimed)}
      ${isTimed ? this.moment('dtFin', ['mob.Plan_DataFine', 'mob.Plan_OraFine'], true) : nothing}`;
  }

  /** The fields for a day and a time of day. They can be chosen only while all resources are available. */
  private moment(field: 'dtIni' | 'dtFin', [day, time]: readonly [TextKey, TextKey], hasTime: boolean): TemplateResult {
    const moment = (field === 'dtIni' ? this.event.dtIni : endOf(this.event)) ?? null;
    const [first, last] = limitsOf(this.event);
    const start = moment ?? this.event.dtIni ?? Date.now();
    return html`
      <date-field data-field=${field} label="${text(day)}*" .value=${moment && dayOf(moment)} .min=${first} .max=${last}
        @ionChange=${({ target: { value } }: Changed<DateField>) =>
          this.change(field === 'dtIni' ? withFirstDay(this.event, value!) : { dtFin: momentAt(value!, minutesOf(start)) })}></date-field>
      ${hasTime
        ? html`
          <time-field data-field=${field === 'dtFin' ? 'oraFin' : 'oraIni'} label="${text(time)}*" .value=${moment && minutesOf(moment)}
            @ionChange=${({ target }: Changed<TimeField>) => this.change({ [field]: momentAt(start, target.value!) })}></time-field>`
        : nothing}`;
  }

  private place(): TemplateResult {
    const { luogo, tp_luogo, anag, config: { luoghi = [], EVCOB } } = this.event;
    const isRequired = EVCOB?.includes('L') ?? false;
    const places = luoghi.map(({ luogoTipoEvento, ragsoc, indirizzo, cap_zipcode, localita, prov }) =>
      [luogoTipoEvento, [ragsoc, [indirizzo, cap_zipcode, localita, prov].filter(Boolean).join(' ')].filter(Boolean).join(' - ')] as const);
    const [place, label] = [placeOf(this.event), `${text('mob.Plan_Luogo')}${isRequired ? '*' : ''}`];
    const isOffered = places.some(([offered]) => offered === place);
    const name = luogo || (tp_luogo?.startsWith('S') && anag);
    const other = name && !isOffered ? [[place, name] as const] : []; // one that was offered when the event was planned, or that of a customer whose places didn't load
    return html`
      <select-field data-field="luogo" label=${label} .value=${place} .options=${[['-', '- - -'], ...places, ...other]}
        @ionChange=${({ target }: Changed<SelectField>) => this.change(withPlace(this.event, String(target.value)))}></select-field>
      ${place === '00' ? this.input('luogo', 'mob.Plan_DescrLuogo', isRequired) : nothing}`;
  }

  /** Who takes part. Resources are only for events whose end is known. */
  private people(): TemplateResult {
    const kinds: readonly ParticipantKind[] = ['ute', 'grp', ...endOf(this.event) && this.event.orario !== 'N' ? ['ris'] as const : [], 'cont'];
    const shown = (kind: ParticipantKind): TemplateResult[] => participantsOf(this.event, kind).map((each) =>
      chip(each.name, undefined, each.canRemove ? () => act(async () => this.change(await removeParticipant(this.event, kind, each))) : undefined));
    return html`
      ${kinds.map((kind) => html`
        <div class="field several long" data-field=${kind === 'ute' ? 'utenti' : nothing}>
          <span>
            <span class="label">${text(titles[kind])}</span>
            <span class="chips">${shown(kind)}</span>
          </span>
          ${iconButton(addOutline, text(titles[kind]), () => act(() => openParticipantSearch(db, this.params, kind)), '')}
        </div>`)}`;
  }

  private rest(): TemplateResult {
    const { event } = this;
    const { config, pra, bolla, tp_prome, esito } = event;
    const toggle = (field: 'sn_remind_cont' | 'riservato', label: TextKey): TemplateResult =>
      html`<div class="field"><ion-toggle justify="space-between" ${bind(this.params, field)}>${text(label)}</ion-toggle></div>`;
    const fixed = (label: TextKey, content?: string): TemplateResult | typeof nothing =>
      (content ? html`<div class="field long" readonly><span class="label">${text(label)}</span>${content}</div>` : nothing);
    return html`
      ${fixed('mob.Plan_Pratica', pra)}${fixed('mob.Plan_Bolla', bolla)}
      ${hasReminders(config)
        ? html`
          <select-field label=${text('mob.Plan_Promemoria')} clearable .value=${tp_prome ?? ''} .options=${named(config.promemoria)}
            @ionChange=${({ target }: Changed<SelectField>) => this.change({ tp_prome: String(target.value) })}></select-field>`
        : nothing}
      ${canRemindContacts(event) ? toggle('sn_remind_cont', 'mob.Plan_AncheContatti') : nothing}
      ${takesPart(event) ? toggle('riservato', 'mob.Plan_Riservato') : nothing}
      ${config.esiti?.length
        ? html`
          <table-value-field label=${text('mob.Plan_Esito')} .value=${esito ?? null} .cfgTabArray=${config.esiti}
            @ionChange=${({ target }: Changed<TableValueField>) => this.change({ esito: Number(target.value) || undefined })}></table-value-field>`
        : nothing}`;
  }

  private readonly save = (): Promise<void> => act(async () => {
    checkEvent(this.event);
    if (await idPla_salvaEvento(db, this.event)) this.close();
  });

  private readonly discard = (): Promise<void> => act(async () => {
    if (!await askToDestroy('', text('mob.Plan_confermaEliminaEvento'), text('mob.Plan_Elimina'))) return;
    await idPla_cancellaEvento(db, this.event);
    this.close('deleted');
  });
}
