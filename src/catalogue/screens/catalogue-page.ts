/*
 * Shows a catalogue as a tree of nodes beside the content of the open node, which is either tiles
 * of nodes or a list of articles. The rows of the tree, the path above and the tiles are all given
 * apriRecord or a function around it; it sets the open node first and then what is shown, and
 * render only draws that state. The open node and the unfolded node are kept apart, so a branch
 * can be folded without changing the content.
 */
import { listOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { filtersSet, narrowed } from '#articles/list/filter.ts';
import { keyOf } from '#articles/list/sources.ts';
import { articleTile, pictureTile } from '#articles/parts/article-tile.ts';
import '#articles/parts/document-label.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { idDev_getOrient } from '#device/screen.ts';
import type { Order } from '#documents/header.ts';
import { conditionChips, filterButton } from '#ui/filter-pieces.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { icon, treeRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { onePage, type Source } from '#ui/source.ts';
import { isTablet, open } from '#ui/stack.ts';
import { articlesIn } from '../articles.ts';
import type { Catalogue } from '../catalogue.ts';
import { classesOf } from '../classes.ts';
import { nodePath } from '../parts/node-path.ts';
import { nodeTile } from '../parts/node-tile.ts';
import { conditionText } from '../rules/conditions.ts';
import { pathTo, visible, type CatalogueNode } from '../rules/nodes.ts';

declare global {
  interface Elements { idCatalogPage: CataloguePage }
}

/** Nodes, or articles with the conditions by which they were filtered. */
type Shown = { readonly nodes: Source<CatalogueNode> } | { readonly articles: Source<PricedArticle>; readonly conditions: readonly string[]; readonly withPictures: boolean };

/**
 * A phone gives false even in landscape, and a tablet gives false when it is held upright.
 */
const hasRoom = (orientation = idDev_getOrient()): boolean => isTablet() && orientation === 'landscape';

interface Params {
  readonly catalogue: Catalogue;
  /** The document to which articles can be added. */
  readonly order: Order | undefined;
}

/** A catalogue: the tree of its nodes, and beside it what the open node contains. On phones the tree takes the place of the node. */
@screen('idCatalogPage')
export class CataloguePage extends Screen<Params> {
  /**
   * One object for as long as the page lives. The filter screen writes to it and the source of the
   * articles gets the same object.
   */
  private readonly narrowing = narrowed();
  @state() private node: CatalogueNode | undefined;
  /** The lowest node that is unfolded in the tree. */
  @state() private unfolded: CatalogueNode | undefined;
  @state() private treeShown = hasRoom();
  /**
   * Undefined until apriRecord has run; until then the detail side stays empty.
   */
  @state() private shown: Shown | undefined;

  override initialize(): void {
    // Without a node this opens the top, so the page starts with the catalogue's own nodes.
    this.apriRecord();
  }

  override orientationchange(orientation: 'portrait' | 'landscape'): void {
    // Turning the device overrides what the user chose with the button.
    this.treeShown = hasRoom(orientation);
  }

  protected override render(): TemplateResult {
    const { catalogue, order } = this.params;
    return html`
      ${pageHead(catalogue.title, { about: catalogue.buyer.name, ids: { bar: 'idCatalogToolbar', title: 'idCatalogLabel' } })}
      <div class="tools" id="idCatalogFilterbar">
        <button type="button" class="btn" id="idShowCatNavCont" aria-pressed=${this.treeShown} @click=${() => { this.treeShown = !this.treeShown; }}>
          ${icon(listOutline, text('mob.Doc_Catalogo'))}
        </button>
        ${nodePath(this.node, this.apriRecord)}
        ${filterButton({ id: 'filtroCatalogoBC', conditions: filtersSet(this.narrowing) + Number(this.narrowing.typed.value.trim() !== ''), open: this.narrow })}
      </div>
      <div class="beside slim" id="idCatalogContainer">
        <nav class="beside-list" id="idCatalogNavCont" ?hidden=${!this.treeShown}>${visible(catalogue.nodes, this.unfolded).map(this.branch)}</nav>
        <div class="beside-detail" id="idCatalogItemCont">${this.shown && this.content(this.shown)}</div>
      </div>
      <footer class="foot">${order ? html`<document-label id="idCatalogDocInCorsoLabel" .order=${order}></document-label>` : nothing}</footer>`;
  }

  private content(shown: Shown): TemplateResult {
    // The two forms of Shown have no field for their kind. The presence of nodes tells them apart,
    // so the form for articles must not get a property of that name.
    if ('nodes' in shown) {
      return html`<paged-list id="idCatalogCatList" tiles="tiles pictures nodes" .source=${shown.nodes} .row=${this.tile}></paged-list>`;
    }
    const { articles, conditions, withPictures } = shown;
    const above = conditionChips(conditions, this.narrow);
    return withPictures
      ? html`<paged-list id="idCatalogList" tiles="tiles pictures" .source=${articles} .key=${keyOf} .row=${this.picture} .above=${above}></paged-list>`
      : html`<paged-list id="idCatalogList" .source=${articles} .key=${keyOf} .row=${this.article} .above=${above}></paged-list>`;
  }

  private readonly picture = (article: PricedArticle): TemplateResult => pictureTile(article, this.params.order);

  private readonly article = (article: PricedArticle): TemplateResult => articleTile(article, this.params.order);

  /** Opens a node or, without one, the top of the catalogue. */
  private readonly apriRecord = (node?: CatalogueNode): void => {
    // Has to be set before list runs, which takes the id of the open node from here.
    this.node = node;
    if (node?.listsArticles) this.list(node.withPictures);
    else this.shown = { nodes: sourceOf(node?.nodes ?? this.params.catalogue.nodes) };
  };

  /** Lists the articles of the open node, or of the whole catalogue, that pass the filter. */
  private list(withPictures: boolean): void {
    const { narrowing, params: { catalogue, order } } = this;
    const [{ onlyAvailable, classes: chosen }, typed] = [narrowing.filter.value, narrowing.typed.value];
    // The chosen conditions carry only the code of their class, so the classes are needed to put
    // them into words. Each chosen code must be among them, as the lookup below takes a hit for
    // granted.
    const classes = classesOf(db, catalogue);
    this.shown = {
      withPictures,
      articles: articlesIn(db, { catalogue: { ...catalogue, withPictures }, node: this.node?.id, document: order?.value ?? null, narrowing }),
      conditions: [
        ...(onlyAvailable === 'S' ? [text('mob.Doc_SoloArtDisp')] : []),
        ...(typed.trim() ? [typed] : []),
        ...chosen.map((condition) => conditionText(classes.find(({ cod }) => cod === condition.cod)!, condition)),
      ],
    };
  }

  /** Opens the filter. It also applies to the nodes that are opened later. */
  private readonly narrow = async (): Promise<void> => {
    const { catalogue } = this.params;
    // Only the answer true replaces what is shown; leaving the filter in another way ends here.
    if (!await open('idFiltroCat', { catalogue, narrowing: this.narrowing })) return;
    // Articles are listed even where the open node would show nodes. The catalogue's
    // findsPictures, and not the node's own flag, decides whether they have pictures.
    this.list(catalogue.findsPictures);
    this.uncover();
  };

  private readonly tile = (node: CatalogueNode): TemplateResult => nodeTile(this.params.catalogue, node, this.descend);

  /**
   * A tile also unfolds the tree down to its node, so that the tree keeps step; a step back along
   * the path leaves the tree as it is.
   */
  private readonly descend = (node: CatalogueNode): void => {
    this.unfolded = node;
    this.apriRecord(node);
  };

  private readonly branch = (node: CatalogueNode): TemplateResult => {
    // True for the unfolded node and for the nodes above it. If B lies in the top node A and the
    // tree is unfolded down to B, turning B sets A, so only B closes; turning A sets its parent,
    // undefined, and closes the whole branch.
    const isUnfolded = pathTo(this.unfolded).includes(node);
    const turn = (): void => { this.unfolded = isUnfolded ? node.parent : node; };
    return treeRow({
      level: pathTo(node).length - 1, title: node.title, selected: node === this.node, unfolded: node.nodes.length > 0 ? isUnfolded : undefined, turn,
      open: () => {
        this.apriRecord(node);
        // Opening a node that is already unfolded folds it again. The tree is hidden only for a
        // node with none below it, so on a phone the user can go further down first.
        if (node.nodes.length > 0) turn();
        else this.uncover();
      },
    });
  };

  /** Hides the tree where it covers the articles. */
  private uncover(): void {
    // Asks whether the content is displayed at all, rather than whether this is a phone. Where
    // both stand side by side, the tree stays.
    if (!this.querySelector('#idCatalogItemCont')!.checkVisibility()) this.treeShown = false;
  }
}

const sourceOf = (nodes: readonly CatalogueNode[]): Source<CatalogueNode> => onePage([], async () => nodes);
