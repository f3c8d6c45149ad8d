import { searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { text, type TextKey } from '#base/texts.ts';
import { attempt } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/select-field.ts';
import { icon } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { dayField, switchField, textField } from '../../parts/fields.ts';
import { isMandate } from '../../rules/contract.ts';
import {
  atHome, isHolderBilled, livesThere, partyIn, withDocument, withHolder, withHolderBilled, withoutPayer, withPayer, type DocumentField, type Role,
} from '../../rules/parties.ts';
import { change, draft, setup } from '../draft.ts';
import { partyCard } from './party-card.ts';
import { partyPhotos } from './party-photos.ts';

type TextField = 'profes_intest' | 'luogo_nasc_intest' | 'indir_resid_intest' | 'localit_resid_intest' | 'CAP_resid_intest';

/** A party of the contract: who it is, the photos of the identity document, and what only the contract knows about it. */
@customElement('party-step')
export class PartyStep extends View {
  @property() party: Role = 'INT';
  /** Whether the holder lives elsewhere than the address book says. */
  @state() private livesElsewhere = !livesThere(draft.value);

  protected override render(): TemplateResult {
    const { party } = this;
    const person = partyIn(draft.value, party);
    const edit = (): void => void attempt(() => open('idContrHlvEditDatiSog', { party }));
    return html`
      <div class="columns">
        <section class="panel-body">
          ${isMandate(draft.value) ? nothing : html`
            <button type="button" class="btn" id="idEditContrIntestCercaButton" @click=${this.search}>
              ${icon(searchOutline)}${text(party === 'INT' ? 'mob.Cohv_CercaIntestatari' : 'mob.Cohv_CercaSoggettFatturaz')}
            </button>`}
          ${person ? partyCard(person, setup.value, edit) : nothing}
        </section>
        ${person ? html`
          <section class="panel-body">
            ${partyPhotos(party)}
            ${isMandate(draft.value) ? nothing : html`${this.identityDocument()}${party === 'INT' ? this.holder() : nothing}`}
          </section>` : nothing}
      </div>`;
  }

  private readonly search = (): Promise<void> => attempt(async () => {
    const { party } = this;
    const person = await open('idEditContrHlvIntestPanel', { party });
    if (!person) return;
    draft.value = (party === 'INT' ? withHolder : withPayer)(draft.value, person);
    this.livesElsewhere = false;
  });

  private identityDocument(): TemplateResult {
    const suffix = this.party === 'INT' ? 'intest' : 'sogfat';
    const set = (field: DocumentField) => (value: string | number | null): void => { draft.value = withDocument(draft.value, this.party, field, value); };
    const written = (field: Exclude<DocumentField, 'dt_ril_doc_id'>, label: TextKey): TemplateResult =>
      textField({ label: text(label), value: draft.value[`${field}_${suffix}`] ?? '', set: set(field) });
    return html`
      <div class="fields">
        ${written('tipo_doc_id', 'mob.Cohv_TipoDocIdentita')}${written('num_doc_id', 'mob.Cohv_NumeroDocIdentita')}${written('rilasc_doc_id', 'mob.Cohv_RilasciatoDa')}
        ${pastDay('mob.Cohv_InData', draft.value[`dt_ril_doc_id_${suffix}`], set('dt_ril_doc_id'))}
      </div>`;
  }

  /** What only the holder is asked for. */
  private holder(): TemplateResult {
    const needsProvince = setup.value.hasProvince(draft.value.dati_intest!.nazione);
    return html`
      <h3 class="section"><strong>${text('mob.Cohv_AltriDatiAnagrafici')}</strong></h3>
      <div class="fields">
        ${pastDay('mob.Cohv_DataDiNascita', draft.value.dt_nasc_intest, (dt_nasc_intest) => change({ dt_nasc_intest }))}
        ${input('profes_intest', text('mob.Cohv_Professione'))}${input('luogo_nasc_intest', text('mob.Cohv_LuogoDiNascita'))}
        ${this.province('prov_nasc_intest', text('mob.CD_Prov'))}
      </div>
      ${switchField({
        id: 'idContrIntResidDiversaDomicCheck', label: text('mob.Cohv_ResidenzaDiversaDomicilio'), value: this.livesElsewhere,
        set: (elsewhere) => this.setElsewhere(elsewhere),
      })}
      ${this.livesElsewhere ? html`
        <div class="fields">
          ${input('indir_resid_intest', `${text('mob.CD_Addr')} *`)}${input('localit_resid_intest', `${text('mob.CD_Localita')} *`)}
          ${input('CAP_resid_intest', `${text('mob.Cohv_CAP')} *`)}${this.province('prov_resid_intest', `${text('mob.CD_Prov')}${needsProvince ? ' *' : ''}`)}
        </div>` : nothing}
      ${switchField({
        id: 'idContrIntUgualeSogFat', label: text('mob.Cohv_IntestUgualeFatturaz'), value: isHolderBilled(draft.value),
        set: (isBilled) => { draft.value = (isBilled ? withHolderBilled : withoutPayer)(draft.value); },
      })}`;
  }

  private province(field: 'prov_nasc_intest' | 'prov_resid_intest', label: string): TemplateResult {
    return html`<select-field label=${label} clearable .options=${setup.value.provinces.map(({ sigla, des }) => [sigla, des])} ${bind(draft, field)}></select-field>`;
  }

  private setElsewhere(elsewhere: boolean): void {
    this.livesElsewhere = elsewhere;
    change(elsewhere ? { indir_resid_intest: null, localit_resid_intest: null, CAP_resid_intest: null, prov_resid_intest: null } : atHome(draft.value.dati_intest!));
  }
}

const input = (field: TextField, label: string): TemplateResult =>
  html`<ion-input class="field" label=${label} label-placement="stacked" ${bind(draft, field)}></ion-input>`;

const pastDay = (label: TextKey, value: number | null | undefined, set: (day: number | null) => void): TemplateResult =>
  dayField({ label: text(label), clearable: true, value: value ?? null, max: Date.now(), set });
