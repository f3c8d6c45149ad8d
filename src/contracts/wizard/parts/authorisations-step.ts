import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { ref } from 'lit/directives/ref.js';
import { formatted } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { idControll_CheckIbanFunc } from '#base/tax-codes.ts';
import { text, type TextKey } from '#base/texts.ts';
import { bind } from '#ui/bind.ts';
import { markField } from '#ui/field-fault.ts';
import { value, type Changed } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import { choiceField, switchField } from '../../parts/fields.ts';
import { hasTransfers, needsBankData } from '../../rules/bank.ts';
import { isMandate, type QuotaRow } from '../../rules/contract.ts';
import { withPact, withQuotaInPact } from '../../rules/pact.ts';
import { offersPromotion } from '../../rules/promotion.ts';
import { change, draft } from '../draft.ts';

/** What the customer authorises the company to do, and the account that it needs for this. */
@customElement('authorisations-step')
export class AuthorisationsStep extends View {
  /** The IBAN as it is typed. Only a valid one is taken. */
  @state() private iban = '';

  override initialize(): void {
    const { iban, dban, dati_sogfat, patto_riacq, righeAcq } = draft.value;
    this.setIban(iban?.trim() || dati_sogfat?.iban || '');
    change({ dban: dban?.trim() || dati_sogfat?.dban || null });
    if (patto_riacq === 'P' && righeAcq.length === 1) draft.value = withPact(draft.value, patto_riacq); // the ticked quota may have been removed
  }

  private setIban(iban: string): void {
    this.iban = iban;
    change({ iban: idControll_CheckIbanFunc(iban) ? iban : null });
  }

  protected override render(): TemplateResult {
    const { nr_doc_web, dt_ord } = draft.value;
    return html`
      <div class="columns">
        <section class="panel-body">
          <dl class="values card">
            ${value(text('mob.Cohv_NumeroContratto'), nr_doc_web)}${value(text('mob.Cohv_DataStipula'), dt_ord ? dateText(dt_ord) : '')}
          </dl>
          ${this.input('luogo', 'mob.Plan_Luogo')}
          ${isMandate(draft.value) ? nothing : this.toggle('taa_con_rid', 'mob.Cohv_TariffaAlberghieraConRID')}
          ${hasTransfers(draft.value) ? this.toggle('risc_bonifico', 'mob.Cohv_AutorizzoRiscossioneBonifico') : nothing}
          ${offersPromotion(draft.value) ? this.toggle('promo_SN', 'mob.Cohv_GeneraPromozioneCommerciale') : nothing}
          ${draft.value.cod_patto_riacq ? this.pact() : nothing}
        </section>
        ${needsBankData(draft.value) ? html`<section class="panel-body">${this.bank()}</section>` : nothing}
      </div>`;
  }

  private toggle(field: 'taa_con_rid' | 'risc_bonifico' | 'promo_SN', label: TextKey): TemplateResult {
    return html`<ion-toggle justify="space-between" ${bind(draft, field)}>${text(label)}</ion-toggle>`;
  }

  private input(field: 'luogo' | 'dban' | 'swift' | 'agenzia' | 'indir_banca', label: TextKey, isRequired = false): TemplateResult {
    return html`<ion-input class="field" label="${text(label)}${isRequired ? ' *' : ''}" label-placement="stacked" ${bind(draft, field)}></ion-input>`;
  }

  private pact(): TemplateResult {
    const { patto_riacq, righeAcq } = draft.value;
    const some = righeAcq.length > 0 ? [['P', text('mob.Cohv_Parziale')] as const] : []; // a mandate buys none that could be ticked
    const kinds = [['N', text('mob.G_No')], ['T', text('mob.Cohv_Totale')], ...some] as const;
    return html`
      ${choiceField({
        label: text('mob.Cohv_GeneraPattoRiacquisto'), value: patto_riacq || 'N', options: kinds, set: (kind) => { draft.value = withPact(draft.value, String(kind)); },
      })}
      ${patto_riacq === 'P' ? html`
        <h3 class="section">${text('mob.Cohv_QuotePerRisoluzione')}</h3>
        ${righeAcq.map((row) => quotaSwitch(row, righeAcq.length > 1))}` : nothing}`;
  }

  private bank(): TemplateResult {
    return html`
      <h3 class="section"><strong>${text('mob.Cohv_RiepilogoDatiBancari')}</strong></h3>
      <div class="fields">
        <ion-input id="idContrHlvRiepIBAN" class="field long" label="${text('mob.Rub_IBAN')} *" label-placement="stacked" autocapitalize="characters"
          .value=${live(this.iban)}
          @ionInput=${({ target }: Changed<HTMLIonInputElement>) => this.setIban(String(target.value).trim())}
          @ionBlur=${({ target }: Changed<HTMLIonInputElement>) => this.checkIban(target)} ${ref(this.checkIban)}></ion-input>
        ${this.input('dban', 'mob.Rub_NomeBanca', true)}${this.input('swift', 'mob.Cohv_CodiceSWIFT')}
        ${this.input('agenzia', 'mob.Cohv_Agenzia', true)}${this.input('indir_banca', 'mob.Cohv_IndirizzoBanca', true)}
      </div>`;
  }

  /** Marks a wrong IBAN, which can also come from the address book. */
  private readonly checkIban = (field?: Element): void => {
    if (field && this.iban && !draft.value.iban) markField(field as HTMLElement, text('mob.Rub_ibanError'));
  };
}

/** Whether the pact covers a quota. If there is only one, it does. */
function quotaSwitch(row: QuotaRow, isFree: boolean): TemplateResult {
  const [, room, period] = (row.cod_art ?? '').split('.');
  return switchField({
    label: `${text('mob.Cohv_NrCameraSigla')} ${room} - ${text('mob.Cohv_Periodo')} ${period} - ${formatted(row.prezzo)} €`, value: row.patto_riacq === 'S',
    set: isFree ? (isIncluded) => { draft.value = withQuotaInPact(draft.value, row, isIncluded); } : undefined,
  });
}
