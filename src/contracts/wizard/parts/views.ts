// The steps of the wizard by number.
import { html, type TemplateResult } from 'lit';
import type { TextKey } from '#base/texts.ts';
import './authorisations-step.ts';
import './completion-step.ts';
import './consents-step.ts';
import './papers-step.ts';
import './party-step.ts';
import './plan-step.ts';
import './quotas-step.ts';
import './resolution-step.ts';
import './summary-step.ts';

interface StepView {
  heading(isMandate: boolean): TextKey;
  view(): TemplateResult;
  /** The label of the contract's total at the foot of the page. */
  total?(isMandate: boolean): TextKey;
}

export const views: Readonly<Record<number, StepView>> = {
  1: {
    heading: (isMandate) => (isMandate ? 'mob.Cohv_CheOperazioneVuoiFare' : 'mob.Cohv_CosaVuoiAcquistare'),
    view: () => html`<quotas-step tipo_riga="A"></quotas-step>`,
  },
  2: { heading: () => 'mob.Cohv_CosaVuoiPermutare', view: () => html`<quotas-step tipo_riga="V"></quotas-step>` },
  3: {
    heading: () => 'mob.Cohv_Riepilogo', view: () => html`<summary-step></summary-step>`,
    total: (isMandate) => (isMandate ? 'mob.Cohv_Totale' : 'mob.Cohv_TotaleDaPagare'),
  },
  4: { heading: () => 'mob.Cohv_Pagamenti', view: () => html`<plan-step></plan-step>`, total: () => 'mob.Cohv_TotaleImporto' },
  5: { heading: () => 'mob.Cohv_DatiIntestatario', view: () => html`<party-step party="INT"></party-step>` },
  6: { heading: () => 'mob.Cohv_DatiSoggettoFatturaz', view: () => html`<party-step party="FAT"></party-step>` },
  7: { heading: () => 'mob.Cohv_Autorizzazioni', view: () => html`<authorisations-step></authorisations-step>` },
  8: { heading: () => 'mob.Cohv_Consensi', view: () => html`<consents-step></consents-step>` },
  9: { heading: () => 'mob.Cohv_AccordoDiRisoluzione', view: () => html`<resolution-step></resolution-step>` },
  10: { heading: () => 'mob.Cohv_Papers', view: () => html`<papers-step></papers-step>` },
  11: { heading: () => 'mob.Cohv_CompletamentoDati', view: () => html`<completion-step></completion-step>` },
};
