import { signal } from '@preact/signals-core';
import { cubeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { conditionChips, filterButton } from '#ui/filter-pieces.ts';
import { leavable } from '#ui/mask.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty, newButton, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField, searchHint } from '#ui/search-field.ts';
import { numberedPages, type Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import { sentConditions, type Conditions } from '../conditions.ts';
import { resourceRow } from '../parts/resource-row.ts';
import type { ResourceConfig, ResourceKind, ResourceRow, SearchMode } from '../records.ts';
import { kindsFor, mayEdit } from '../rules/resource.ts';
import { idRis_cercaRisorse, idRis_getCfgRisorse, idRis_getRisorsa, resourcesOnServer } from '../server.ts';

declare global {
  interface Elements { risorsePanel: ResourceSearch }
}

interface Wanted {
  /** With this a tap doesn't open the resource: the screen answers with it. */
  readonly pick?: boolean;
  /** Without one it is the current company. */
  readonly company?: number;
}

/** Finds machines, vehicles and places. */
@screen('risorsePanel')
export class ResourceSearch extends Screen<Wanted, ResourceRow> {
  /** What the resources of the company can be. */
  @state() private config: ResourceConfig = {};
  @state() private kind: ResourceKind | undefined;
  @state() private mode: SearchMode = 'CD';
  /** What was found, and the conditions of this search in words. */
  @state() private found: { readonly source: Source<ResourceRow>; readonly conditions: readonly string[] } | undefined;
  private readonly typed = signal('');
  /** The conditions of the next search. */
  private readonly conditions = signal<Conditions>({});

  override async initialize(): Promise<void> {
    try {
      this.config = await leavable(() => idRis_getCfgRisorse(db, this.params.company));
    } catch (error) {
      this.close();
      throw error;
    }
    this.changeKind(kindsFor(this.config, 'VTAB')[0]?.[0] as ResourceKind | undefined);
  }

  /** Each kind has its own conditions. */
  private changeKind(kind: ResourceKind | undefined): void {
    this.kind = kind;
    this.mode = this.config.TRICR || 'CD';
    this.conditions.value = {};
    this.found = undefined;
  }

  protected override render(): TemplateResult {
    const { config, kind, found } = this;
    const kinds = kindsFor(config, 'VTAB');
    const modes = [['CD', text('mob.Ris_TipoRicercaCodDes')], ['T', text('mob.Ris_TipoRicercaTag')], ['A', text('mob.Ris_TipoRicercaTutto')]] as const;
    return html`
      ${pageHead(text('mob.G_Risorse'), {
        end: kind && config.filtri?.[kind]?.length
          ? filterButton({ id: 'btnFiltroRisorse', conditions: Object.keys(this.conditions.value).length, label: text('mob.Ris_Filtro'), open: this.narrow })
          : nothing,
      })}
      <div class="tools">
        <select-field id="tipoRisorsa" label=${text('mob.Ris_TipoRisorsa')} .value=${kind ?? '-'} .options=${kind ? kinds : [['-', text('mob.G_NoValue')]]} ?disabled=${!kind}
          @ionChange=${({ target }: Changed<SelectField>) => this.changeKind(target.value as ResourceKind)}></select-field>
        <select-field id="tipoRicerca" label=${text('mob.Ris_TipoRicerca')} .value=${this.mode} .options=${modes}
          @ionChange=${({ target }: Changed<SelectField>) => { this.mode = target.value as SearchMode; }}></select-field>
        ${searchField({ placeholder: text('mob.Ris_Ricerca'), typed: this.typed, search: this.cercaRisorse, autofocus: true, ids: { field: 'campoRicerca', button: 'btnRicerca' } })}
      </div>
      ${found
        ? html`
          <paged-list id="risorseList" .source=${found.source} .key=${({ id_risorsa }: ResourceRow) => id_risorsa} .row=${this.row}
            .above=${conditionChips(found.conditions, this.narrow)}
            .none=${empty(cubeOutline, text('mob.Ris_NoRisTrovata'), mayEdit(config, kind) ? text('mob.Ris_AggConTasto') : '')}></paged-list>`
        : html`<div class="scroll">${kind ? searchHint(this.cercaRisorse) : nothing}</div>`}
      ${mayEdit(config, kind)
        ? html`<footer class="foot"><div class="actions">${newButton(text('mob.Ris_creaRisorsa'), this.nuovaRisorsa, { alone: true, id: 'nuovaRisorsaBtn' })}</div></footer>`
        : nothing}`;
  }

  private readonly cercaRisorse = (): void => {
    const { config, kind, mode } = this;
    if (!kind) return;
    const conditions = this.conditions.value;
    const wanted = { company: config.company, kind, mode, typed: this.typed.value.trim(), conditions: sentConditions(config.filtri?.[kind] ?? [], conditions) };
    this.found = {
      source: numberedPages((page) => idRis_cercaRisorse(db, wanted, page), resourcesOnServer),
      conditions: Object.values(conditions).map(({ des, shown }) => `${des}: ${shown}`),
    };
  };

  private readonly narrow = async (): Promise<void> => {
    if (await open('risorseFiltro', { config: this.config, kind: this.kind!, conditions: this.conditions })) this.cercaRisorse();
  };

  private readonly row = (resource: ResourceRow): TemplateResult => resourceRow(this.config, resource, () => (this.params.pick ? this.close(resource) : this.apriRisorsa(resource.id_risorsa)));

  private readonly apriRisorsa = (id: number): Promise<void> => act(async () => open('risorsaDetail', { ...await leavable(() => idRis_getRisorsa(db, id, this.config.company)), config: this.config }));

  /** What was searched for is probably the code of the new resource, or its description if the server makes the code. */
  private readonly nuovaRisorsa = async (): Promise<void> => {
    const { config, kind } = this;
    const typed = this.typed.value.trim();
    await open('risorsaEdit', { config, tipo: kind, [config.codAuto?.[kind!] ? 'descrizione' : 'codice']: typed });
  };
}
