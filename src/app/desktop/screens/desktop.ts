import { settingsOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { company, getDescrizioneDitta } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { exitApp } from '#device/app.ts';
import { getAppVersion } from '#device/identity.ts';
import { getDisplayHeight, getDisplayWidth } from '#device/screen.ts';
import { act, attempt } from '#ui/act.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { icon } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { exitButton } from '../../parts/exit-button.ts';
import { activeTiles, tiles } from '../../tiles.ts';
import '../parts/tile-grid.ts';
import { placesOf, storePlaces } from '../places.ts';
import { Desk_getLayout, type Layout, type Place } from '../rules/places.ts';

declare global {
  interface Elements { idMain: Desktop }
}

const layoutNow = (): Layout => Desk_getLayout(getDisplayWidth(), getDisplayHeight());

/** The home screen, with a tile for each module of the current company. After a long press the tiles can be sorted. */
@screen('idMain')
export class Desktop extends Screen {
  override readonly keep = true;
  @state() private places: readonly Place[] = [];
  @state() private sorting = false;
  private shown = company.value;
  private layout = layoutNow();
  /** Notices every change of the size, after a turn or in a split screen, also while another screen is open. */
  private readonly resizing = new ResizeObserver(() => {
    if (this.checkVisibility() && layoutNow() !== this.layout) void attempt(() => this.initialize());
  });

  override connectedCallback(): void {
    super.connectedCallback();
    this.resizing.observe(this);
  }

  override async initialize(): Promise<void> {
    this.shown = company.value;
    this.layout = layoutNow();
    this.places = await placesOf(db, this.shown.id, this.layout, activeTiles());
  }

  override async mayLeave(): Promise<boolean> {
    if (await idOrd_openConfirm(text('mob.G_ExitTitle'), text('mob.G_ExitMessage'))) await exitApp();
    return false;
  }

  protected override willUpdate(): void {
    if (company.value !== this.shown) void attempt(() => this.initialize());
  }

  protected override render(): TemplateResult {
    const { sorting } = this;
    return html`
      <header class="bar" id="idMainToolbar" ?hidden=${sorting}>
        ${exitButton('idMainBackButton')}
        <h1 id="idTitleAziende"><span>${getDescrizioneDitta()}</span></h1>
        <button type="button" class="btn" id="idMainSettings" aria-label=${text('mob.G_Sett')} @click=${() => open('mainSettings')}>${icon(settingsOutline)}</button>
      </header>
      <header class="bar" id="idRiordinaDesktopToolbar" ?hidden=${!sorting}>
        <h1><span>${text('mob.G_RiordinaDesktop')}</span></h1>
        <button type="button" class="btn main" id="idDisattivaRiordDeskBtn" @click=${() => { this.sorting = false; }}>${text('mob.G_Fatto')}</button>
      </header>
      <div class="scroll">
        <tile-grid .places=${this.places} .layout=${this.layout} ?sorting=${sorting}
          .open=${(code: string) => act(tiles[code]!.open)} .held=${() => { this.sorting = true; }} .arranged=${this.arrange}></tile-grid>
        <p class="version" ?hidden=${!this.places.length}>v${getAppVersion()}</p>
      </div>`;
  }

  private readonly arrange = (places: readonly Place[]): void => {
    this.places = places;
    void attempt(() => storePlaces(db, this.shown.id, this.layout, places));
  };
}
