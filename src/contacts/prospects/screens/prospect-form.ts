import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { classMap } from 'lit/directives/class-map.js';
import { momentText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { isAttivoContrattiHlv } from '#core/modules.ts';
import { db } from '#database/db.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import '#ui/numpad-field.ts';
import { Screen, screen } from '#ui/screen.ts';
import '#ui/select-field.ts';
import type { Options, SelectField } from '#ui/select-field.ts';
import { back } from '#ui/stack.ts';
import { idRubr_caricaInStoreContactList } from '../../listed.ts';
import type { Person } from '../../person.ts';
import { referenceCustomers, type ReferenceCustomer } from '../../reference-customers.ts';
import { datiSog, infoComm } from '../../subject.ts';
import { syncedAt } from '../../synced.ts';
import { countries, provinces, type Country, type Province } from '../places.ts';
import { removeProspect } from '../remove.ts';
import { asPerson, checks, entryOf, faultIn, isPerson, requiredFields, trimmed, type Field, type FormKind } from '../rules/entry.ts';
import { idP_salvaProspect } from '../save.ts';
import { idP_spedisciProspectToMrv } from '../send.ts';

declare global {
  interface Elements { idProspectPanel: ProspectForm }
}

/** For a new prospect, one who is to hold a contract, or the subject, who is a prospect, to change him. */
@screen('idProspectPanel')
export class ProspectForm extends Screen<Exclude<FormKind, 'change'> | Person> {
  @state() private entry = entryOf();
  @state() private countries: readonly Country[] = [];
  @state() private provinces: readonly Province[] = [];
  @state() private references: readonly ReferenceCustomer[] = [];
  /** The id of the reference customer, and the one that the prospect has. */
  @state() private reference = '';
  private formerReference = '';
  @state() private synced = 0;
  /** What is wrong with the codes that were typed. */
  @state() private faults: Partial<Record<Field, string>> = {};

  private get person(): Person | undefined {
    return typeof this.params === 'string' ? undefined : this.params;
  }

  private get kind(): FormKind {
    return typeof this.params === 'string' ? this.params : 'change';
  }

  override async initialize(): Promise<void> {
    const { person } = this;
    if (person) this.entry = entryOf(person);
    [this.countries, this.provinces, this.references] = await Promise.all([countries(), provinces(), referenceCustomers()]);
    const own = person ? this.references.find(({ ids }) => String(ids) === String(infoComm.value?.idsgg)) : undefined;
    const only = this.kind === 'new' && this.references.length === 1 ? this.references[0] : undefined;
    this.formerReference = String(own?.ids ?? '');
    this.reference = String((own ?? only)?.ids ?? '');
    if (person) this.synced = await syncedAt(db, person, '_RUBR');
  }

  protected override render(): TemplateResult {
    const { person } = this;
    return html`
      <ion-header><ion-toolbar>
        <ion-buttons slot="start"><ion-back-button id="buttonBackContact" default-href="#" text="" @click=${back}></ion-back-button></ion-buttons>
        <ion-title>${text('mob.Doc_Prospect')}</ion-title>
      </ion-toolbar></ion-header>
      <ion-content>
        ${person ? this.times(person) : nothing}
        <div class="panel-body"><div class="fields">${this.fields()}</div></div>
      </ion-content>
      <ion-footer><div class="panel-foot">
        ${person ? html`<button type="button" id="IdEliminaProspect" class="btn danger" @click=${this.discard}>${text('mob.Doc_Cancella')}</button>` : nothing}
        <button type="button" id="buttonAnnullaProspect" class="btn" @click=${() => this.close()}>${text('mob.Doc_Annulla')}</button>
        <button type="button" id="idProspectToBeSend" class="btn" @click=${() => this.salvaProspect(true)}>${text('mob.Doc_Invia')}</button>
        <button type="button" id="buttonAddProspect" class="btn main" @click=${() => this.salvaProspect(false)}>${text('mob.Doc_Salva')}</button>
      </div></ion-footer>`;
  }

  /** When the prospect was last changed, and when he was last synchronised. */
  private times({ whenlog, id_qel }: Person): TemplateResult {
    const synced = id_qel! < 0 ? 0 : this.synced;
    return html`
      <div class="states">
        ${whenlog ? html`<span id="idWhenLog">${text('mob.Rub_LastChange')} ${momentText(whenlog)}</span>` : nothing}
        <span id="idLabelOraProspect">${synced ? `${text('mob.G_SincroniaAl')} ${momentText(synced)}` : text('mob.G_SincMai')}</span>
      </div>`;
  }

  private fields(): TemplateResult {
    const { entry, faults, kind, references } = this;
    const required = requiredFields(kind, isAttivoContrattiHlv());
    const marked = (label: string, field: Field): string => (required[field] ? `${label} *` : label);
    const input = (id: string, field: Field, label: string, look = '', type: 'text' | 'email' = 'text'): TemplateResult => html`
      <ion-input id=${id} class=${classMap({ field: true, [look]: !!look, 'ion-invalid': !!faults[field], 'ion-touched': !!faults[field] })} label=${marked(label, field)} label-placement="stacked"
        type=${type} error-text=${faults[field] || nothing} @ionBlur=${() => this.check(field)} ${bind(entry, field)}></ion-input>`;
    const phone = (id: string, field: Field, label: string): TemplateResult =>
      html`<numpad-field id=${id} tipo="TEL" label=${marked(label, field)} ${bind(entry, field)}></numpad-field>`;
    const names = isPerson(kind, isAttivoContrattiHlv())
      ? [text('mob.Rub_Nome'), text('mob.Rub_Cognome')] as const
      : [`${text('mob.CD_RagSoc')} 1`, `${text('mob.CD_RagSoc')} 2`] as const;
    return html`
      ${input('labelRagSoc1', 'rag_soc_1', names[0], 'long')}
      ${input('labelRagSoc2', 'rag_soc_2', names[1], 'long')}
      ${input('labelIndirizzo', 'indirizzo', text('mob.CD_Addr'), 'long')}
      ${input('labelLocalita', 'localita', text('mob.CD_Localita'))}
      ${input('labelCAP', 'cap', text('mob.CD_CAP'))}
      <select-field id="fieldnazionalita" label=${text('mob.Rub_naz')} clearable .value=${entry.nazione} .options=${this.countries.map(({ iso, des }) => [iso, des])}
        @ionChange=${this.changeCountry}></select-field>
      <select-field id="fieldProvincia" label=${marked(text('mob.CD_Prov'), 'provincia')} clearable .options=${this.provincesOfCountry()}
        ${bind(entry, 'provincia')}></select-field>
      ${input('labelPartitaIva', 'piva', text('mob.CD_PIva'))}
      ${input('labelCodFiscale', 'cod_fisc', text('mob.Rub_Cod_Fiscale'))}
      ${input('emailEmail', 'email', `${text('mob.CD_Email')} 1`, '', 'email')}
      ${input('emailEmail2', 'email2', `${text('mob.CD_Email')} 2`, '', 'email')}
      ${phone('numberNumeroCel', 'cell', text('mob.Rub_Mobile'))}
      ${phone('numberNumeroFax', 'fax', text('mob.CD_Fax'))}
      ${phone('numberNumeroTel1', 'tel', `${text('mob.CD_Tel')} 1`)}
      ${phone('numberNumeroTel2', 'tel2', `${text('mob.CD_Tel')} 2`)}
      ${input('labelIban', 'iban', text('mob.Rub_IBAN'), 'long')}
      <select-field id="idProspSogRifSelect" class="long" label=${`${text('mob.Rub_SogRiferimento')}${kind === 'new' ? ' *' : ''}`} clearable
        ?hidden=${references.length === 0} .value=${this.reference} .options=${namesOf(references)}
        @ionChange=${(event: Event & { target: SelectField }) => { this.reference = String(event.target.value); }}></select-field>
      <label class="field long"><span class="label">${text('mob.Rub_Note')}</span>
        <textarea id="idNote" rows="4" .value=${entry.note} @input=${(event: Event & { target: HTMLTextAreaElement }) => { this.entry = { ...this.entry, note: event.target.value }; }}></textarea>
      </label>`;
  }

  private provincesOfCountry(): Options {
    return this.provinces.filter(({ sig_stato }) => sig_stato === this.entry.nazione).map(({ sigla, des }) => [sigla, des]);
  }

  private readonly changeCountry = (event: Event & { target: SelectField }): void => {
    this.entry = { ...this.entry, nazione: String(event.target.value), provincia: '' };
  };

  /** Warns of a code that can't be right as soon as its field is left; the save refuses it. */
  private check(field: Field): void {
    const check = checks[field];
    if (check) this.faults = { ...this.faults, [field]: check(this.entry[field].trim()) };
  }

  /** Stores the prospect, and sends him if he is to be sent now. */
  private async salvaProspect(send: boolean): Promise<void> {
    await act(async () => {
      const [entry, contracts] = [trimmed(this.entry), isAttivoContrattiHlv()];
      const fault = faultIn(entry, requiredFields(this.kind, contracts));
      if (fault) throw new Failure(fault);
      if (send && !idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
      const prospect = await idP_salvaProspect(db, {
        id: this.person?.id, entry: isPerson(this.kind, contracts) ? asPerson(entry) : entry, reference: this.chosenReference(),
      });
      this.close();
      try {
        if (send) await idP_spedisciProspectToMrv(db, prospect);
      } finally {
        idRubr_caricaInStoreContactList(db, [datiSog.value!]);
      }
    }, text('mob.Load_InvioProspect'));
  }

  /** Null when he is to have none any longer. */
  private chosenReference(): ReferenceCustomer | null | undefined {
    return this.references.find(({ ids }) => String(ids) === this.reference) ?? (this.formerReference ? null : undefined);
  }

  private readonly discard = (): Promise<void> => act(async () => {
    if (await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Rub_DeleteProspect'))) await removeProspect(db, this.person!).finally(() => this.close());
  });
}

const namesOf = (references: readonly ReferenceCustomer[]): Options =>
  references.map(({ ids, infocom: { codsog, rs1sog } }) => [String(ids), `${codsog} - ${rs1sog}`] as const).toSorted(([, a], [, b]) => a.localeCompare(b));
