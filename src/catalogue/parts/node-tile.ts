import { watch } from '@lit-labs/preact-signals';
import { informationCircleOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { addressOf } from '#ui/picture-address.ts';
import { iconButton, picture } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import type { Catalogue } from '../catalogue.ts';
import type { CatalogueNode } from '../rules/nodes.ts';

/** The picture of a node. */
export const nodePicture = ({ root }: Catalogue, { id }: CatalogueNode): TemplateResult => picture(watch(addressOf(`Cataloghi/img-${root}/${id}`)));

/** The description of a node in the user's language. */
export const descriptionOf = ({ descriptions }: CatalogueNode): string => descriptions[setting('LANGD') || 'IT'] ?? '';

/** A node of a catalogue. Its description opens apart. */
export const nodeTile = (catalogue: Catalogue, node: CatalogueNode, tap: (node: CatalogueNode) => void): TemplateResult => html`
  <div class="picture-tile">
    <button type="button" class="row-open" aria-label=${node.title} @click=${() => tap(node)}></button>
    ${nodePicture(catalogue, node)}
    <h3>${node.title}</h3>
    ${descriptionOf(node) ? iconButton(informationCircleOutline, `${text('mob.Doc_Descrizione')} ${node.title}`, () => void open('catalogNodeDetail', { catalogue, node })) : nothing}
  </div>`;
