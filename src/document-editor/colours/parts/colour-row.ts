import { watch } from '@lit-labs/preact-signals';
import type { ReadonlySignal, Signal } from '@preact/signals-core';
import { addOutline, chevronDownOutline, chevronUpOutline, closeCircleOutline, copyOutline, trashOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { big, currencySign, formatted, plain, priceDecimals, type Amount } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { discountsText } from '#base/discounts.ts';
import { text, type TextKey } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { idP_isDOCPR, idP_isDOCSC } from '#core/company/rights.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import { db } from '#database/db.ts';
import type { Order } from '#documents/header.ts';
import { choosesPeriod, firstDelivery, isLimitedToStock } from '#documents/rows/delivery.ts';
import type { ColourDraft, ColourEntry, Movement } from '#documents/rows/draft.ts';
import { rowAmount } from '#documents/rules/amounts.ts';
import { discountsShown, hidesPrices, plansDeliveries } from '#documents/rules/features.ts';
import { acceptedDiscount } from '#documents/rules/row-prices.ts';
import { act } from '#ui/act.ts';
import { ask, idOrd_openConfirm } from '#ui/dialogs.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import { typeNumber, type NumpadField } from '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { amount, badge, icon, iconButton, picture, stock, type Changed } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import { openDates } from '../../rules/open-dates.ts';
import { datesOf, deliveredOn } from '../deliveries.ts';
import { availableOf, type Available, type Column } from '../rules/columns.ts';
import { canBeOrdered, cleared, clearedColour, hasFixedQuantities, mostOf, noOthers, typedAmount, withAnother, withCopy, withEntry, withQuantity } from '../rules/entries.ts';

const discounts = ['sco1', 'sco2', 'sco3', 'p4', 'p5', 'p6'] as const;

const rowOf = ({ prezzo, sco1, sco2, sco3, others = noOthers, qtaTot }: ColourEntry) =>
  ({ unitario: prezzo, p1: sco1, p2: sco2, p3: sco3, ...others, qta: qtaTot, qt2: null, tp_prezzo: 'P', cod_um2: null });

/** A colour of a row, with a cell for the quantity of each size. A tap on its head unfolds its price, delivery and what else can be done with it. */
@customElement('colour-row')
export class ColourRow extends View {
  @property({ attribute: false }) order!: Order;
  /** The article in all its colours. */
  @property({ attribute: false }) draft!: Signal<ColourDraft>;
  @property({ attribute: false }) entry!: ColourEntry;
  @property({ attribute: false }) columns: readonly Column[] = [];
  @property({ attribute: false }) image: ReadonlySignal<string> | undefined;
  /** The unit of the quantities. */
  @property() unit = '';
  @state() private unfolded = false;

  override async initialize(): Promise<void> {
    if (this.entry.selezionato) await this.turn();
  }

  protected override render(): TemplateResult {
    const [now, ...later] = hasStockByDate() ? availableOf(this.entry, this.columns) : [];
    return html`
      <section class="variant">
        ${this.head()}
        <div class="sizes">${this.columns.map((column, i) => this.cell(column, now?.quantities[i]))}</div>
        ${this.unfolded ? html`${later.map((step) => this.arrival(step))}${this.terms()}` : nothing}
      </section>`;
  }

  private head(): TemplateResult {
    const { cod_colore, des_colore, prezzo, cod_um, sco1, sco2, sco3, others, dt_cons } = this.entry;
    const header = this.order.value;
    const currency = currencySign(header.cod_div);
    const unit = cod_um && cod_um !== this.unit ? `/${cod_um}` : ''; // a colour in promotion may be sold by the box, and the others by the piece
    const price = hidesPrices(header) ? [] : [`${formatted(prezzo, priceDecimals.value)} ${currency}${unit} ${discountsText([sco1, sco2, sco3, others?.p4, others?.p5, others?.p6])}`.trim()];
    const date = plansDeliveries(header) && dt_cons ? [dateText(dt_cons)] : [];
    return html`
      <button type="button" class="variant-head" aria-expanded=${this.unfolded} @click=${this.turn}>
        ${cod_colore ? picture(this.image && watch(this.image), 'thumb') : nothing}
        <span class="row-text">
          ${cod_colore ? html`<strong class="row-title">${cod_colore} - ${des_colore}</strong>` : nothing}
          ${canBeOrdered(this.entry) ? html`<span class="row-line">${[...price, ...date].join(' · ')}</span>` : badge('bad', closeCircleOutline, text('mob.Doc_ArtNonOrd'))}
        </span>
        ${hidesPrices(header) ? nothing : amount(formatted(rowAmount(rowOf(this.entry))), currency)}
        ${icon(this.unfolded ? chevronUpOutline : chevronDownOutline)}
      </button>`;
  }

  /** Unfolding also finds the open dates of a period. If the date of a new colour is not one of them or, in a copy, is past, it changes. */
  private readonly turn = async (): Promise<void> => {
    this.unfolded = !this.unfolded;
    if (!this.unfolded) return;
    await this.updateComplete;
    this.querySelector('.variant')!.scrollIntoView({ block: 'nearest' });
    if (!(this.entry.nuovaRiga || choosesPeriod(this.order.value)) || !canBeOrdered(this.entry)) return;
    await act(async () => this.change(await datesOf(db, this.order.value, { article: this.draft.value.id_articolo, entry: this.entry })));
  };

  private cell({ size, title }: Column, available: Amount | 0 | undefined): TemplateResult {
    const { taglie, cod_colore } = this.entry;
    const quantity = taglie[size]?.qta;
    const decimals = Number(setting('DECQT'));
    const isFixed = quantity === undefined || hasFixedQuantities(this.entry);
    const shown = quantity === undefined ? '' : formatted(quantity, decimals);
    return html`
      <div>
        <button type="button" class="field" aria-label="${cod_colore} ${title} ${shown}" ?disabled=${isFixed} @click=${(event: Event) => this.typeQuantity(event, size, title)}>
          <span class="label">${title}</span> ${shown && amount(shown, '', big(quantity!).eq(0) ? '' : 'filled')}
        </button>
        ${available === undefined ? nothing : stock(formatted(available as Amount, decimals), '', big(available).gt(0))}
      </div>`;
  }

  private async typeQuantity(event: Event, size: string, title: string): Promise<void> {
    const before = this.entry.taglie[size]!.qta;
    const answer = await typeNumber({
      anchor: event.currentTarget as Element, label: [this.entry.cod_colore, title].filter(Boolean).join(' '), value: Number(before),
    });
    if (answer === undefined || big(answer).eq(big(before))) return;
    const typed = typedAmount(answer, Number(setting('DECQT')));
    const isLimited = isLimitedToStock(this.order.value) && this.entry.sn_sempre_ord !== 'S';
    const most = mostOf(this.entry, size);
    const isTooMuch = isLimited && big(typed).gt(big(most));
    this.draft.value = withQuantity(this.draft.value, this.entry, size, isTooMuch ? most : typed);
    if (isTooMuch) await ask('', `${text('mob.Doc_QtaInsTroppoAlta')} ( Max : ${plain(most)})`);
  }

  private arrival({ date, quantities }: Available): TemplateResult {
    return html`
      <p class="row-line">${text('mob.Doc_Rientro')} ${dateText(date!)}</p>
      <div class="sizes">${quantities.map((quantity) => amount(formatted(quantity as Amount, Number(setting('DECQT')))))}</div>`;
  }

  /** The terms of the colour, and the buttons for its rows. */
  private terms(): TemplateResult {
    const header = this.order.value;
    const { tp_movimento, cod_um } = this.entry;
    const word = text('mob.Doc_Omaggio');
    const movements = [['N', '-'], ['O', `${word} ${text('mob.Doc_Imp')}`], ['B', `${word} ${text('mob.Doc_ImpIva')}`]] as const;
    return html`
      <div class="fields">
        ${hidesPrices(header) ? nothing : this.number('prezzo', text('mob.Doc_Unitario'), `${currencySign(header.cod_div)}/${cod_um || this.unit}`, !idP_isDOCPR())}
        ${plansDeliveries(header) ? this.delivery() : nothing}
        ${idP_isDOCSC() ? html`
          ${discounts.slice(0, discountsShown(header)).map((key, i) => this.number(key, text('mob.Doc_Sconto1').replace('1', String(i + 1)), '%'))}
          <select-field label=${word} .value=${tp_movimento} .options=${movements}
            @ionChange=${({ target }: Changed<SelectField>) => this.change({ tp_movimento: target.value as Movement })}></select-field>` : nothing}
        <span class="choices">
          ${hasStockByDate() || !canBeOrdered(this.entry) ? nothing : html`
            ${iconButton(addOutline, text('mob.G_Add'), () => this.confirmed('mob.Doc_VuoiAggiungereRigaPerColoreAlert', withAnother), '')}
            ${iconButton(copyOutline, text('mob.Doc_DuplicaRiga'), () => this.confirmed('mob.Doc_VuoiDuplicareRigaAlert', withCopy), '')}`}
          ${canBeOrdered(this.entry) ? iconButton(trashOutline, text('mob.CD_Cancella'), this.clear, 'danger') : nothing}
        </span>
      </div>`;
  }

  private change(next: Partial<ColourEntry>): void {
    this.draft.value = withEntry(this.draft.value, this.entry, next);
  }

  private number(key: 'prezzo' | typeof discounts[number], label: string, unit: string, isFixed = false): TemplateResult {
    const decimals = key === 'prezzo' ? priceDecimals.value : 2;
    const { others = noOthers } = this.entry;
    const value = { ...this.entry, ...others }[key];
    const set = ({ target }: Changed<NumpadField>): void => {
      if (big(target.typed).eq(big(value))) return;
      const typed = typedAmount(target.typed, decimals);
      const next = { [key]: key === 'prezzo' ? typed : acceptedDiscount(typed) };
      this.change(key in others ? { others: { ...others, ...next } } : next);
    };
    return html`
      <numpad-field class=${key === 'prezzo' ? '' : 'short'} label=${label} unit=${unit} decimals=${key === 'prezzo' ? decimals : nothing}
        .value=${live(Number(value))} ?disabled=${isFixed} @ionChange=${set}></numpad-field>`;
  }

  private delivery(): TemplateResult {
    const { dt_cons = null, decadi = [] } = this.entry;
    const label = text('mob.Doc_DataConsegna');
    if (!choosesPeriod(this.order.value)) {
      return html`
        <date-field label=${label} .value=${live(dt_cons)} .min=${firstDelivery(this.order.value)} ?disabled=${hasStockByDate()}
          @ionChange=${({ target }: Changed<DateField>) => act(() => this.deliver(target.value!))}></date-field>`;
    }
    return html`
      <select-field label=${label} .value=${live(dt_cons ?? '')} .options=${openDates(decadi, dt_cons)}
        @ionChange=${({ target }: Changed<SelectField>) => act(() => this.deliver(Number(target.value)), text('mob.Load_CalcoloDecadi'))}></select-field>`;
  }

  private async deliver(date: number): Promise<void> {
    const first = firstDelivery(this.order.value);
    const isTooEarly = first !== undefined && date < first;
    if (isTooEarly) await ask('', `${text('mob.Doc_DataNonValida')} (Min: ${dateText(first)})`);
    this.change(await deliveredOn(db, this.order.value, { article: this.draft.value.id_articolo, entry: this.entry, date: isTooEarly ? first : date }));
  }

  private async confirmed(question: TextKey, next: (draft: ColourDraft, entry: ColourEntry) => ColourDraft): Promise<void> {
    if (await idOrd_openConfirm(text('mob.G_Attenzione'), text(question))) this.draft.value = next(this.draft.value, this.entry);
  }

  private readonly clear = (): Promise<void> => (hasStockByDate()
    ? this.confirmed('mob.Doc_VuoiCancellareRigaColAlert', clearedColour)
    : this.confirmed('mob.Doc_VuoiCancellareRigaAlert', cleared));
}
