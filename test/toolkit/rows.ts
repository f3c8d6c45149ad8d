import { signal } from '@preact/signals-core';
import {
  alertCircleOutline, checkmarkDoneOutline, cloudDoneOutline, cloudUploadOutline, copyOutline, createOutline, documentTextOutline, ellipsisVertical,
  mailUnreadOutline, mapOutline, peopleOutline, playCircleOutline, readerOutline, timeOutline,
} from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { conditionChips } from '#ui/filter-pieces.ts';
import { amount, badge, icon, iconButton, listRow, newButton, picture, treeRow, type Content } from '#ui/pieces.ts';
import { articleRow } from './lists.ts';
import { articles, none, pictures } from './samples.ts';

const unfolded = signal(true);

const section = (title: string, content: Content): TemplateResult => html`<h3 class="section">${title}</h3>${content}`;

/** Rows in all their states, a tree and a table, with actions at the foot. */
export function rows(): TemplateResult {
  const row = (title: string, state: TemplateResult, sum: string, look = {}): TemplateResult => listRow({
    kind: [documentTextOutline, text('mob.Doc_Documento')], code: 'OC - 417 - 22/12/2026', title, end: html`${state}${amount(sum, '€')}`, open: none, ...look,
  });
  const component = (level: number, title: string, more = {}): TemplateResult => treeRow({
    level, title, lines: [html`${text('mob.Pra_MatricolaSigla')} <b>88412-K</b>`], end: iconButton(ellipsisVertical, text('mob.G_Menu'), none), ...more,
  });
  const turn = { unfolded: unfolded.value, turn: () => { unfolded.value = !unfolded.value; } };
  return html`
    <div class="scroll">
      ${conditionChips(['Marca: Adriatica', `${text('mob.Doc_DataConsegna')}: 31/01/2027`], none)}
      ${row('Ferramenta Bonfiglioli S.r.l.', badge('wait', timeOutline, text('mob.Doc_Da_Inviare')), '841,23')}
      ${row('Idraulica Tirreno S.a.s.', badge('wait', cloudUploadOutline, text('mob.Doc_Modificato')), '12.406,00', { selected: true })}
      ${row('Colorificio Marchetti', badge('good', cloudDoneOutline, text('mob.Doc_inviato')), '96,40')}
      ${row('Utensileria del Garda S.r.l.', badge('bad', alertCircleOutline, text('mob.Doc_Scaduto')), '1.530,75')}
      ${row('Magazzini Edili Orsini S.p.A.', badge('plain', checkmarkDoneOutline, text('mob.Doc_Trasferito')), '-220,00', { faded: true })}
      ${section(text('mob.Doc_Quantita'), html`${articles.slice(0, 3).map(articleRow)}`)}
      ${section(text('mob.G_Allegati'), html`<div>${pictures.slice(3).map((url) => listRow({
        start: picture(url, 'thumb', playCircleOutline), title: 'Quadro di manovra', lines: ['22/12/2026 - 1,84 MB'], open: none,
      }))}</div>`)}
      ${section(text('mob.Pra_Impianti'), html`<div>
        ${component(0, 'Ascensore scala A', { quiet: true, ...turn })}
        ${unfolded.value ? html`
          ${component(1, 'Argano con motore di trazione 7,5 kW', { code: 'MT-75KW', open: none, ...turn })}
          ${component(2, 'Freno elettromagnetico 24 V a due bobine', { code: 'FR-24V-2B', open: none, selected: true })}` : nothing}
      </div>`)}
      ${section(text('mob.Doc_Articoli'), table())}
    </div>
    <footer class="foot"><div class="actions">
      ${([[mailUnreadOutline, 'mob.Qst_Modifica'], [readerOutline, 'mob.Pra_NuovaNotaPra'], [mapOutline, 'mob.Plan_Localizza'], [peopleOutline, 'mob.Pra_Contatti']] as const)
        .map(([svg, word]) => html`<button type="button" class="btn upright">${icon(svg)}${text(word)}</button>`)}
      ${newButton(text('mob.G_NewProspect'), none)}
    </div></footer>`;
}

const table = (): TemplateResult => html`
  <div class="sideways"><table class="table">
    <thead><tr>
      <th>${text('mob.Ris_Codice')}</th><th>${text('mob.Doc_Descrizione')}</th><th>${text('mob.Doc_DataConsegna')}</th><th class="figure">${text('mob.Doc_Quantita')}</th>
      <th class="figure">${text('mob.Pra_Unitario')}</th><th>${text('mob.Cohv_Sconto')}</th><th class="figure">${text('mob.Doc_Totale')}</th><th></th>
    </tr></thead>
    <tbody>${articles.map(({ code, title, price, quantity }) => html`
      <tr>
        <td>${code}</td><td class="name">${title}</td><td class="date">12/01/2027</td><td class="figure">${amount(quantity, 'PZ')}</td>
        <td class="figure unit">${amount(price, '€/PZ')}</td><td class="more">${quantity === '0' ? nothing : '10% 5%'}</td><td class="figure sum">${amount(price, '€')}</td>
        <td class="buttons">${iconButton(copyOutline, text('mob.Doc_Documento'), none)}${iconButton(createOutline, text('mob.Doc_Modifica'), none)}</td>
      </tr>`)}
    </tbody>
  </table></div>`;
