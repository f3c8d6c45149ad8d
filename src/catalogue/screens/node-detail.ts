import { html, type TemplateResult } from 'lit';
import { markup } from '#ui/markup.ts';
import { panelHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import { descriptionOf, nodePicture } from '../parts/node-tile.ts';
import type { CatalogueNode } from '../rules/nodes.ts';

declare global {
  interface Elements { catalogNodeDetail: NodeDetail }
}

/** The picture and the description of a node. */
@screen('catalogNodeDetail')
export class NodeDetail extends Screen<CatalogueNode> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    return html`
      ${panelHead(this.params.title)}
      <div class="panel-body"><div class="columns">${nodePicture(this.params)}${markup(descriptionOf(this.params))}</div></div>`;
  }
}
