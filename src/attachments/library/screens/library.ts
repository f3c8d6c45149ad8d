import { libraryOutline, megaphoneOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { conditionChips, filterButton } from '#ui/filter-pieces.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty, icon, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { onePage, type Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import '../library.css';
import { caricaDocz, openEntry, type Library, type LibraryFilter } from '../server.ts';

declare global {
  interface Elements { idPanelDocz: LibraryPage }
}

type Entry = Library['entries'][number];

const flag = (language: string): TemplateResult =>
  html`<img class="flag" src="${address.value}common/skin/icone/default/flag_${encodeURIComponent(language.toLowerCase())}_32.png" alt=${language} loading="lazy" />`;

/** The documentation and messages of the back office. They are read on the server. */
@screen('idPanelDocz')
export class LibraryPage extends Screen {
  @state() private filter: LibraryFilter | undefined;
  @state() private source = this.sourceFor();
  /** What the publications can be searched by. */
  @state() private choices: Pick<Library, 'categories' | 'keywords'> | undefined;

  protected override render(): TemplateResult {
    const conditions = this.conditions();
    return html`
      ${pageHead(text('mob.Docz_Documentazione'), {
        end: filterButton({ id: 'idBtnFilterDocz', conditions: conditions.length, label: text('mob.Docz_FiltriDocz'), disabled: !this.choices, open: this.mostraFiltro }),
      })}
      <paged-list id="listDocz" .source=${this.source} .key=${(entry: Entry) => entry} .row=${this.row} .none=${empty(libraryOutline, text('mob.G_NoData'))}
        .fetchLatestFn=${async () => {}} .above=${conditionChips(conditions, this.mostraFiltro)}></paged-list>`;
  }

  /** What the publications were searched by, in words. */
  private conditions(): string[] {
    const { idAreaFilt, idKey = [], keyInAnd, titoloRic } = this.filter ?? {};
    const { categories = [], keywords = [] } = this.choices ?? {};
    const named = [...categories.filter(({ id_filtro }) => id_filtro === idAreaFilt), ...keywords.filter(({ id_filtro }) => idKey.includes(id_filtro))];
    return [...named.map(({ desc }) => desc), ...keyInAnd ? [text('mob.Docz_PresentiTutte')] : [], ...titoloRic ? [`"${titoloRic}"`] : []];
  }

  private sourceFor(filter?: LibraryFilter): Source<Entry> {
    return onePage([], async () => {
      const { entries, ...choices } = await caricaDocz(db, filter);
      this.choices = choices;
      return entries;
    });
  }

  private readonly mostraFiltro = async (): Promise<void> => {
    const filter = await open('doczFiltri', this.choices!);
    if (!filter) return;
    this.filter = filter;
    this.source = this.sourceFor(filter);
  };

  private readonly row = (entry: Entry): TemplateResult => {
    const { headings, titolo, id_lg_base, id_lg = [], idComT } = entry;
    return html`
      ${headings.map(({ level, title }) => html`<h3 class="section level-${level}">${title}</h3>`)}
      ${listRow({
        start: flag(id_lg_base), title: idComT ? html`${icon(megaphoneOutline)} ${titolo}` : titolo, name: titolo,
        open: () => act(() => openEntry(db, entry)),
        end: html`<span class="languages">${id_lg.map((language) => html`
          <button type="button" class="btn bare" aria-label="${titolo} ${language}" @click=${() => act(() => openEntry(db, entry, language))}>${flag(language)}</button>`)}</span>`,
      })}`;
  };
}
