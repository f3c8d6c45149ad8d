import { locationOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { dayFromServer, noonOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import '#core/attributes/parts/attribute-field.ts';
import type { AttributeField } from '#core/attributes/parts/attribute-field.ts';
import { db } from '#database/db.ts';
import { gps_getPosition, gps_mostraCoordinateSuMappa } from '#device/position.ts';
import { act, attempt } from '#ui/act.ts';
import { ask } from '#ui/dialogs.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { masked } from '#ui/mask.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import type { EditedResource, ResourceAttribute, ResourceKind } from '../records.ts';
import { asksFor, attributesFor, begun, entered, FIRST_DAY, hasCode, kindsFor, LAST_DAY, needsTag, problemOf } from '../rules/resource.ts';
import { saveResource } from '../save.ts';
import { idRis_ricercaAttributiRisorsa } from '../server.ts';

declare global {
  interface Elements { risorsaEdit: ResourceForm }
}

/** The values of an attribute that has none. It is always the same list, because the field begins anew with another one. */
const none: readonly [] = [];

/** Creates or changes a resource. */
@screen('risorsaEdit')
export class ResourceForm extends FormScreen<EditedResource> {
  @state() private resource!: EditedResource;
  @state() private hasChangedAttribute = false;
  /** The reading of the position, while it lasts. A save waits for it. */
  @state() private locating: Promise<void> | undefined;

  override initialize(): void {
    this.resource = begun(this.params);
    this.locateIfNeeded();
  }

  /** The position is not an entry: it is read without the user. */
  protected override entries(): unknown {
    return { ...this.resource, config: null, latitudine: null, longitudine: null, changed: this.hasChangedAttribute };
  }

  private change(changes: Partial<EditedResource>): void {
    this.resource = { ...this.resource, ...changes };
  }

  protected override render(): TemplateResult {
    const { resource } = this;
    const { config, id_risorsa, tipo, raggruppamento, capacita_inf } = resource;
    return html`
      ${pageHead(text(id_risorsa ? 'mob.Ris_modificaRisorsa' : 'mob.Ris_creaRisorsa'), { ids: { title: 'risorsaEditTitle' } })}
      <div class="scroll"><div class="panel-body"><div class="fields">
        <select-field label="${text('mob.Ris_TipoRisorsa')}*" ?disabled=${Boolean(id_risorsa)} .value=${tipo ?? ''} .options=${kindsFor(config, 'ETAB')}
          @ionChange=${({ target }: Changed<SelectField>) => { this.change({ tipo: target.value as ResourceKind }); this.locateIfNeeded(); }}></select-field>
        ${hasCode(resource) ? this.words('codice', 'mob.Ris_Codice', true) : nothing}
        ${this.words('descrizione', 'mob.Ris_Descrizione', true)}
        ${config.raggruppamenti?.length
          ? html`
            <select-field label=${config.etichette?.raggruppamento || text('mob.Ris_Raggruppamento')} clearable .value=${raggruppamento ?? ''}
              .options=${config.raggruppamenti.map(({ cod, des = cod }) => [cod, des] as const)}
              @ionChange=${({ target }: Changed<SelectField>) => this.change({ raggruppamento: String(target.value) || undefined })}></select-field>`
          : nothing}
        ${config.MDVAL === 'N' ? nothing : this.days()}
        ${asksFor('cap_inf_abil', resource)
          ? html`
            <div class="field"><ion-toggle justify="space-between" .checked=${capacita_inf === 'S'}
              @ionChange=${({ target }: Changed<HTMLIonToggleElement>) => this.change({ capacita_inf: target.checked ? 'S' : 'N' })}>
              ${text('mob.Ris_ConsentiEventiSovrapposti')}
            </ion-toggle></div>`
          : nothing}
        ${asksFor('tag_abil', resource) ? this.words('tag', 'mob.Ris_Tag', needsTag(resource)) : nothing}
        ${asksFor('coord_req', resource) ? this.place() : nothing}
        ${repeat(attributesFor(resource), ({ id_attr_cfg }) => `${tipo}/${id_attr_cfg}`, (attribute) => this.attribute(attribute))}
      </div></div></div>
      <footer class="foot"><div class="panel-foot">
        <button type="button" class="btn main" id="risorsaEditSalva" @click=${this.salvaRisorsa}>${text('mob.Plan_Salva')}</button>
      </div></footer>`;
  }

  private words(field: 'codice' | 'descrizione' | 'tag', label: TextKey, isRequired: boolean): TemplateResult {
    const isCode = field !== 'descrizione';
    return html`
      <label class="field ${isCode ? '' : 'long'}" data-field=${field}>
        <span class="label">${text(label)}${isRequired ? '*' : ''}</span>
        <input autocapitalize=${isCode ? 'off' : 'sentences'} autocorrect=${isCode ? 'off' : 'on'} .value=${this.resource[field] ?? ''}
          @input=${({ target }: Changed<HTMLInputElement>) => this.change({ [field]: target.value })} />
      </label>`;
  }

  /** The days from when until when the resource can be used. */
  private days(): TemplateResult {
    const [first, last] = [dayFromServer(this.resource.dt_ini_val!), dayFromServer(this.resource.dt_fi_val!)];
    const day = (field: 'dt_ini_val' | 'dt_fi_val', label: TextKey, value: number, [min, max]: readonly [number, number]): TemplateResult => html`
      <date-field label="${text(label)}*" .value=${value} .min=${min} .max=${Math.min(max, LAST_DAY)}
        @ionChange=${({ target }: Changed<DateField>) => this.change({ [field]: noonOf(target.value!) })}></date-field>`;
    return html`
      <div class="line long">
        ${day('dt_ini_val', 'mob.Plan_DataInizio', first, [FIRST_DAY, last])}${day('dt_fi_val', 'mob.Plan_DataFine', last, [first, LAST_DAY])}
      </div>`;
  }

  private place(): TemplateResult {
    const { latitudine, longitudine } = this.resource;
    const isKnown = latitudine && longitudine;
    return html`
      <div class="field long" readonly><span class="label">${text('mob.Ris_Latitudine')} / ${text('mob.Ris_Longitudine')}</span>${isKnown ? `${latitudine} / ${longitudine}` : '-'}</div>
      <div class="line long">
        <button type="button" class="btn" id="btnAggiornaGps" ?disabled=${this.locating !== undefined} @click=${this.locate}>
          ${text(this.locating ? 'mob.Ris_RicercoPosizione' : 'mob.Ris_AggiornaPosizione')}
        </button>
        ${isKnown
          ? html`
            <button type="button" class="btn" id="btnMostraMappa" aria-label=${text('mob.Plan_Localizza')}
              @click=${() => attempt(() => gps_mostraCoordinateSuMappa(latitudine, longitudine))}>${icon(locationOutline)}</button>`
          : nothing}
      </div>`;
  }

  private locateIfNeeded(): void {
    if (asksFor('coord_req', this.resource) && !(this.resource.latitudine && this.resource.longitudine)) void this.locate();
  }

  private readonly locate = async (): Promise<void> => {
    this.locating ??= attempt(async () => {
      const { status, latitude, longitude } = await gps_getPosition();
      if (!this.isConnected || !asksFor('coord_req', this.resource)) return; // it may be of another kind by now
      if (latitude && longitude) this.change({ latitudine: latitude, longitudine: longitude });
      else throw new Failure(`${text('mob.Ris_ImpossRilPosizione')}\n${text(status === 'S' ? 'mob.Ris_CoordNonRilevate' : 'mob.Ris_GpsNonAttivo')}`);
    });
    await this.locating;
    this.locating = undefined;
  };

  /** The values of an attribute. Those of another kind of resource are dropped with their field. */
  private attribute(attribute: ResourceAttribute): TemplateResult {
    return html`
      <attribute-field class="long" area="RISOR" .attributo=${attribute} .initValues=${this.params.attributi?.[attribute.id_attr_cfg] ?? none}
        .search=${idRis_ricercaAttributiRisorsa(db, attribute.id_cfg_tab_def, this.params.config.company)} .onChange=${() => { this.hasChangedAttribute = true; }}></attribute-field>`;
  }

  private readonly salvaRisorsa = (): Promise<void> => act(async () => {
    if (this.locating) await masked(text('mob.Ris_RicercoPosizione'), () => this.locating!);
    const attributes = [...this.querySelectorAll<AttributeField>('attribute-field')];
    const resource = entered(this.resource);
    const problem = problemOf(resource, attributes);
    if (problem) throw new Failure(problem);
    const warnings = await saveResource(db, resource, attributes);
    if (warnings.length > 0) await ask('', [text('mob.Ris_SonoPresentiAvvisi'), ...warnings.map((warning) => `- ${warning}`)].join('\n'));
    this.close();
  });
}
