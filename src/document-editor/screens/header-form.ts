import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { big, rounded } from '#base/amount.ts';
import { dayOf } from '#base/dates.ts';
import { discountsText, percent } from '#base/discounts.ts';
import { FieldFailure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { idP_isDOCST, idP_isMODIVA } from '#core/company/rights.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import { db } from '#database/db.ts';
import type { EnteredColumn } from '#documents/entered-column.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { choosesPeriod, firstDelivery, openFrom } from '#documents/rows/delivery.ts';
import { destinationOf } from '#documents/rules/destination.ts';
import { beginsWithDelivery, isDeliveredInSeason, orderDayIfOpen, plansDeliveries } from '#documents/rules/features.ts';
import { seasonsFor, withDelivery, withPayment, withUsualDelivery } from '#documents/rules/header-changes.ts';
import { refusedDelivery } from '#documents/rules/header-delivery.ts';
import { acceptedDiscount } from '#documents/rules/row-prices.ts';
import { seasonName } from '#documents/rules/seasons.ts';
import { NO_VAT, vatName } from '#documents/rules/vat.ts';
import { saveHeader } from '#documents/save-header.ts';
import { act } from '#ui/act.ts';
import { idOrd_openConfirm, tell } from '#ui/dialogs.ts';
import '#ui/fields/date-field.ts';
import '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import type { NumpadField } from '#ui/fields/numpad-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { pageHead } from '#ui/page-head.ts';
import type { Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back } from '#ui/stack.ts';
import { choicesFor, choosesPayment, type Choices } from '../choices.ts';
import { deleteDocument } from '../delete-document.ts';
import { identity, stateLine } from '../parts/document-summary.ts';
import { openDates } from '../rules/open-dates.ts';
import { numbered } from '../season.ts';

declare global {
  interface Elements { idTestaDocContainer: HeaderForm }
}

interface Select {
  readonly id: string;
  readonly label: TextKey;
  /** The member of the header that it shows. */
  readonly field: EnteredColumn | 'id_ese_stag';
  readonly options: Options;
  /** What the field says if there is nothing to choose. */
  readonly none?: string;
  readonly disabled?: boolean;
  readonly look?: 'long';
  readonly choose: (value: string) => unknown;
}

/** The form for the header of a document. It answers with the stored header. */
@screen('idTestaDocContainer')
export class HeaderForm extends FormScreen<DocumentHeader, DocumentHeader | 'deleted'> {
  @state() private header!: DocumentHeader;
  @state() private choices: Choices = { consignees: [], seasons: [], vat: [], payments: [], terms: [], hasRows: false };

  override async initialize(): Promise<void> {
    this.header = this.params;
    this.choices = await choicesFor(db, this.header);
    const { payments, terms, deliveries, seasons } = this.choices;
    const isInSeason = (dt_cons: number): boolean => seasonsFor({ ...this.header, dt_cons }, seasons, Date.now()).length > 0;
    const open = deliveries?.decadi.filter(({ data }) => (this.header.nuovoDoc ? isInSeason(data) : !refusedDelivery(this.header, data))); // a stored one keeps its season
    this.header = { ...this.header, aggiornaDtConsRighe: false, cod_decade: deliveries?.cod_decadi ?? null, decadi: open ?? [] };
    this.header = withUsualDelivery(this.header, openFrom(this.header), open);
    if (!this.header.cod_pag && choosesPayment() && payments[0]) this.header = withPayment(this.header, payments[0], terms);
    await this.settleSeason();
  }

  protected override entries(): unknown {
    return this.header;
  }

  override unsaved(): boolean {
    return this.header.nuovoDoc || super.unsaved();
  }

  /** The first day on which goods can be delivered, if the company plans deliveries. */
  private get first(): number | undefined {
    return plansDeliveries(this.header) ? firstDelivery(this.header) : undefined;
  }

  private readonly change = (change: Partial<DocumentHeader>): void => { this.header = { ...this.header, ...change }; };

  protected override render(): TemplateResult {
    const { header } = this;
    return html`
      ${pageHead(text(header.nuovoDoc ? 'mob.Doc_NuovoDoc' : 'mob.Doc_ModTesta'))}
      <div class="scroll">
        ${stateLine(header)}
        <dl class="values facts">${identity(header)}</dl>
        <div class="panel-body"><div class="fields">${this.destination()}${this.season()}${this.delivery()}${this.payment()}${this.references()}${this.discounts()}${this.rest()}</div></div>
      </div>
      <footer class="foot"><div class="panel-foot" id="idEditTestaBtnContainer">
        <button type="button" id="idEliminaTestaButton" class="btn danger" @click=${() => act(this.discard)}>${text('mob.Doc_Cancella')}</button>
        <button type="button" id="idNacondiTestaButton" class="btn" @click=${back}>${text('mob.Doc_Annulla')}</button>
        <button type="button" id="idEditDocSaveButton" class="btn main" @click=${() => act(this.save)}>${text('mob.Doc_Salva')}</button>
      </div></footer>`;
  }

  private select({ id, label, field, options, none = '', disabled = false, look, choose }: Select): TemplateResult {
    return html`
      <select-field id=${id} class=${look ?? ''} data-field=${field} label=${text(label)} .value=${live(this.header[field] ?? '')} .options=${options} .none=${none} ?disabled=${disabled}
        @ionChange=${({ target }: Changed<SelectField>) => act(async () => choose(String(target.value)))}></select-field>`;
  }

  private destination(): TemplateResult | typeof nothing {
    const { consignees } = this.choices;
    if (consignees.length === 0) return nothing;
    const name = ({ ragsoc_1, ragsoc_2, indirizzo, cap, localita, prov }: Choices['consignees'][number]): string =>
      [[ragsoc_1, ragsoc_2], [indirizzo, cap, localita, prov]].map((parts) => parts.filter(Boolean).join(' ')).filter(Boolean).join(' - ');
    return this.select({
      id: 'idTestaDocDest', label: 'mob.Doc_Destinazione', field: 'id_dest', look: 'long',
      options: [['', '-'], ...consignees.map((one) => [String(one.id_destinatario), name(one)] as const)],
      choose: (id) => this.change(destinationOf(consignees.find(({ id_destinatario }) => String(id_destinatario) === id))),
    });
  }

  private season(): TemplateResult {
    const { nuovoDoc, id_ese_stag, cod_ese_stag, des_ese_stag, dt_cons } = this.header;
    const { seasons } = this.choices;
    const usable = seasonsFor(this.header, seasons, Date.now());
    const lacksDate = beginsWithDelivery(this.header) && !dt_cons;
    return this.select({
      id: 'idTestaDocEsestag', label: 'mob.Doc_EseStag', field: 'id_ese_stag', disabled: !nuovoDoc || usable.length === 0, look: 'long',
      options: nuovoDoc ? usable.map((season) => [season.ide, seasonName(season)]) : [[id_ese_stag ?? '', [cod_ese_stag, des_ese_stag].filter(Boolean).join(' - ')]],
      none: seasons.length > 0 && !lacksDate ? text('mob.Doc_EseStagNonTrovato') : '', // none has the date of delivery
      choose: async (id) => { this.header = await numbered(db, this.header, usable.find(({ ide }) => ide === id)!); },
    });
  }

  private delivery(): TemplateResult {
    const { header, first } = this;
    const { dt_cons, DTCLC, nuovoDoc, decadi = [] } = header;
    if (choosesPeriod(header)) {
      return this.select({
        id: 'idTestaDocDecadeCons', label: 'mob.Doc_DataConsegna', field: 'dt_cons', options: openDates(decadi, dt_cons),
        choose: (day) => this.deliver(Number(day)),
      });
    }
    const thisYear = new Date().getFullYear();
    const orderDay = orderDayIfOpen(header);
    return html`
      <date-field id="idTestaDocDtCons" data-field="dt_cons" label=${text('mob.Doc_DataConsegna')} .value=${live(dt_cons)} ?clearable=${isDeliveredInSeason(header)}
        ?disabled=${hasStockByDate() && !nuovoDoc} ?today=${DTCLC === -1 || orderDay === dayOf(Date.now())}
        .min=${first === undefined ? new Date(thisYear, 0).getTime() : Math.min(first, orderDay ?? first)} .max=${new Date(thisYear + 10, 11, 31).getTime()}
        @ionChange=${({ target }: Changed<DateField>) => act(() => this.deliver(target.value))}></date-field>`;
  }

  private payment(): TemplateResult {
    const { payments, terms } = this.choices;
    const { pag_sco1, pag_sco2, pag_sco3 } = this.header;
    const discounts = discountsText([pag_sco1, pag_sco2, pag_sco3]);
    return html`
      ${this.select({
        id: 'idTestaDocPagam', label: 'mob.Doc_Pagamento', field: 'cod_pag', disabled: !choosesPayment(), options: payments.map(({ cdp, ddp }) => [cdp, `${cdp} - ${ddp}`]),
        choose: (code) => { this.header = withPayment(this.header, payments.find(({ cdp }) => cdp === code)!, terms); },
      })}
      ${discounts ? html`<span class="long" id="idTestaDocPagamSconti">${text('mob.Doc_scontiPag')}: <b>${discounts}</b></span>` : nothing}`;
  }

  private references(): TemplateResult {
    const input = (id: string, label: TextKey, field: EnteredColumn, length: number): TemplateResult => html`
      <ion-input id=${id} class="field" label-placement="stacked" label=${text(label)} maxlength=${length} .value=${live(this.header[field] ?? '')}
        @ionInput=${({ target }: Changed<HTMLIonInputElement>) => this.change({ [field]: target.value as string })}></ion-input>`;
    return html`${input('idTestaDocRifSogTxt', 'mob.Doc_RifSoggetto', 'rif_sogg', 255)}${input('idTestaDocSuff', 'mob.Doc_Suffisso', 'suff', 20)}`;
  }

  private discounts(): TemplateResult[] {
    return (['p_sco1', 'p_sco2', 'p_sco3'] as const).map((field, i) => {
      const shown = Number(percent(this.header[field]));
      const typed = ({ target }: Changed<NumpadField>): void => {
        const discount = acceptedDiscount(rounded(big(target.typed)));
        if (Number(discount) !== shown) this.change({ [field]: discount });
        else target.value = shown;
      };
      return html`
        <numpad-field id="idTestaDocSco${i + 1}" class="short" label=${text(`mob.Doc_Sconto${(i + 1) as 1 | 2 | 3}`)} unit="%" tipo="SCO"
          ?disabled=${!idP_isDOCST()} .value=${live(shown)} @ionChange=${typed}></numpad-field>`;
    });
  }

  /** VAT, warehouse and state. */
  private rest(): TemplateResult {
    const { vat } = this.choices;
    const { depositi, stato } = this.header;
    const codes = vat.toSorted((a, b) => Number(a.idi) - Number(b.idi)).map(({ idi }) => idi);
    const states = { P: text('mob.Doc_Provvisorio'), C: text('mob.Doc_Confermato') };
    return html`
      ${this.select({
        id: 'idTestaDocIva', label: 'mob.Doc_IVA', field: 'id_iva', disabled: !idP_isMODIVA(), options: [NO_VAT, ...codes].map((id) => [id, vatName(vat, id)]),
        choose: (id) => this.change({ id_iva: id, des_iva: vatName(vat, id) }),
      })}
      ${depositi.length > 1 ? this.select({
        id: 'idTestaDocDeposito', label: 'mob.Doc_Deposito', field: 'cod_dep', options: depositi.map(({ cod, desc }) => [cod, desc]),
        choose: (cod_dep) => this.change({ cod_dep, des_dep: depositi.find(({ cod }) => cod === cod_dep)!.desc }),
      }) : nothing}
      ${this.select({
        id: 'idTestaDocStato', label: 'mob.Doc_Stato', field: 'stato', options: Object.entries(stato in states ? states : { ...states, [stato]: stato === 'T' ? text('mob.Doc_Trasferito') : `${stato} ---` }),
        choose: (stato) => this.change({ stato }),
      })}`;
  }

  /** Changes the delivery date. An impossible one is replaced by the nearest possible one. */
  private async deliver(chosen: number | null): Promise<void> {
    await this.begun; // otherwise a quick user is not asked about the rows
    const refused = chosen && !choosesPeriod(this.header) && refusedDelivery(this.header, chosen, this.first);
    if (refused) await tell(refused.message);
    const day = refused ? refused.instead : chosen;
    const follow = day !== null && this.choices.hasRows && await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Doc_VariareDtConsRighe'));
    this.header = { ...withDelivery(this.header, day), aggiornaDtConsRighe: follow }; // the last answer counts
    await this.settleSeason();
  }

  /** Puts a new document into its season if there is only one. */
  private async settleSeason(): Promise<void> {
    const [season, ...others] = seasonsFor(this.header, this.choices.seasons, Date.now());
    if (this.header.nuovoDoc && !this.header.id_ese_stag && season && others.length === 0) this.header = await numbered(db, this.header, season);
  }

  private readonly save = async (): Promise<void> => {
    await this.begun; // otherwise a quick tap would find the usual payment and season missing
    const { cod_pag, id_ese_stag, dt_cons, depositi, cod_dep, CDEST, id_dest } = this.header;
    const mayAsk = CDEST === 'S' && !id_dest && this.choices.consignees.length > 0;
    const missing = Object.entries({ id_ese_stag, dt_cons: !isDeliveredInSeason(this.header) || dt_cons, cod_pag, cod_dep: depositi.length === 0 || cod_dep }).find(([, value]) => !value);
    if (missing) throw new FieldFailure(text('mob.Doc_CampiMancantiAlert'), missing[0]);
    if (mayAsk && !await idOrd_openConfirm('', text('mob.Doc_NessunDestSelConferma'))) return;
    this.close(this.unsaved() ? await saveHeader(db, this.header, this.params) : this.header); // what only the form proposes need not be sent
  };

  private readonly discard = async (): Promise<void> => {
    if (await deleteDocument(db, this.header)) this.close('deleted');
  };
}
