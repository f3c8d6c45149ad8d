import { settingsOutline, syncOutline, timeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { hasArea, type AreaButton, type SyncCompany } from '#core/area.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon, iconButton, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { find, open } from '#ui/stack.ts';
import { areas } from '../areas.ts';
import { syncCompanies } from '../companies.ts';
import { idS_eseguiAziendeSyncAll, syncAreas } from '../run.ts';

declare global {
  interface Elements { SyncGeneralePanel: Synchronisation }
}

interface SyncButton {
  readonly button: AreaButton;
  readonly companies: readonly SyncCompany[];
  sync(companies: readonly number[]): Promise<void>;
}

const all: AreaButton = { id: 'idSyncAll', label: 'mob.G_SyncAll' };

/** Synchronises everything, or a single area, of the companies that are ticked. */
@screen('SyncGeneralePanel')
export class Synchronisation extends Screen {
  @state() private companies: readonly SyncCompany[] = [];
  /** The ids of the ticked companies; at first all are. */
  @state() private ticked?: readonly number[];
  /** The id of the button whose work is under way. */
  @state() private running = '';
  private changes = changesOf(['aziende']);

  override async initialize(): Promise<void> {
    this.companies = await syncCompanies(db);
    this.ticked = this.companies.map(({ id }) => id).filter((id) => this.ticked?.includes(id) ?? true);
  }

  protected override willUpdate(): void {
    const changes = changesOf(['aziende']);
    if (changes === this.changes) return;
    this.changes = changes;
    void attempt(() => this.initialize());
  }

  protected override render(): TemplateResult {
    const shown = areas.filter((area) => this.companies.some((company) => hasArea(company, area)));
    const buttons = new Map(shown.map(({ button }) => [button.id, button]));
    const ticked = this.companies.filter(({ id }) => this.ticked!.includes(id));
    return html`
      ${pageHead(text('mob.G_Syncro'), {
        ids: { back: 'idBackToMainSettings1', title: 'idSyncTitleLabel' },
        end: html`<button type="button" class="btn" id="SyncGenSettingsBtn" aria-label=${text('mob.G_Sett')} @click=${() => open('mainSettings')}>${icon(settingsOutline)}</button>`,
      })}
      <div class="scroll">
        <h3 class="section">${text('mob.G_AzAbil')}</h3>
        <div id="idAziendeAbilitateSyncro" class="card">${this.companies.map((company) => this.company(company))}</div>
        <div class="tiles" style="--least: min(13rem, 100%); --tile: 50px">
          ${shown.length > 0
            ? this.button({ button: all, companies: ticked, sync: (ids) => idS_eseguiAziendeSyncAll(db, ids) })
            : nothing}
          ${Array.from(buttons.values(), (button) => {
            const behind = shown.filter((area) => area.button.id === button.id);
            const companies = ticked.filter((company) => behind.some((area) => hasArea(company, area)));
            return this.button({ button, companies, sync: (ids) => syncAreas(db, behind, ids) });
          })}
        </div>
      </div>`;
  }

  private company(company: SyncCompany): TemplateResult {
    const { id, name } = company;
    const tick = ({ target }: Changed<HTMLIonToggleElement>): void => {
      this.ticked = [...this.ticked!.filter((other) => other !== id), ...(target.checked ? [id] : [])];
    };
    const showTimes = ({ currentTarget }: Event): void => void open('idSyncDetail', { anchor: currentTarget as Element, owner: company });
    return html`
      <ion-item>
        <ion-toggle name="checkbox_sync_ditta" label-placement="end" justify="start" .checked=${this.ticked!.includes(id)} @ionChange=${tick}>
          ${name}
        </ion-toggle>
        ${iconButton(timeOutline, `${text('mob.G_UltimaSync')}: ${name}`, showTimes)}
      </ion-item>`;
  }

  private button({ button, companies, sync }: SyncButton): TemplateResult {
    const { id, label, done = 'mob.G_SyncTerminata' } = button;
    const isMain = button === all;
    const isRunning = this.running === id;
    const start = (): Promise<void> => act(async () => {
      this.running = id;
      await sync(companies.map((company) => company.id)).finally(() => {
        this.running = '';
        find('mainContacts')?.ResetMainContacts(); // also a run that has failed may have deleted people
      });
      await idS_mostraMessaggio(text(done));
    });
    return html`
      <button type="button" id=${id} class="btn ${isMain ? 'main' : ''}" ?disabled=${companies.length === 0 || isRunning} @click=${start}>
        ${isMain ? icon(syncOutline) : nothing}${text(isRunning ? 'mob.Load_Attendere' : typeof label === 'string' ? label : label(this.companies))}
      </button>`;
  }
}
