import { alertCircleOutline } from 'ionicons/icons';
import { nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { db } from '#database/db.ts';
import { reason } from '#ui/act.ts';
import { empty } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import type { OpenResource } from '../records.ts';
import { idRis_getCfgRisorse, idRis_getRisorsa } from '../server.ts';
import { resourceInfo } from './resource-info.ts';

/** The resource that a case is about. */
@customElement('resource-tab')
export class ResourceTab extends View {
  @property({ type: Number }) resource = 0;
  @property({ type: Number }) company = 0;
  /** The resource, or the reason why it can't be shown. */
  @state() private loaded: OpenResource | string | undefined;

  override async initialize(): Promise<void> {
    const { resource, company } = this;
    this.loaded = await Promise.all([idRis_getRisorsa(db, resource, company), idRis_getCfgRisorse(db, company)])
      .then(([resource, config]) => ({ ...resource, config })).catch(reason);
  }

  protected override render(): TemplateResult | typeof nothing {
    if (typeof this.loaded === 'string') return empty(alertCircleOutline, this.loaded);
    return this.loaded ? resourceInfo(this.loaded) : nothing;
  }
}
