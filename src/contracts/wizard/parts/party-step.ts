import { searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { text, type TextKey } from '#base/texts.ts';
import { countries, provinces, type Country, type Province } from '#contacts/prospects/places.ts';
import { act, attempt } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import { icon } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import type { ContractData } from '../../rules/contract.ts';
import { atHome, isHolderBilled, isParty, livesThere, partyIn, photosOf, withDocument, withHolder, withHolderBilled, withoutPayer, withPayer, type DocumentField, type Role } from '../../rules/parties.ts';
import { change, draft } from '../draft.ts';
import { removePhotos } from '../photos.ts';
import { partyCard } from './party-card.ts';
import { partyPhotos } from './party-photos.ts';

type Ticked = Event & { target: HTMLIonToggleElement };
type TextField = 'profes_intest' | 'luogo_nasc_intest' | 'indir_resid_intest' | 'localit_resid_intest' | 'CAP_resid_intest';

/** A party of the contract: who it is, the photos of the identity document, and what only the contract knows about it. */
@customElement('party-step')
export class PartyStep extends View {
  @property() party: Role = 'INT';
  @state() private countries: readonly Country[] = [];
  @state() private provinces: readonly Province[] = [];
  /** Whether the holder lives elsewhere than the address book says. */
  @state() private livesElsewhere = !livesThere(draft.value);

  override async initialize(): Promise<void> {
    [this.countries, this.provinces] = await Promise.all([countries(), provinces()]);
  }

  protected override render(): TemplateResult {
    const { party } = this;
    const person = partyIn(draft.value, party);
    const isMandate = draft.value.tipo_vendita === 'M';
    const edit = (): void => void attempt(() => open('idContrHlvEditDatiSog', { party }));
    return html`
      <div class="columns">
        <section class="panel-body">
          ${isMandate ? nothing : html`
            <button type="button" class="btn" id="idEditContrIntestCercaButton" @click=${this.search}>
              ${icon(searchOutline)}${text(party === 'INT' ? 'mob.Cohv_CercaIntestatari' : 'mob.Cohv_CercaSoggettFatturaz')}
            </button>`}
          ${person ? partyCard(person, { countries: this.countries, provinces: this.provinces, edit }) : nothing}
        </section>
        ${person ? html`
          <section class="panel-body">
            ${partyPhotos(party)}
            ${isMandate ? nothing : html`${this.identityDocument()}${party === 'INT' ? this.holder() : nothing}`}
          </section>` : nothing}
      </div>`;
  }

  private readonly search = (): Promise<void> => attempt(async () => {
    const { party } = this;
    const person = await open('idEditContrHlvIntestPanel', { party });
    if (!person) return;
    const isAnother = !isParty(draft.value, party, person);
    draft.value = (party === 'INT' ? withHolder : withPayer)(draft.value, person);
    this.livesElsewhere = false;
    if (isAnother) await removePhotos(photosOf(draft.value, party));
  });

  private identityDocument(): TemplateResult {
    const suffix = this.party === 'INT' ? 'intest' : 'sogfat';
    const field = (name: Exclude<DocumentField, 'dt_ril_doc_id'>, label: TextKey): TemplateResult => html`
      <ion-input class="field" label=${text(label)} label-placement="stacked" .value=${draft.value[`${name}_${suffix}`] ?? ''}
        @ionInput=${({ target }: Event & { target: HTMLIonInputElement }) => { draft.value = withDocument(draft.value, this.party, name, String(target.value)); }}></ion-input>`;
    return html`
      <div class="fields">
        ${field('tipo_doc_id', 'mob.Cohv_TipoDocIdentita')}${field('num_doc_id', 'mob.Cohv_NumeroDocIdentita')}${field('rilasc_doc_id', 'mob.Cohv_RilasciatoDa')}
        ${this.day('mob.Cohv_InData', draft.value[`dt_ril_doc_id_${suffix}`], (day) => withDocument(draft.value, this.party, 'dt_ril_doc_id', day))}
      </div>`;
  }

  private day(label: TextKey, value: number | null | undefined, set: (day: number | null) => ContractData): TemplateResult {
    return html`
      <date-field label=${text(label)} clearable .value=${value ?? null} .max=${Date.now()}
        @ionChange=${({ target }: Event & { target: DateField }) => { draft.value = set(target.value); }}></date-field>`;
  }

  /** What only the holder is asked for. */
  private holder(): TemplateResult {
    return html`
      <h3 class="section"><strong>${text('mob.Cohv_AltriDatiAnagrafici')}</strong></h3>
      <div class="fields">
        ${this.day('mob.Cohv_DataDiNascita', draft.value.dt_nasc_intest, (dt_nasc_intest) => ({ ...draft.value, dt_nasc_intest }))}
        ${this.input('profes_intest', 'mob.Cohv_Professione')}${this.input('luogo_nasc_intest', 'mob.Cohv_LuogoDiNascita')}
        ${this.province('prov_nasc_intest')}
      </div>
      <ion-toggle id="idContrIntResidDiversaDomicCheck" justify="space-between" .checked=${this.livesElsewhere}
        @ionChange=${({ target }: Ticked) => this.setElsewhere(target.checked)}>${text('mob.Cohv_ResidenzaDiversaDomicilio')}</ion-toggle>
      ${this.livesElsewhere ? html`
        <div class="fields">
          ${this.input('indir_resid_intest', 'mob.CD_Addr', true)}${this.input('localit_resid_intest', 'mob.CD_Localita', true)}
          ${this.input('CAP_resid_intest', 'mob.Cohv_CAP', true)}${this.province('prov_resid_intest', true)}
        </div>` : nothing}
      <ion-toggle id="idContrIntUgualeSogFat" justify="space-between" .checked=${isHolderBilled(draft.value)} @ionChange=${this.setBilled}>
        ${text('mob.Cohv_IntestUgualeFatturaz')}
      </ion-toggle>`;
  }

  private input(field: TextField, label: TextKey, isRequired = false): TemplateResult {
    return html`<ion-input class="field" label="${text(label)}${isRequired ? ' *' : ''}" label-placement="stacked" ${bind(draft, field)}></ion-input>`;
  }

  private province(field: 'prov_nasc_intest' | 'prov_resid_intest', isRequired = false): TemplateResult {
    return html`
      <select-field label="${text('mob.CD_Prov')}${isRequired ? ' *' : ''}" clearable .options=${this.provinces.map(({ sigla, des }) => [sigla, des])} ${bind(draft, field)}></select-field>`;
  }

  private setElsewhere(elsewhere: boolean): void {
    this.livesElsewhere = elsewhere;
    change(elsewhere ? { indir_resid_intest: null, localit_resid_intest: null, CAP_resid_intest: null, prov_resid_intest: null } : atHome(draft.value.dati_intest!));
  }

  private readonly setBilled = ({ target }: Ticked): Promise<void> => act(async () => {
    draft.value = target.checked ? withHolderBilled(draft.value) : withoutPayer(draft.value);
    if (target.checked) await removePhotos(photosOf(draft.value, 'FAT'));
  });
}
