import { listOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { filter, filtersSet, resetFilter, searchText } from '#articles/list/filter.ts';
import { keyOf } from '#articles/list/sources.ts';
import { articleTile, pictureTile } from '#articles/parts/article-tile.ts';
import '#articles/parts/document-label.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { idDev_getOrient } from '#device/screen.ts';
import { conditionChips, filterInTools } from '#ui/filter-pieces.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { icon, treeRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { onePage, type Source } from '#ui/source.ts';
import { isTablet, open } from '#ui/stack.ts';
import { articlesIn } from '../articles.ts';
import { classesOf, forgetValues } from '../classes.ts';
import { currentCatalogue, findsPictures, showsPictures } from '../current.ts';
import { nodePath } from '../parts/node-path.ts';
import { nodeTile } from '../parts/node-tile.ts';
import { priceContext } from '../price-context.ts';
import { conditionText } from '../rules/conditions.ts';
import { pathTo, visible, type CatalogueNode } from '../rules/nodes.ts';

declare global {
  interface Elements { idCatalogPage: CataloguePage }
}

/** Nodes, or articles with the conditions by which they were filtered. */
type Shown = { readonly nodes: Source<CatalogueNode> } | { readonly articles: Source<PricedArticle>; readonly conditions: readonly string[] };

const hasRoom = (orientation = idDev_getOrient()): boolean => isTablet() && orientation === 'landscape';

/** The open catalogue: the tree of its nodes, and beside it what the open node contains. On phones the tree takes the place of the node. */
@screen('idCatalogPage')
export class CataloguePage extends Screen {
  private readonly catalogue = currentCatalogue.value!;
  @state() private node: CatalogueNode | undefined;
  /** The lowest node that is unfolded in the tree. */
  @state() private unfolded: CatalogueNode | undefined;
  @state() private treeShown = hasRoom();
  @state() private shown: Shown = { nodes: sourceOf(this.catalogue.nodes) };

  override initialize(): void {
    resetFilter();
    forgetValues();
  }

  override orientationchange(orientation: 'portrait' | 'landscape'): void {
    this.treeShown = hasRoom(orientation);
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(this.catalogue.title, { about: priceContext.value.name, ids: { bar: 'idCatalogToolbar', title: 'idCatalogLabel' } })}
      <div class="tools" id="idCatalogFilterbar">
        <button type="button" class="btn" id="idShowCatNavCont" aria-pressed=${this.treeShown} @click=${() => { this.treeShown = !this.treeShown; }}>
          ${icon(listOutline, text('mob.Doc_Catalogo'))}
        </button>
        ${nodePath(this.node, this.apriRecord)}
        ${filterInTools({ id: 'filtroCatalogoBC', conditions: filtersSet() + Number(searchText.value.trim() !== ''), open: this.narrow })}
      </div>
      <div class="beside slim" id="idCatalogContainer">
        <nav class="beside-list" id="idCatalogNavCont" ?hidden=${!this.treeShown}>${visible(this.catalogue.nodes, this.unfolded).map(this.branch)}</nav>
        <div class="beside-detail" id="idCatalogItemCont">${this.content()}</div>
      </div>
      <ion-footer><document-label id="idCatalogDocInCorsoLabel"></document-label></ion-footer>`;
  }

  private content(): TemplateResult {
    if ('nodes' in this.shown) {
      return html`<paged-list id="idCatalogCatList" tiles="tiles pictures nodes" .source=${this.shown.nodes} .row=${this.tile}></paged-list>`;
    }
    const { articles, conditions } = this.shown;
    const above = conditionChips(conditions, this.narrow);
    return showsPictures.value
      ? html`<paged-list id="idCatalogList" tiles="tiles pictures" .source=${articles} .key=${keyOf} .row=${pictureTile} .above=${above}></paged-list>`
      : html`<paged-list id="idCatalogList" .source=${articles} .key=${keyOf} .row=${articleTile} .above=${above}></paged-list>`;
  }

  /** Opens a node or, without one, the top of the catalogue. */
  private readonly apriRecord = (node?: CatalogueNode): void => {
    this.node = node;
    if (node?.listsArticles) this.list(node.withPictures);
    else this.shown = { nodes: sourceOf(node?.nodes ?? this.catalogue.nodes) };
  };

  /** Lists the articles of the open node, or of the whole catalogue, that pass the filter. */
  private list(withPictures: boolean): void {
    const classes = classesOf(db, this.catalogue);
    showsPictures.value = withPictures;
    this.shown = {
      articles: articlesIn(db, this.catalogue, this.node?.id),
      conditions: [
        ...(filter.value.onlyAvailable === 'S' ? [text('mob.Doc_SoloArtDisp')] : []),
        ...(searchText.value.trim() ? [searchText.value] : []),
        ...filter.value.classes.map((condition) => conditionText(classes.find(({ cod }) => cod === condition.cod)!, condition)),
      ],
    };
  }

  /** Opens the filter. It also applies to the nodes that are opened later. */
  private readonly narrow = async (): Promise<void> => {
    if (!await open('idFiltroCat')) return;
    this.list(findsPictures.value);
    this.uncover();
  };

  private readonly tile = (node: CatalogueNode): TemplateResult => nodeTile(node, this.descend);

  private readonly descend = (node: CatalogueNode): void => {
    this.unfolded = node;
    this.apriRecord(node);
  };

  private readonly branch = (node: CatalogueNode): TemplateResult => {
    const isUnfolded = pathTo(this.unfolded).includes(node);
    const turn = (): void => { this.unfolded = isUnfolded ? node.parent : node; };
    return treeRow({
      level: pathTo(node).length - 1, title: node.title, selected: node === this.node, unfolded: node.nodes.length > 0 ? isUnfolded : undefined, turn,
      open: () => {
        this.apriRecord(node);
        if (node.nodes.length > 0) turn();
        else this.uncover();
      },
    });
  };

  /** Hides the tree where it covers the articles. */
  private uncover(): void {
    if (!this.querySelector('#idCatalogItemCont')!.checkVisibility()) this.treeShown = false;
  }
}

const sourceOf = (nodes: readonly CatalogueNode[]): Source<CatalogueNode> => onePage([], async () => nodes);
