import { html, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { tile } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import { tiles } from '../../tiles.ts';
import { cellOf, Desk_getTileHeight, dropped, type Layout, type Place, type Target } from '../rules/places.ts';

interface Point { readonly x: number; readonly y: number }

/** The grid of tiles on the desktop. While the user sorts them, a tile follows the finger. */
@customElement('tile-grid')
export class TileGrid extends View {
  @property({ attribute: false }) places: readonly Place[] = [];
  @property({ attribute: false }) layout: Layout = 2;
  @property({ type: Boolean }) sorting = false;
  @property({ attribute: false }) open!: (code: string) => void;
  /** Is called after a long press on a tile. */
  @property({ attribute: false }) held!: () => void;
  @property({ attribute: false }) arranged!: (places: Place[]) => void;
  private press: ReturnType<typeof setTimeout> | undefined;
  private drag: Drag | undefined;

  protected override render(): TemplateResult {
    const { layout, sorting } = this;
    const byCell = new Map(this.places.map((place) => [cellOf(place, layout), place.codice]));
    const rows = Math.max(-1, ...this.places.map(({ riga }) => riga)) + (sorting ? 2 : 1); // with an empty row at the end, to drop a tile on
    return html`
      <div id="idMainTiles" class="tiles ${layout > 2 ? 'large' : ''} ${sorting ? 'sorting' : ''}"
        style="--columns: ${layout}; --least: 0px; --tile: ${Desk_getTileHeight(layout)}px"
        @pointerdown=${this.grab} @pointermove=${this.move} @pointerup=${this.release} @pointercancel=${this.release}
        @contextmenu=${(event: Event) => event.preventDefault()}>
        ${Array.from({ length: rows * layout }, (_, cell) => this.cell(byCell.get(cell)))}
      </div>`;
  }

  private cell(code: string | undefined): TemplateResult {
    if (!code) return html`<span></span>`;
    const { icon, label } = tiles[code]!;
    return tile(`desktop_tile${code}`, icon, text(label), () => { if (!this.sorting) this.open(code); });
  }

  private grab(event: PointerEvent): void {
    const tile = (event.target as Element).closest<HTMLElement>('.tile');
    if (!tile || this.drag) return;
    if (this.sorting) {
      tile.setPointerCapture(event.pointerId);
      this.drag = new Drag(tile, event);
    } else this.press = setTimeout(this.held, 500);
  }

  private move(event: PointerEvent): void {
    this.drag?.to(event);
  }

  private release(event: PointerEvent): void {
    clearTimeout(this.press);
    const target = this.drag?.end();
    const code = this.drag?.tile.id.replace('desktop_tile', '');
    this.drag = undefined;
    if (code && target && event.type === 'pointerup') this.arranged(dropped(this.places, code, target, this.layout));
  }
}

const EDGE = 100;

/** A tile that is being moved. Near the upper or lower edge the page scrolls. */
class Drag {
  private readonly grip: Point;
  private readonly page = this.tile.closest('.scroll')!;
  private readonly scrolling = setInterval(() => this.scroll(), 10);
  private shift: Point = { x: 0, y: 0 };

  constructor(readonly tile: HTMLElement, private finger: Point) {
    const { x, y } = tile.getBoundingClientRect();
    this.grip = { x: finger.x - x, y: finger.y - y };
    tile.classList.add('moving');
  }

  to({ x, y }: Point): void {
    this.finger = { x, y };
    const { finger, grip, shift, tile } = this;
    const box = tile.getBoundingClientRect();
    this.shift = { x: shift.x + finger.x - grip.x - box.x, y: shift.y + finger.y - grip.y - box.y };
    tile.style.translate = `${this.shift.x}px ${this.shift.y}px`;
    this.mark(this.target());
  }

  end(): Target | undefined {
    clearInterval(this.scrolling);
    const target = this.target();
    this.mark(undefined);
    this.tile.classList.remove('moving');
    this.tile.style.translate = '';
    return target;
  }

  private scroll(): void {
    const { top, bottom } = this.page.getBoundingClientRect();
    const rest = this.tile.parentElement!.getBoundingClientRect().bottom - bottom; // the tile itself can make the page longer
    const by = this.finger.y < top + EDGE ? -10 : this.finger.y > bottom - EDGE && rest > 0 ? 10 : 0;
    if (!by) return;
    this.page.scrollTop += by;
    this.to(this.finger);
  }

  private cells(): Element[] {
    return [...this.tile.parentElement!.children];
  }

  private mark(target: Target | undefined): void {
    this.cells().forEach((cell, i) => {
      cell.classList.toggle('drop-before', i === target?.cell && !target.after);
      cell.classList.toggle('drop-after', i === target?.cell && target.after);
    });
  }

  /** The cell under the finger. The moved tile counts at its original place. */
  private target(): Target | undefined {
    const { finger: { x, y }, shift, tile } = this;
    const boxes = this.cells().map((cell) => {
      const { left, right, top, bottom } = cell.getBoundingClientRect();
      const moved = cell === tile ? shift : { x: 0, y: 0 };
      return { left: left - moved.x, right: right - moved.x, top: top - moved.y, bottom: bottom - moved.y };
    });
    const cell = boxes.findIndex((box) => x >= box.left && x < box.right && y >= box.top && y < box.bottom);
    return cell < 0 ? undefined : { cell, after: x > (boxes[cell]!.left + boxes[cell]!.right) / 2 };
  }
}
