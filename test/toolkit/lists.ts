import { signal } from '@preact/signals-core';
import { funnelOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import '#ui/fields/numpad-field.ts';
import '#ui/paged-list.ts';
import { amount, iconButton, listRow, newButton, picture, price, stock } from '#ui/pieces.ts';
import { searchField } from '#ui/search-field.ts';
import type { Source } from '#ui/source.ts';
import { articles, none, pictures, type Article } from './samples.ts';

const typed = signal('');
const selection = signal<ReadonlySet<unknown>>(new Set([1]));
const source = signal(found());

/** Rows that can be selected, in a group. */
export const list = (): TemplateResult =>
  searched(html`<paged-list .source=${source.value} .selection=${selection} .group=${() => text('mob.Doc_Articoli')} .row=${articleRow}></paged-list>`);

/** The same as tiles. */
export const tiles = (): TemplateResult => searched(html`<paged-list tiles="tiles pictures" .source=${source.value} .row=${articleTile}></paged-list>`);

/** Searching for "wait" never ends, and searching for "fail" fails. */
function found(): Source<Article> {
  const wanted = typed.value;
  return {
    tables: [],
    page: async () => {
      if (wanted === 'wait') await new Promise(none);
      if (wanted === 'fail') throw new Failure(text('mob.G_ImpossibileCaricareDati'));
      return articles.filter(({ title }) => title.toLowerCase().includes(wanted));
    },
  };
}

function searched(list: TemplateResult): TemplateResult {
  return html`
    <div class="tools">
      ${searchField({ placeholder: 'wait, fail, viti …', typed, search: () => { source.value = found(); }, whileTyping: true })}
      ${iconButton(funnelOutline, text('mob.Plan_Filtro'), none, '')}
    </div>
    ${list}
    <footer class="foot"><div class="actions">${newButton(text('mob.G_NewProspect'), none, { alone: true })}</div></footer>`;
}

const quantity = ({ quantity }: Article, fixed = false): TemplateResult => html`
  <numpad-field bare tipo="SCO" label=${text('mob.Doc_Quantita')} .value=${quantity} ?disabled=${fixed}
    .sum=${(typed: string) => amount(typed || '0', 'PZ')}></numpad-field>`;

export const articleRow = (article: Article): TemplateResult =>
  listRow({ code: article.code, title: article.title, open: none, end: html`${amount(article.price, '€/PZ')}${quantity(article, article.id === 2)}` });

const articleTile = (article: Article): TemplateResult => html`
  <div class="picture-tile">
    <button type="button" class="row-open" aria-label=${article.title}></button>
    ${picture(pictures[article.id])}<span class="row-line">${article.code}</span><h3>${article.title}</h3>
    ${stock(article.id === 2 ? '0' : '46', 'PZ', article.id !== 2)}${price({ net: article.price, unit: '€/PZ', before: '189,00' })}${quantity(article)}
  </div>`;
