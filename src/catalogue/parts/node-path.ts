import { chevronForwardOutline, homeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { icon } from '#ui/pieces.ts';
import { pathTo, type CatalogueNode } from '../rules/nodes.ts';

/** The way from the top of the catalogue down to a node. A tap leads back to one of its steps. */
export const nodePath = (node: CatalogueNode | undefined, open: (node?: CatalogueNode) => void): TemplateResult => html`
  <nav class="path" aria-label=${text('mob.Doc_Catalogo')}>
    <button type="button" class="btn bare" id="TreestoreRootNode" aria-label=${text('mob.Doc_Catalogo')} @click=${() => open()}>${icon(homeOutline)}</button>
    ${pathTo(node).map((step) => html`
      ${icon(chevronForwardOutline)}
      <button type="button" class="btn bare" aria-current=${step === node || nothing} @click=${() => open(step)}><span>${step.title}</span></button>`)}
  </nav>`;
