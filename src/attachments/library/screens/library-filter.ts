import { checkboxOutline, checkmarkOutline, squareOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { panelHead } from '#ui/page-head.ts';
import { icon, treeRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { isLeaf, turned, visibleNodes, type FilterNode } from '../rules/tree.ts';
import type { Library, LibraryFilter } from '../server.ts';

declare global {
  interface Elements { doczFiltri: LibraryFilterPanel }
}

/** Asks what the library is searched by. It always begins empty. */
@screen('doczFiltri')
export class LibraryFilterPanel extends Screen<Pick<Library, 'categories' | 'keywords'>, LibraryFilter> {
  override readonly panel = true;
  @state() private unfolded: ReadonlySet<FilterNode> = new Set();
  @state() private category: FilterNode | undefined;
  @state() private keywords: ReadonlySet<FilterNode> = new Set();

  protected override render(): TemplateResult {
    const { categories, keywords } = this.params;
    return html`
      ${panelHead(text('mob.Docz_FiltriDocz'))}
      <div class="panel-body">
        <ion-input class="field" id="inputTestoRIcerca" label=${text('mob.Docz_TestoRicerca')} label-placement="stacked" enterkeyhint="search"
          @keyup=${({ key }: KeyboardEvent) => { if (key === 'Enter') this.search(); }}></ion-input>
        <h3 class="section">${text('mob.Docz_CategorieDoc')}</h3>
        <div class="card read" id="listFiltDocz">${this.tree(categories, this.category ? [this.category] : [], (node) => this.chooseCategory(node))}</div>
        <h3 class="section">${text('mob.Docz_ParoleChiavi')}</h3>
        <div class="field"><ion-toggle id="checkPresTutte" justify="space-between">${text('mob.Docz_PresentiTutte')}</ion-toggle></div>
        <div class="card read" id="listFiltDoczKey">${this.tree(keywords, [...this.keywords], (node) => this.chooseKeyword(node), true)}</div>
      </div>
      <footer class="panel-foot"><button type="button" class="btn main" id="btnCercaDocz" @click=${this.search}>${text('mob.Ris_Ricerca')}</button></footer>`;
  }

  /** Of categories any can be chosen, and of keywords only those at the end of a branch, but many. */
  private tree(nodes: readonly FilterNode[], chosen: readonly FilterNode[], choose: (node: FilterNode) => void, many = false): TemplateResult[] {
    return visibleNodes(nodes, this.unfolded).map((node) => {
      const [selected, leaf] = [chosen.includes(node), isLeaf(nodes, node)];
      const mark = many && leaf ? icon(selected ? checkboxOutline : squareOutline) : selected ? icon(checkmarkOutline) : nothing;
      const turn = (): void => {
        if (!many && this.unfolded.has(node)) choose(node); // who folds a category is interested in it as a whole
        this.unfolded = turned(nodes, this.unfolded, node);
      };
      return treeRow({
        level: node.livello, title: node.desc, selected, end: html`<span class="row-kind">${mark}</span>`,
        ...!leaf && { unfolded: this.unfolded.has(node), turn }, ...(leaf || !many) && { open: () => choose(node) },
      });
    });
  }

  private chooseCategory(node: FilterNode): void {
    this.category = node === this.category ? undefined : node;
  }

  private chooseKeyword(node: FilterNode): void {
    const others = [...this.keywords].filter((one) => one !== node);
    this.keywords = new Set(this.keywords.has(node) ? others : [...others, node]);
  }

  private readonly search = (): void => {
    const titoloRic = String(this.querySelector<HTMLIonInputElement>('#inputTestoRIcerca')!.value ?? '').trim();
    this.close({
      idKey: Array.from(this.keywords, ({ id_filtro }) => id_filtro),
      ...this.querySelector<HTMLIonToggleElement>('#checkPresTutte')!.checked && { keyInAnd: true },
      ...titoloRic && { titoloRic }, ...this.category && { idAreaFilt: this.category.id_filtro },
    });
  };
}
