import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { momentText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { isAttivoContrattiHlv } from '#core/company/modules.ts';
import { db } from '#database/db.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import { markField } from '#ui/field-fault.ts';
import '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { pageHead } from '#ui/page-head.ts';
import type { Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back } from '#ui/stack.ts';
import { currentKey } from '../../current-key.ts';
import { idRubr_caricaInStoreContactList } from '../../listed.ts';
import type { Person } from '../../person.ts';
import { referenceCustomers, type ReferenceCustomer } from '../../reference-customers.ts';
import { idRubr_getAnagrafica } from '../../subject.ts';
import { syncedAt } from '../../synced.ts';
import { readTerms } from '../../terms.ts';
import { countries, provinces, type Country, type Province } from '../places.ts';
import { removeProspect } from '../remove.ts';
import { asPerson, capitalsIn, checkFilled, checks, entryOf, inCountry, isPerson, provincesIn, requiredFields, trimmed, type Field, type FormKind } from '../rules/entry.ts';
import { idP_salvaProspect } from '../save.ts';
import { idP_spedisciProspectToMrv } from '../send.ts';

declare global {
  interface Elements { idProspectPanel: ProspectForm }
}

/** The form for a new prospect, for the new holder of a contract, and for changes to a prospect. */
@screen('idProspectPanel')
export class ProspectForm extends FormScreen<Exclude<FormKind, 'change'> | Person> {
  @state() private entry = entryOf();
  @state() private countries: readonly Country[] = [];
  @state() private provinces: readonly Province[] = [];
  @state() private references: readonly ReferenceCustomer[] = [];
  /** The id of the chosen reference customer, and of the one that the prospect had before. */
  @state() private reference = '';
  private formerReference = '';
  @state() private synced = 0;

  private get person(): Person | undefined {
    return typeof this.params === 'string' ? undefined : this.params;
  }

  private get kind(): FormKind {
    return typeof this.params === 'string' ? this.params : 'change';
  }

  private get required(): ReturnType<typeof requiredFields> {
    return requiredFields(this.kind, isAttivoContrattiHlv(), this.choices.length > 0);
  }

  private get choices(): readonly Province[] {
    return provincesIn(this.entry.nazione, this.provinces);
  }

  override async initialize(): Promise<void> {
    const { person } = this;
    if (person) this.entry = entryOf(person);
    [this.countries, this.provinces, this.references] = await Promise.all([countries(), provinces(), referenceCustomers()]);
    const ids = this.references.map(({ ids }) => String(ids));
    if (this.kind === 'new' && ids.length === 1) this.reference = ids[0]!;
    if (!person) return;
    const { idsgg } = await readTerms(db, person.id_az_mrv!, 'P', person.id_qel);
    this.formerReference = this.reference = ids.find((id) => id === String(idsgg)) ?? '';
    this.synced = await syncedAt(db, person, '_RUBR');
  }

  protected override entries(): unknown {
    return [this.entry, this.reference];
  }

  protected override render(): TemplateResult {
    const { person } = this;
    return html`
      ${pageHead(text('mob.Doc_Prospect'), { ids: { back: 'buttonBackContact' } })}
      <div class="scroll">
        ${person ? this.times(person) : nothing}
        <div class="panel-body"><div class="fields">${this.identity()}${this.contacts()}</div></div>
      </div>
      <footer class="foot"><div class="panel-foot">
        ${person ? html`<button type="button" id="IdEliminaProspect" class="btn danger" @click=${this.discard}>${text('mob.Doc_Cancella')}</button>` : nothing}
        <button type="button" id="buttonAnnullaProspect" class="btn" @click=${back}>${text('mob.Doc_Annulla')}</button>
        <button type="button" id="idProspectToBeSend" class="btn" @click=${() => this.salvaProspect(true)}>${text('mob.Doc_Invia')}</button>
        <button type="button" id="buttonAddProspect" class="btn main" @click=${() => this.salvaProspect(false)}>${text('mob.Doc_Salva')}</button>
      </div></footer>`;
  }

  /** When the prospect was last changed and last synchronised. */
  private times({ whenlog }: Person): TemplateResult {
    return html`
      <div class="states">
        ${whenlog ? html`<span id="idWhenLog">${text('mob.Rub_LastChange')} ${momentText(whenlog)}</span>` : nothing}
        <span id="idLabelOraProspect">${this.synced ? `${text('mob.G_SincroniaAl')} ${momentText(this.synced)}` : text('mob.G_SincMai')}</span>
      </div>`;
  }

  /** The fields for name, address and tax codes. */
  private identity(): TemplateResult {
    const names = isPerson(this.kind, isAttivoContrattiHlv())
      ? [text('mob.Rub_Nome'), text('mob.Rub_Cognome')] as const
      : [`${text('mob.CD_RagSoc')} 1`, `${text('mob.CD_RagSoc')} 2`] as const;
    return html`
      ${this.input('labelRagSoc1', 'rag_soc_1', names[0], 'long')}
      ${this.input('labelRagSoc2', 'rag_soc_2', names[1], 'long')}
      ${this.input('labelIndirizzo', 'indirizzo', text('mob.CD_Addr'), 'long')}
      ${this.input('labelLocalita', 'localita', text('mob.CD_Localita'))}
      ${this.input('labelCAP', 'cap', text('mob.CD_CAP'))}
      <select-field id="fieldnazionalita" label=${text('mob.Rub_naz')} clearable .value=${this.entry.nazione}
        .options=${this.countries.map(({ iso, des }) => [iso, des])} @ionChange=${this.changeCountry}></select-field>
      <select-field id="fieldProvincia" label=${this.marked(text('mob.CD_Prov'), 'provincia')} clearable
        .options=${this.choices.map(({ sigla, des }) => [sigla, des])} ${bind(this.entry, 'provincia')}></select-field>
      ${this.input('labelPartitaIva', 'piva', text('mob.CD_PIva'))}
      ${this.input('labelCodFiscale', 'cod_fisc', text('mob.Rub_Cod_Fiscale'))}`;
  }

  /** The fields for mail addresses and phone numbers, and the remaining ones. */
  private contacts(): TemplateResult {
    const { entry, kind, reference, references } = this;
    return html`
      ${this.input('emailEmail', 'email', `${text('mob.CD_Email')} 1`, '', 'email')}
      ${this.input('emailEmail2', 'email2', `${text('mob.CD_Email')} 2`, '', 'email')}
      ${this.phone('numberNumeroCel', 'cell', text('mob.Rub_Mobile'))}
      ${this.phone('numberNumeroFax', 'fax', text('mob.CD_Fax'))}
      ${this.phone('numberNumeroTel1', 'tel', `${text('mob.CD_Tel')} 1`)}
      ${this.phone('numberNumeroTel2', 'tel2', `${text('mob.CD_Tel')} 2`)}
      ${this.input('labelIban', 'iban', text('mob.Rub_IBAN'), 'long')}
      <select-field id="idProspSogRifSelect" class="long" label=${`${text('mob.Rub_SogRiferimento')}${kind === 'new' ? ' *' : ''}`} clearable
        ?hidden=${references.length === 0} .value=${reference} .options=${namesOf(references)}
        @ionChange=${({ target }: Changed<SelectField>) => { this.reference = String(target.value); }}></select-field>
      <label class="field long">
        <span class="label">${text('mob.Rub_Note')}</span>
        <textarea id="idNote" rows="4" .value=${entry.note}
          @input=${({ target }: Changed<HTMLTextAreaElement>) => { this.entry = { ...entry, note: target.value }; }}></textarea>
      </label>`;
  }

  private marked(label: string, field: Field): string {
    return this.required[field] ? `${label} *` : label;
  }

  private input(id: string, field: Field, label: string, look = '', type: 'text' | 'email' = 'text'): TemplateResult {
    return html`
      <ion-input id=${id} class="field ${look}" type=${type} label=${this.marked(label, field)} label-placement="stacked" autocapitalize=${capitalsIn(field)}
        @ionBlur=${this.checkCode} ${bind(this.entry, field)}></ion-input>`;
  }

  private phone(id: string, field: Field, label: string): TemplateResult {
    return html`<numpad-field id=${id} tipo="TEL" label=${this.marked(label, field)} ${bind(this.entry, field)}></numpad-field>`;
  }

  private readonly changeCountry = (event: Changed<SelectField>): void => {
    this.entry = inCountry(this.entry, String(event.target.value));
  };

  /** Warns of a wrong code as soon as its field is left. The save refuses it. */
  private checkCode({ currentTarget }: Event): void {
    const input = currentTarget as HTMLIonInputElement;
    const field = input.dataset['field'] as Field;
    const check = checks[field];
    if (check) markField(input, check(trimmed(this.entry)[field], this.entry.nazione));
  }

  /** Stores the prospect, and sends it to the server if the user wants that. */
  private async salvaProspect(send: boolean): Promise<void> {
    await act(async () => {
      const entry = trimmed(this.entry);
      checkFilled(entry, this.required);
      if (send && !idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
      const prospect = await idP_salvaProspect(db, {
        changed: this.person, entry: isPerson(this.kind, isAttivoContrattiHlv()) ? asPerson(entry) : entry, reference: this.chosenReference(),
      });
      this.close();
      try {
        if (send) await idP_spedisciProspectToMrv(db, prospect);
      } finally {
        const { tipo, id } = currentKey({ tipo: 'P', id: prospect });
        if (this.kind !== 'contract') idRubr_caricaInStoreContactList(db, await idRubr_getAnagrafica(db, tipo, id, getIdDitta()));
      }
    }, text('mob.Load_InvioProspect'));
  }

  /** The reference customer to be stored: undefined when it stays the same, null when it is taken away. */
  private chosenReference(): ReferenceCustomer | null | undefined {
    if (this.reference === this.formerReference) return undefined;
    return this.references.find(({ ids }) => String(ids) === this.reference) ?? null;
  }

  private readonly discard = (): Promise<void> => act(async () => {
    if (!await askToDestroy(text('mob.G_Attenzione'), text('mob.Rub_DeleteProspect'), text('mob.Doc_Cancella'))) return;
    await removeProspect(db, this.person!).finally(() => this.close());
  });
}

const namesOf = (references: readonly ReferenceCustomer[]): Options =>
  references.map(({ ids, infocom: { codsog, rs1sog } }) => [String(ids), [codsog, rs1sog].filter(Boolean).join(' - ')] as const).toSorted(([, a], [, b]) => a.localeCompare(b));
