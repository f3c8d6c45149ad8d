import { addOutline, arrowBackOutline, arrowForwardOutline, chevronBackOutline, chevronForwardOutline, pauseOutline, playOutline, removeOutline, stopOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { iconButton } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import { moved, pinched, swiped, unzoomed, type Point, type Pose, type Swipe } from '../rules/turning.ts';
import '../media.css';

/** What the view offers. The last four only become class names of the frames. */
export type TurningOption = 'playable' | 'autoPlay' | 'buttons' | 'draggable' | 'mouseMove' | 'keys' | 'scroll';

/** The time in ms for which a frame is shown. */
const pace = { usual: 50, step: 10, least: 10, most: 100 };
/** The time in ms in which the second finger of a pinch can leave without turning the frames. */
const AFTER_PINCH = 200;

interface Gesture { readonly centre: Point; readonly distance: number; readonly pose: Pose }

/** A thing that was photographed from all sides. A finger turns it, two fingers zoom, or it turns by itself. */
@customElement('turning-view')
export class TurningView extends View {
  /** The addresses of its pictures. */
  @property({ attribute: false }) frames: readonly string[] = [];
  @property({ attribute: false }) options: readonly TurningOption[] = [];
  @state() private at = 0;
  @state() private pose: Pose = unzoomed;
  @state() private pinching = false;
  private readonly fingers = new Map<number, Point>();
  private gesture?: Gesture;
  private swipe: Swipe = { at: 0, way: 0, turnedAt: 0 };
  private released?: ReturnType<typeof setTimeout>;
  private player?: ReturnType<typeof setInterval>;
  private paused = false;
  private backwards = false;
  private interval = pace.usual;

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    clearTimeout(this.released);
    clearInterval(this.player);
  }

  protected override render(): TemplateResult | typeof nothing {
    if (this.frames.length === 0) return nothing;
    const { scale, x, y } = this.pose;
    return html`
      ${this.options.includes('playable') ? this.playBar() : nothing}
      <div class="viewer" @pointerdown=${this.touch} @pointermove=${this.move} @pointerup=${this.release} @pointercancel=${this.release}>
        ${this.frames.map((frame, i) => html`
          <img class="img img_${i} ${this.options.join(' ')}" src=${frame} alt="" draggable="false" ?data-shown=${i === this.at}
            style=${i === this.at ? `transform: translate(${x}px, ${y}px) scale(${scale})` : ''} />`)}
      </div>
      ${this.followsFingers && this.options.includes('buttons') ? html`
        <div class="btnDiv navDiv" ?hidden=${this.pinching || scale > 1}>
          ${iconButton(chevronBackOutline, text('mob.Cohv_Indietro'), () => this.turn(-1), '')}${iconButton(chevronForwardOutline, text('mob.Cohv_Avanti'), () => this.turn(1), '')}
        </div>` : nothing}`;
  }

  private get followsFingers(): boolean {
    return !this.options.includes('playable') && !this.options.includes('autoPlay');
  }

  private turn(by: number): void {
    this.at = (this.at + by + this.frames.length) % this.frames.length;
  }

  private readonly touch = (event: PointerEvent): void => {
    if (!this.followsFingers) return;
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
    this.fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
    if (this.fingers.size > 1) {
      clearTimeout(this.released);
      this.pinching = true;
    }
    this.gesture = { ...this.between(), pose: this.pose };
    this.swipe = { at: event.clientX, way: 0, turnedAt: event.clientX };
  };

  private readonly move = (event: PointerEvent): void => {
    if (!this.fingers.has(event.pointerId)) return;
    this.fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
    const { centre: from, distance, pose } = this.gesture!;
    const now = this.between();
    const by = { x: now.centre.x - from.x, y: now.centre.y - from.y };
    const view = (event.currentTarget as Element).getBoundingClientRect();
    if (this.fingers.size > 1) {
      this.pose = pinched(pose, { ratio: now.distance / distance, centre: { x: from.x - view.x, y: from.y - view.y }, by }, view);
    } else if (this.pinching) {
      return;
    } else if (pose.scale > 1) {
      this.pose = moved(pose, by, view);
    } else {
      const { swipe, turn } = swiped(this.swipe, event.clientX);
      this.swipe = swipe;
      this.turn(turn);
    }
  };

  /** When one finger of a pinch leaves, the other one doesn't count any more. */
  private readonly release = (): void => {
    this.fingers.clear();
    clearTimeout(this.released);
    this.released = setTimeout(() => { this.pinching = false; }, AFTER_PINCH);
  };

  /** The point between the fingers, and their distance. */
  private between(): Pick<Gesture, 'centre' | 'distance'> {
    const [first, second = first] = [...this.fingers.values()] as [Point, Point?];
    return { centre: { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 }, distance: Math.hypot(first.x - second.x, first.y - second.y) };
  }

  private playBar(): TemplateResult {
    const buttons: [svg: string, title: string, tap: () => void][] = [
      [playOutline, 'play', () => { this.paused = false; this.restart(); }],
      [pauseOutline, 'pause', () => { this.paused = true; }],
      [stopOutline, 'stop', () => { this.paused = true; this.interval = pace.usual; this.backwards = false; this.at = 0; }],
      [arrowBackOutline, 'play direction-left', () => this.head(true)],
      [arrowForwardOutline, 'play direction-right', () => this.head(false)],
      [addOutline, 'increase play speed', () => this.hurry(-pace.step)],
      [removeOutline, 'decrease play speed', () => this.hurry(pace.step)],
    ];
    return html`<div class="btnDiv">${buttons.map(([svg, title, tap]) => iconButton(svg, title, tap, ''))}</div>`;
  }

  private restart(): void {
    clearInterval(this.player);
    this.player = setInterval(() => { if (!this.paused) this.turn(this.backwards ? -1 : 1); }, this.interval);
  }

  private head(backwards: boolean): void {
    this.backwards = backwards;
    if (this.player) this.restart();
  }

  private hurry(by: number): void {
    if (!this.player) return;
    this.interval = Math.min(Math.max(this.interval + by, pace.least), pace.most);
    this.restart();
  }
}
