import { exitOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { formatted } from '#base/amount.ts';
import { text, type TextKey } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { pageHead } from '#ui/page-head.ts';
import { amount, icon, steps } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { ContractData } from '../../rules/contract.ts';
import { checkNextAbilitato, DOCUMENTS, roadOf } from '../../rules/road.ts';
import { draft, setup } from '../draft.ts';
import '../parts/authorisations-step.ts';
import '../parts/completion-step.ts';
import '../parts/consents-step.ts';
import '../parts/papers-step.ts';
import '../parts/party-step.ts';
import '../parts/plan-step.ts';
import '../parts/quotas-step.ts';
import '../parts/resolution-step.ts';
import '../parts/summary-step.ts';
import { saveDraft } from '../save.ts';
import { goBack, goOn } from '../steps.ts';

declare global {
  interface Elements { idEditContrHlv: ContractWizard }
}

/** The wizard in which a contract or mandate is drawn up. The device's back button doesn't leave it. */
@screen('idEditContrHlv')
export class ContractWizard extends Screen<{ readonly isNew: boolean }> {
  override mayLeave(): boolean {
    return false;
  }

  protected override render(): TemplateResult {
    const road = roadOf(draft.value, setup.value);
    const step = draft.value.step ?? 1;
    const isMandate = draft.value.tipo_vendita === 'M';
    const title = this.params.isNew ? (isMandate ? 'mob.Cohv_NuovoMandato' : 'mob.Cohv_NuovoContratto') : isMandate ? 'mob.Cohv_Mandato' : 'mob.Cohv_Contratto';
    const shown = views[step]!;
    return html`
      ${pageHead(text(title), {
        ids: { title: 'idEditContrHlvTitle' },
        start: html`<ion-button id="idEditContrHlvBackButton" aria-label=${text('mob.Doc_Esci')} @click=${this.leave}>${icon(exitOutline)}</ion-button>`,
      })}
      ${steps(text(shown.title(draft.value)), road.filter((each) => each <= step).length, road.length)}
      <ion-content>${shown.view()}</ion-content>
      <ion-footer><div class="panel-foot" id="idEditContrHlvButtonsContainer">
        ${shown.total ? html`<div class="totals"><div><span>${text(shown.total(draft.value))}</span>${amount(formatted(draft.value.tot_imp!), '€', 'total')}</div></div>` : nothing}
        ${step === road[0] ? nothing : html`
          <button type="button" class="btn" id="idContrHlvPrevStepButton" @click=${this.back}>${text('mob.Cohv_Indietro')}</button>`}
        <button type="button" class="btn main" id="idContrHlvNextStepButton" ?disabled=${!checkNextAbilitato(draft.value, setup.value)}
          @click=${() => act(() => goOn(db))}>${text('mob.Cohv_Avanti')}</button>
      </div></ion-footer>`;
  }

  /** Goes back. The documents must be made and signed again then, so the user is asked. */
  private readonly back = async (): Promise<void> => {
    if (draft.value.step === DOCUMENTS && !await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Cohv_IPdfSarannoRigenerati'))) return;
    await act(() => goBack(db));
  };

  /** Leaves the wizard. What can be saved is saved if the user wants it. */
  private readonly leave = async (): Promise<void> => {
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_ExitMessage'))) return;
    const { hotel, tipo_vendita, operazione, step = 1 } = draft.value;
    const canBeSaved = (hotel || tipo_vendita === 'M') && operazione && step! <= 10;
    if (canBeSaved && await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Cohv_VuoiSalvareContr'))) {
      await act(async () => {
        await saveDraft(db);
        this.close();
      });
    } else this.close();
  };
}

interface Step {
  title(contract: ContractData): TextKey;
  view(): TemplateResult;
  /** The label of the contract's total at the foot of the page. */
  total?(contract: ContractData): TextKey;
}

const views: Readonly<Record<number, Step>> = {
  1: {
    title: ({ tipo_vendita }) => (tipo_vendita === 'M' ? 'mob.Cohv_CheOperazioneVuoiFare' : 'mob.Cohv_CosaVuoiAcquistare'),
    view: () => html`<quotas-step tipo_riga="A"></quotas-step>`,
  },
  2: { title: () => 'mob.Cohv_CosaVuoiPermutare', view: () => html`<quotas-step tipo_riga="V"></quotas-step>` },
  3: {
    title: () => 'mob.Cohv_Riepilogo', view: () => html`<summary-step></summary-step>`,
    total: ({ tipo_vendita }) => (tipo_vendita === 'M' ? 'mob.Cohv_Totale' : 'mob.Cohv_TotaleDaPagare'),
  },
  4: { title: () => 'mob.Cohv_Pagamenti', view: () => html`<plan-step></plan-step>`, total: () => 'mob.Cohv_TotaleImporto' },
  5: { title: () => 'mob.Cohv_DatiIntestatario', view: () => html`<party-step party="INT"></party-step>` },
  6: { title: () => 'mob.Cohv_DatiSoggettoFatturaz', view: () => html`<party-step party="FAT"></party-step>` },
  7: { title: () => 'mob.Cohv_Autorizzazioni', view: () => html`<authorisations-step></authorisations-step>` },
  8: { title: () => 'mob.Cohv_Consensi', view: () => html`<consents-step></consents-step>` },
  9: { title: () => 'mob.Cohv_AccordoDiRisoluzione', view: () => html`<resolution-step></resolution-step>` },
  10: { title: () => 'mob.G_Documenti', view: () => html`<papers-step></papers-step>` },
  11: { title: () => 'mob.Cohv_CompletamentoDati', view: () => html`<completion-step></completion-step>` },
};
