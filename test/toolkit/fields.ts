import { addOutline, attachOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { markField } from '#ui/field-fault.ts';
import '#ui/fields/date-field.ts';
import '#ui/fields/masked-field.ts';
import '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import '#ui/fields/time-field.ts';
import { panelHead } from '#ui/page-head.ts';
import { amount, chip, iconButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { none } from './samples.ts';

declare global {
  interface Elements { toolkitPanel: ToolkitPanel; toolkitLowPanel: ToolkitLowPanel }
}

/** A form on a page. A save is refused. */
export const fields = (): TemplateResult => html`<div class="scroll">${form()}</div><footer class="foot">${foot()}</footer>`;

/** The same form in a panel in the middle of the page. */
@screen('toolkitPanel')
class ToolkitPanel extends Screen {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const head = panelHead(text('mob.Doc_InserisciRigo'), { about: 'TR18-2B', end: iconButton(attachOutline, text('mob.G_Allegati'), none) });
    return html`${head}${form()}${foot()}`;
  }
}

/** The same form in a panel at the bottom edge. The sum is in its head, because the keypad covers its foot. */
@screen('toolkitLowPanel')
class ToolkitLowPanel extends Screen {
  override readonly panel = true;
  override readonly low = true;

  protected override render(): TemplateResult {
    return html`<header class="panel-head"><h2>${text('mob.Doc_InserisciRigo')}</h2>${amount('484,79', '€', 'total')}</header>${form()}${foot()}`;
  }
}

function form(): TemplateResult {
  const figure = (label: string, figure: string, unit: string, look = ''): TemplateResult =>
    html`<numpad-field class=${look} tipo="SCO" label=${label} .value=${figure} unit=${unit} .sum=${look ? undefined : () => amount('484,79', '€')}></numpad-field>`;
  const discount = text('mob.Cohv_Sconto');
  return html`
    <div class="panel-body">
      <div class="fields">
        ${figure(text('mob.Doc_Quantita'), '3', 'PZ')}${figure(text('mob.Pra_Unitario'), '189.00', '€/PZ')}
        ${[1, 2, 3].map((n) => figure(`${discount} ${n}`, '5', '%', 'short'))}
        <select-field label=${text('mob.Doc_IVA')} clearable .value=${'22'} .options=${[['22', 'IVA 22%'], ['10', 'IVA 10%']]}></select-field>
        <date-field label=${text('mob.Doc_DataConsegna')} clearable .value=${new Date(2027, 0, 12).getTime()}></date-field>
        <time-field label=${text('mob.Att_OraInizio')} .value=${510}></time-field>
        <div class="field"><ion-toggle checked justify="space-between">${text('mob.Pra_InGaranziaRicambio')}</ion-toggle></div>
        <select-field disabled label=${text('mob.Doc_Deposito')} .value=${'1'} .options=${[['1', '01 - Sede']]}></select-field>
        <masked-field label="Password" .value=${'secret'}></masked-field>
        <ion-input class="field" label=${text('mob.CD_Addr')} label-placement="stacked" value="Via Emilia Ponente 118"></ion-input>
        <div class="field several long">
          <div><span class="label">${text('mob.Pra_Contatti')}</span><div class="chips">${['Anna Rossi', 'Marco Neri'].map((name) => chip(name, none, none))}</div></div>
          ${iconButton(addOutline, text('mob.G_Add'), none, '')}
        </div>
        <label class="field long"><span class="label">${text('mob.Doc_Note')}</span><textarea rows="2"></textarea></label>
      </div>
      <div class="line">
        ${figure(discount, '10', '%', 'part')}<button type="button" class="btn" @click=${refuse}>${text('mob.Doc_Salva')}</button>
        ${amount('19.800,00', '€')}
      </div>
    </div>`;
}

/** Marks the fields as after a refused save. */
function refuse({ currentTarget }: Event): void {
  const fields = (currentTarget as Element).closest('.panel-body')!.querySelectorAll<HTMLElement>('numpad-field:not(.short), select-field:not([disabled]), ion-input');
  for (const field of fields) markField(field, text('mob.G_NoValue'));
}

const foot = (): TemplateResult => html`
  <div class="panel-foot">
    <div class="totals"><div><span>${text('mob.Cohv_TotaleDaPagare')}</span>${amount('13.206,00', '€', 'total')}</div></div>
    <button type="button" class="btn">${text('mob.Cohv_Indietro')}</button><button type="button" class="btn main">${text('mob.Cohv_Avanti')}</button>
  </div>`;
