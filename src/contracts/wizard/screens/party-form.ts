import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text, type TextKey } from '#base/texts.ts';
import type { Province } from '#contacts/prospects/places.ts';
import { capitalsIn, checkCodes, checkFilled, editsOf, entryOf, inCountry, provincesIn, trimmed, type Field } from '#contacts/prospects/rules/entry.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import type { Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back } from '#ui/stack.ts';
import { partyIn, type Role } from '../../rules/parties.ts';
import { draft, setup } from '../draft.ts';
import { saveParty } from '../save-party.ts';

declare global {
  interface Elements { idContrHlvEditDatiSog: PartyForm }
}

/** What the documents can't do without. */
const required = ['indirizzo', 'localita', 'nazione', 'provincia', 'cod_fisc', 'email', 'tel', 'cap'] as const;

/** Corrects the data that the address book has of a party. */
@screen('idContrHlvEditDatiSog')
export class PartyForm extends FormScreen<{ readonly party: Role }> {
  override readonly panel = true;
  override readonly firm = true;
  @state() private entry = entryOf();

  private get person(): NonNullable<ReturnType<typeof partyIn>> {
    return partyIn(draft.value, this.params.party)!;
  }

  override initialize(): void {
    this.entry = entryOf(this.person);
  }

  private get required(): Partial<Record<Field, TextKey>> {
    const asked = required.filter((field) => field !== 'provincia' || this.choices.length > 0);
    return Object.fromEntries(asked.map((field) => [field, 'mob.Doc_CampiMancantiAlert']));
  }

  private get choices(): readonly Province[] {
    return provincesIn(this.entry.nazione, setup.value.provinces);
  }

  protected override entries(): unknown {
    return this.entry;
  }

  protected override render(): TemplateResult {
    const { entry, person } = this;
    const isCustomer = person.tipo === 'S';
    return html`
      <header class="panel-head">
        <h2>${text(this.params.party === 'INT' ? 'mob.Cohv_ModificaDatiIntestatario' : 'mob.Cohv_ModificaDatiSogFat')}</h2>${person.rag_soc_ric}
      </header>
      <div class="panel-body"><div class="fields">
        ${this.input('idContrIntIndirizzo', 'indirizzo', text('mob.CD_Addr'), 'long')}
        ${this.input('idContrIntLocalita', 'localita', text('mob.CD_Localita'))}
        ${this.input('idContrIntCAP', 'cap', text('mob.Cohv_CAP'))}
        <select-field id="idContrIntNazione" label="${text('mob.Rub_naz')} *" .value=${entry.nazione} .options=${setup.value.countries.map(({ iso, des }) => [iso, des])}
          @ionChange=${({ target }: Changed<SelectField>) => { this.entry = inCountry(this.entry, String(target.value)); }}></select-field>
        <select-field id="idContrIntProvincia" label=${this.marked(text('mob.CD_Prov'), 'provincia')} clearable
          .options=${this.choices.map(({ sigla, des }) => [sigla, des])} ${bind(entry, 'provincia')}></select-field>
        ${this.input('idContrIntPIVA', 'piva', text('mob.CD_PIva'))}
        ${this.input('idContrIntCodFisc', 'cod_fisc', text('mob.Rub_Cod_Fiscale'), '', Boolean(person.cod_fisc))}
        ${this.input('idContrIntMail1', 'email', `${text('mob.CD_Email')} 1`)}
        ${this.input('idContrIntMail2', 'email2', `${text('mob.CD_Email')} 2`)}
        ${this.phone('idContrIntTel1', 'tel', `${text('mob.CD_Tel')} 1 *`)}
        ${this.phone('idContrIntTel2', 'tel2', `${text('mob.CD_Tel')} 2`)}
        ${this.phone('idContrIntCellFax', 'cell', text(isCustomer ? 'mob.CD_Fax' : 'mob.CD_Cell'))}
        ${this.input('idContrIntIBAN', 'iban', text('mob.Rub_IBAN'), 'long')}
        ${person.tipo === 'P' ? nothing : this.input('idContrIntNomeBanca', 'dban', text('mob.Rub_NomeBanca'), 'long')}
      </div></div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${back}>${text('mob.Doc_Annulla')}</button>
        <button type="button" class="btn main" @click=${() => act(() => this.save())}>${text('mob.Doc_Salva')}</button>
      </footer>`;
  }

  private marked(label: string, field: Field): string {
    return this.required[field] ? `${label} *` : label;
  }

  private input(id: string, field: Field, label: string, look = '', readonly = false): TemplateResult {
    return html`
      <ion-input id=${id} class="field ${look}" type=${field.startsWith('email') ? 'email' : 'text'} label=${this.marked(label, field)} label-placement="stacked"
        autocapitalize=${capitalsIn(field)} ?readonly=${readonly} ${bind(this.entry, field)}></ion-input>`;
  }

  private phone(id: string, field: Field, label: string): TemplateResult {
    return html`<numpad-field id=${id} tipo="TEL" label=${label} ${bind(this.entry, field)}></numpad-field>`;
  }

  private async save(): Promise<void> {
    if (this.unsaved()) {
      const entry = trimmed(this.entry);
      checkFilled(entry, this.required);
      checkCodes(editsOf(this.person, entry), entry);
      await saveParty(db, this.params.party, entry);
    }
    this.close();
  }
}
