// Shows every piece of the toolkit on one page, for developers who build a screen or change the look: run `npm start` and open /test/toolkit.html
// The address sets the language, the theme, the size of the texts and the part: ?lang=DE&theme=MAR&size=200&part=fields
import { signal } from '@preact/signals-core';
import { cloudDoneOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { allGlossario, text } from '#base/texts.ts';
import '#ui/app-mask.ts';
import { filterButton } from '#ui/filter-pieces.ts';
import '#ui/ionic.ts';
import '#ui/more-ionic.ts';
import { pageHead } from '#ui/page-head.ts';
import { badge } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { fields } from './toolkit/fields.ts';
import { list, tiles } from './toolkit/lists.ts';
import { messages } from './toolkit/messages.ts';
import { rows } from './toolkit/rows.ts';
import { texts } from './toolkit/texts.ts';

declare global {
  interface Elements { toolkit: Toolkit }
}

const parts = { rows, texts, fields, list, tiles, messages };
const asked = new URLSearchParams(location.search);
const shown = signal((asked.get('part') ?? 'rows') as keyof typeof parts);

@screen('toolkit')
export class Toolkit extends Screen {
  protected override render(): TemplateResult {
    return html`
      ${pageHead('Toolkit', { about: 'Ferramenta Bonfiglioli S.r.l.', end: html`${badge('good', cloudDoneOutline, text('mob.G_Online'))}${filterButton({ id: 'filter', conditions: 1, open: () => {} })}` })}
      <nav class="tools"><div class="choices">${(Object.keys(parts) as (typeof shown.value)[]).map((part) => html`
        <button type="button" class="btn" aria-pressed=${part === shown.value} @click=${() => { shown.value = part; }}>${part}</button>`)}</div></nav>
      ${parts[shown.value]()}`;
  }
}

const glossaries = import.meta.glob<typeof allGlossario.value>('../resources/json/glossario*.json', { import: 'default' });
allGlossario.value = await glossaries[`../resources/json/glossario${asked.get('lang') ?? 'IT'}.json`]!();
const { documentElement } = document;
documentElement.lang = text('mob.G_Locale');
documentElement.dataset['theme'] = asked.get('theme') ?? '';
documentElement.style.fontSize = `${asked.get('size') ?? 100}%`;
void open('toolkit');
