import { signal, type Signal } from '@preact/signals-core';
import { checkmarkCircle, ellipseOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { icon, listRow, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField, searchHint } from '#ui/search-field.ts';
import { onePage, type Source } from '#ui/source.ts';
import { hasGroupings, idPla_caricaUtentiRisorsePerFiltro, type CalendarKinds } from '../calendars.ts';
import { idPla_cercaContatti, removeParticipant, titles } from '../participants.ts';
import type { EditedEvent } from '../rules/edit.ts';
import { participantsOf, withParticipant, type Found, type ParticipantKind } from '../rules/participants.ts';

declare global {
  interface Elements { PlanningRicercaUtentiRisorse: ParticipantSearch }
}

interface Wanted extends CalendarKinds { readonly event: Signal<EditedEvent>; readonly kind: ParticipantKind }

/** Adds people and resources to the event of a form, and removes them again. */
@screen('PlanningRicercaUtentiRisorse')
export class ParticipantSearch extends Screen<Wanted> {
  override readonly panel = true;
  /** The kind of resource, and its grouping. */
  @state() private resource = '';
  @state() private grouping: string | number = '';
  /** Whether only contact persons of the event's customer are searched. */
  @state() private ofSubject = true;
  @state() private source: Source<Found> | undefined;
  private readonly typed = signal('');

  override initialize(): void {
    this.resource = String(this.params.kinds.find(([kind]) => kind !== 'grp')?.[0] ?? '');
  }

  protected override render(): TemplateResult {
    const { event, kind } = this.params;
    return html`
      ${panelHead(text(titles[kind]))}
      <div class="tools">
        ${kind === 'ris' ? this.resources() : nothing}
        ${searchField({
          placeholder: text('mob.Plan_Descrizione'), typed: this.typed, search: this.ricerca, autofocus: true, ids: { field: 'ricUteRisFiltroDescr' },
        })}
        ${kind === 'cont' && event.value.id_anag
          ? html`
            <ion-toggle id="ricUteRisSoloSog" justify="space-between" .checked=${this.ofSubject}
              @ionChange=${({ target }: Changed<HTMLIonToggleElement>) => { this.ofSubject = target.checked; }}>
              ${text('mob.Plan_soloContattiSog')}
            </ion-toggle>`
          : nothing}
      </div>
      ${this.source
        ? html`<paged-list id="ricUteRisFiltroList" .source=${this.source} .key=${({ idrecord }: Found) => idrecord} .row=${this.row}></paged-list>`
        : html`<div class="scroll">${searchHint(this.ricerca)}</div>`}`;
  }

  private resources(): TemplateResult {
    const { kinds, groupings } = this.params;
    return html`
      <select-field id="ricUteRisFiltroTipo" label=${text('mob.Plan_Tipo')} .value=${this.resource} .options=${kinds.filter(([kind]) => kind !== 'grp')}
        @ionChange=${({ target }: Changed<SelectField>) => { this.resource = String(target.value); this.source = undefined; }}></select-field>
      ${hasGroupings(this.resource)
        ? html`
          <select-field id="ricUteRisRaggr" label=${text('mob.Plan_Raggruppamento')} clearable .value=${this.grouping} .options=${groupings}
            @ionChange=${({ target }: Changed<SelectField>) => { this.grouping = target.value; }}></select-field>`
        : nothing}`;
  }

  private readonly ricerca = (): void => {
    const { params: { kind, event: { value: event } }, resource, grouping, ofSubject } = this;
    const typed = this.typed.value.trim();
    const find = (): Promise<Found[]> => (kind === 'cont'
      ? idPla_cercaContatti(db, typed, ofSubject ? event : { ditta: event.ditta })
      : idPla_caricaUtentiRisorsePerFiltro(db, { kind: kind === 'ris' ? resource : kind, typed, grouping, event }));
    this.source = onePage([], find);
  };

  /** A tap adds somebody to the event, or removes him. */
  private readonly row = (found: Found): TemplateResult => {
    const { event, kind } = this.params;
    const known = participantsOf(event.value, kind).find(({ id }) => id === found.idrecord);
    return listRow({
      title: found.descrizione ?? found.idrecord,
      lines: [found.company ?? '', found.email ?? ''],
      end: html`<span class="row-kind">${known ? icon(checkmarkCircle, text('mob.Doc_Selezionati')) : icon(ellipseOutline)}</span>`,
      open: () => act(async () => { event.value = known ? await removeParticipant(event.value, kind, known) : withParticipant(event.value, kind, found); }),
    });
  };
}
