import type { TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { db } from '#database/db.ts';
import { LoadingPart } from '#ui/loading-part.ts';
import type { OpenResource } from '../records.ts';
import { idRis_getCfgRisorse, idRis_getRisorsa } from '../server.ts';
import { resourceInfo } from './resource-info.ts';

/** The resource that a case is about. */
@customElement('resource-tab')
export class ResourceTab extends LoadingPart<OpenResource> {
  @property({ type: Number }) resource = 0;
  @property({ type: Number }) company = 0;

  protected override async load(): Promise<OpenResource> {
    const [resource, config] = await Promise.all([idRis_getRisorsa(db, this.resource, this.company), idRis_getCfgRisorse(db, this.company)]);
    return { ...resource, config };
  }

  protected override draw(resource: OpenResource): TemplateResult {
    return resourceInfo(resource);
  }
}
