import { signal } from '@preact/signals-core';
import { alertCircleOutline, searchOutline, trashOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { formatted } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { amount, icon, iconButton } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { choiceField } from '../../parts/fields.ts';
import { contractQuotaRow } from '../../quotas/parts/quota-row.ts';
import type { Quota } from '../../quotas/quotas.ts';
import { quotasForSale, quotasOfCustomers } from '../../quotas/search.ts';
import { isBought, isMandate, type QuotaRow } from '../../rules/contract.ts';
import { noChoices, noFilter } from '../../rules/quota-filter.ts';
import { withHotel, withOperation, withoutQuota, withQuota } from '../../rules/quotas.ts';
import { areTradable, hotelsForSale, hotelsForTrade } from '../../rules/setup.ts';
import { draft, reprice, setup } from '../draft.ts';
import { tellLost } from '../lost-quotas.ts';
import { takeOwner } from '../owner.ts';

/** The quotas that a contract is about: "A" those that are bought, "V" those that are traded in or sold again. */
@customElement('quotas-step')
export class QuotasStep extends View {
  @property() tipo_riga: QuotaRow['tipo_riga'] = 'A';
  private readonly filter = signal(noFilter);
  private readonly choices = signal(noChoices);

  private get isBought(): boolean {
    return isBought(this);
  }

  protected override render(): TemplateResult {
    const { righeAcq, righeVen } = draft.value;
    const { isBought } = this;
    const isPossible = isBought || (hotelsForTrade(draft.value, setup.value).length > 0 && areTradable(draft.value, setup.value));
    return html`<div class="panel-body">
      ${isBought ? this.operation() : nothing}
      ${isBought && isMandate(draft.value) ? nothing : html`
        <button type="button" class="btn" ?disabled=${!draft.value.operazione} @click=${this.search}>
          ${icon(searchOutline)}${text(isBought ? 'mob.Cohv_CercaDisponibilita' : 'mob.Cohv_CercaPermuta')}
        </button>
        <div class="card read">${(isBought ? righeAcq : righeVen).map(this.row)}</div>
        ${isPossible ? nothing : html`
          <p class="problem" role="alert">${icon(alertCircleOutline)}${text('mob.Cohv_PermutaNonPossibile')}</p>`}`}
    </div>`;
  }

  /** The operation stays as it is while there are quotas, because their prices depend on it. */
  private operation(): TemplateResult {
    const { tipo_vendita, operazione, righeAcq, righeVen } = draft.value;
    const options: Options = setup.value.operations.filter((each) => (each.tipo_vendita ?? 'C') === tipo_vendita)
      .map(({ cod_ope, descrizione }) => [cod_ope!, `${cod_ope} - ${descrizione}`]);
    return choiceField({
      id: 'idEditContrOperazSelect', label: text('mob.Cohv_Operazione'), value: operazione ?? '', options,
      set: righeAcq.length + righeVen.length > 0 ? undefined : (code) => reprice(withOperation(draft.value, String(code), setup.value)),
    });
  }

  private readonly row = (quota: QuotaRow): TemplateResult => contractQuotaRow(quota, html`
    ${amount(formatted(quota.prezzo), '€')}${iconButton(trashOutline, text('mob.Plan_Elimina'), () => this.cancellaRiga(quota))}`);

  private readonly cancellaRiga = (quota: QuotaRow): Promise<void> => attempt(async () => {
    if (!await askToDestroy(text('mob.G_Attenzione'), text('mob.Cohv_ConfermaEliminaRiga'), text('mob.CD_Cancella'))) return;
    reprice(withoutQuota(draft.value, quota, setup.value));
    await takeOwner(db);
  });

  /** Lets the user look for a quota. The hotel that he chooses for this is that of the contract, but once there are quotas only when he adds one. */
  private readonly search = ({ currentTarget }: Event): Promise<void> => attempt(async () => {
    const { tipo_riga, filter, choices, isBought } = this;
    const known = (isBought ? draft.value.hotel : draft.value.hotel_perm) ?? '';
    filter.value = { ...filter.value, hotel: known };
    const hotels = (isBought ? hotelsForSale : hotelsForTrade)(draft.value, setup.value);
    const wanted = {
      tipo_riga, hotels: hotels.map(({ cod, desc }) => [cod!, `${cod} - ${desc}`] as const),
      needsHotel: !isBought || draft.value.righeAcq.length > 0 || hotels.length < setup.value.hotels.length,
    };
    const asked = await open('idContrFiltroListini', { filter, choices, anchor: currentTarget as Element, wanted });
    const { hotel } = filter.value;
    const contract = withHotel(draft.value, tipo_riga, hotel, setup.value);
    if ((isBought ? contract.righeAcq : contract.righeVen).length === 0) reprice(contract);
    if (!asked) return;
    const heading = text(isBought ? 'mob.Cohv_CercaDisponibilita' : 'mob.Cohv_CercaPermuta');
    const source = (isBought ? quotasForSale : quotasOfCustomers)(db, filter.value, contract);
    const quota = await open('idEditContrHlvListPanel', { heading: `${heading} ${wanted.hotels.find(([cod]) => cod === hotel)?.[1] ?? ''}`, tipo_riga, source });
    if (quota) await this.add(quota);
  });

  private async add(quota: Quota): Promise<void> {
    reprice(withQuota(draft.value, this.tipo_riga, quota, setup.value));
    await takeOwner(db);
    const { righeAcq, righeVen, id_app } = draft.value;
    await tellLost(db, (this.isBought ? righeAcq : righeVen).slice(-1), id_app);
    if (this.isBought && !draft.value.cod_doc) throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} (3-A)`);
  }
}
