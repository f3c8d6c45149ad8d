/*
 * Draws a panel with the title of a node as its head, and its picture and description in columns
 * below. Both come from the helpers of the node tile.
 */
import { html, type TemplateResult } from 'lit';
import { markup } from '#ui/markup.ts';
import { panelHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Catalogue } from '../catalogue.ts';
import { descriptionOf, nodePicture } from '../parts/node-tile.ts';
import type { CatalogueNode } from '../rules/nodes.ts';

declare global {
  interface Elements { catalogNodeDetail: NodeDetail }
}

/** The picture and the description of a node. */
@screen('catalogNodeDetail')
export class NodeDetail extends Screen<{ readonly catalogue: Catalogue; readonly node: CatalogueNode }> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { catalogue, node } = this.params;
    // A description can contain tags, such as <b>, so it goes through markup; as a plain string
    // lit would show the tags as text.
    return html`
      ${panelHead(node.title)}
      <div class="panel-body"><div class="columns">${nodePicture(catalogue, node)}${markup(descriptionOf(node))}</div></div>`;
  }
}
