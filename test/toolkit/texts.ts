import { alertCircleOutline, constructOutline, createOutline, documentTextOutline, locationOutline, mailUnreadOutline, storefrontOutline, timeOutline, trashOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { filterButton } from '#ui/filter-pieces.ts';
import { markup } from '#ui/markup.ts';
import '#ui/pictures.ts';
import { amount, badge, fold, icon, iconButton, picture, steps, tile, value } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { none, pictures } from './samples.ts';

/** Pieces without input: values, states, sections and pictures. There are also all buttons, and sums at the foot. */
export function texts(): TemplateResult {
  return html`
    ${steps(text('mob.Cohv_Riepilogo'), 3, 11)}
    <div class="scroll">
      <header class="subject">
        <span class="row-kind">${icon(storefrontOutline)}</span><h2>Ferramenta Bonfiglioli S.r.l.<small>C - 001284</small></h2>
        ${iconButton(locationOutline, text('mob.Plan_Localizza'), none, '')}
      </header>
      <div class="states">
        ${badge('wait', timeOutline, text('mob.Doc_Da_Inviare'))}<span class="badge new">${icon(mailUnreadOutline)}2</span>
        <span class="late">${icon(alertCircleOutline)} 21/12/2026</span>
      </div>
      <dl class="values facts">
        ${value(text('mob.Doc_Soggetto'), 'C001284 - Ferramenta Bonfiglioli S.r.l.')}${value(text('mob.Doc_Data'), '22/12/2026')}
        ${value(text('mob.Doc_Pagamento'), 'RB60 - Ricevuta bancaria 60 gg')}${value(text('mob.Doc_IVA'), '22 - IVA 22%')}
      </dl>
      <div class="columns">
        <section>
          <dl class="values card">
            ${value(text('mob.CD_Addr'), html`Via Emilia Ponente 118<br />Bologna - BO`)}${value(text('mob.CD_Tel'), html`<a href="tel:0515550142">051 555 0142</a>`)}
            ${value(text('mob.Doc_Scaduto'), amount('612,00', '€'))}${value('', '')}
          </dl>
          <dl class="values card sums">
            ${value(text('mob.Cohv_TotaleVendita'), amount('19.800,00', '€'))}${value(text('mob.Cohv_TotaleRiconosciutoPerm'), amount('-6.000,00', '€'))}
          </dl>
        </section>
        <section>
          <div class="card">
            ${fold(text('mob.Imp_Attributi'), html`<dl class="values">${value('Portata', '480 kg')}</dl>`, true)}
            ${fold(text('mob.Pra_Note'), html`<p class="nothing">${text('mob.G_NoData')}</p>`)}
          </div>
          <h3 class="section"><strong>${text('mob.Doc_Note')}</strong><button type="button" class="btn">${text('mob.G_Add')}</button></h3>
          <div class="card"><div class="nothing">${markup('<b>12</b> kW, <a href="https://example.com/">example.com</a>')}</div></div>
        </section>
      </div>
      <h3 class="section">${text('mob.G_Immagini')}</h3>
      <div class="tools">${pictures.map((url, at) => html`
        <button type="button" aria-label=${at + 1} @click=${() => open('pictures', { pictures, at })}>${picture(url, 'thumb')}</button>`)}</div>
      <div class="tools">
        <button type="button" class="btn main">${text('mob.Doc_Salva')}</button><button type="button" class="btn">${text('mob.Doc_Annulla')}</button>
        <button type="button" class="btn danger">${icon(trashOutline)}${text('mob.CD_Cancella')}</button><button type="button" class="btn" disabled>${text('mob.Doc_Invia')}</button>
        ${filterButton({ id: 'filter2', conditions: 2, open: none })}
        ${iconButton(createOutline, text('mob.Doc_Modifica'), none)}
      </div>
      <div class="tiles">${tile('tile1', constructOutline, text('mob.G_Attivita'), none)}${tile('tile2', documentTextOutline, text('mob.G_Documenti'), none)}</div>
    </div>
    <footer class="foot"><div class="totals">
      <div><span>${text('mob.Doc_Imponibile')}</span>${amount('689,53', '€')}</div><div><span>${text('mob.Doc_IVA')}</span>${amount('151,70', '€')}</div>
      <div><span>${text('mob.Doc_TotDocumento')}</span>${amount('841,23', '€', 'total')}</div>
    </div></footer>`;
}
