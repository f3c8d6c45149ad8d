import { arrowForwardOutline, arrowUndoOutline, banOutline, checkmarkDoneOutline, shareSocialOutline } from 'ionicons/icons';
import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { namesWays } from '#core/company/modules.ts';
import type { Settings } from '#core/setting-codes.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { idOrd_openConfirm, tell } from '#ui/dialogs.ts';
import { drawn } from '#ui/drawn.ts';
import { LoadingPart } from '#ui/loading-part.ts';
import { leavable } from '#ui/mask.ts';
import { icon, waiting, type Content } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import type { CaseListRow, CaseStep } from '../../case.ts';
import { keepText } from '../../upload/replace-steps.ts';
import { idPra_avanzaPratica, MovedMeanwhile, type Assignee, type Moved } from '../advance.ts';
import { closesCase, goesBack, idPra_getNextSteps, storedSteps, type NextSteps, type StepLink } from '../next-steps.ts';

const row = (svg: string, label: string | null | undefined, title: string, tap: () => unknown, look = '', end: Content = nothing): TemplateResult => html`
  <div class="row next">
    <span class="row-kind">${icon(svg)}</span>
    <button type="button" class="btn ${look}" @click=${tap}>${label ? html`<small>${label}</small>` : nothing}${title}</button>${end}
  </div>`;

/** So many milliseconds the user waits for the ways that the server knows. Then those of the stored workflow are offered. */
const PATIENCE = 5000;

/** Whether a case is still at the same step. Each download gives a step another id on the device, and one that was made here gets its id on the server later. */
const isSame = (before: CaseStep | undefined, now: CaseStep | undefined): boolean =>
  (before?.id_pratiche_r ? before.id_pratiche_r === now?.id_pratiche_r : before?.id_workflow_r === now?.id_workflow_r);

/** The active step of a case, and the ways on from it. */
@customElement('case-ways')
export class CaseWays extends LoadingPart<NextSteps> {
  @property({ attribute: false }) head!: CaseListRow;
  @property({ attribute: false }) active: CaseStep | undefined;
  /** Whether the case is as on the server. It is undefined while this is being found out. */
  @property({ attribute: false }) online: boolean | undefined;
  @property({ attribute: false }) settings!: Settings;
  /** Is told where the case was moved. */
  @property({ attribute: false }) moved!: (moved: Moved, forwarded: boolean) => void;
  /** Brings the case into line with the server. */
  @property({ attribute: false }) refresh!: () => Promise<void>;

  protected override async load(meanwhile: (content: NextSteps) => void): Promise<NextSteps> {
    const { head, active, online } = this;
    if (!active) return { links: [], online: online === true };
    const stored = async (): Promise<NextSteps> => {
      await new Promise((resolve) => { setTimeout(resolve, PATIENCE); });
      return storedSteps(db, active, true);
    };
    if (online === undefined) return stored(); // once it is known, this begins anew
    if (online) stored().then(meanwhile).catch(console.warn);
    return idPra_getNextSteps(db, head, active, online);
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    const hasMoved = changed.has('active') && !isSame(changed.get('active'), this.active);
    if (hasMoved) this.content = undefined;
    if (this.hasUpdated && (hasMoved || changed.has('online'))) void this.initialize();
  }

  protected override draw({ links, message, online }: NextSteps): TemplateResult {
    const { active, settings } = this;
    return html`
      <div class="timeline" id="avanzaBtnCont">
        ${active?.id_workflow_r ? html`
          <div class="row now">
            <span class="row-kind">${active.progressivo}</span>
            <div class="row-text"><p class="row-line">${text('mob.Pra_PassoWorkflow')}</p><h3 class="row-title" id="passoAttualePraticaLabel">${active.titolo_wf_r}</h3></div>
          </div>` : nothing}
        ${links.map((link) => this.way(link, online))}
        ${settings.PRAPI === 'S' && online && active ? row(shareSocialOutline, null, text('mob.Pra_InoltraPratica'), () => this.assign(), 'bare') : nothing}
      </div>
      ${links.length > 0 ? nothing : this.isLoading || this.online === undefined ? waiting() : html`<p class="nothing">${message || text('mob.Pra_passoNonGestOffline')}</p>`}`;
  }

  private way(link: StepLink, online: boolean): TemplateResult | typeof nothing {
    const { titolo_link, titolo_r, avanza, avanza_e_prendi, proibito, avanza_msg = text('mob.Pra_passoNonGestOffline') } = link;
    const [label, title, take] = [namesWays() ? titolo_link : null, titolo_r ?? '', () => this.take(link)];
    if (goesBack(link)) return row(arrowUndoOutline, null, text('mob.Pra_PassoPrecedente'), take, 'bare');
    const close = online && closesCase(link)
      ? html`<button type="button" class="btn" aria-label="${text('mob.Pra_Chiusa')}: ${title}" @click=${take}>${icon(checkmarkDoneOutline)}</button>` : nothing;
    if (!online || avanza === 'S' || avanza_e_prendi === 'S') return row(arrowForwardOutline, label, title, () => this.take({ ...link, chiudi: 'N' }), '', close);
    if (proibito === 'S') return row(banOutline, label, title, () => tell(avanza_msg), 'off', close);
    return closesCase(link) ? row(checkmarkDoneOutline, label, title, take) : nothing;
  }

  /** Takes the case along a way. The company may want to know who gets it, unless it is closed or goes back. */
  private async take(link: StepLink): Promise<void> {
    const { active } = this;
    if (!await idOrd_openConfirm(link.titolo_r ?? '', text(closesCase(link) ? 'mob.Pra_ConfermaChiusura' : 'mob.Pra_ConfermaAvanzamento'))) return;
    if (this.settings.PRDNA === 'S' && !closesCase(link) && !goesBack(link)) await this.assign(link, active);
    else await act(async () => this.end(await this.move({}, link, active)), text('mob.Load_AvanzaPra'));
  }

  /** Lets the user say who gets the case. Without a way it is forwarded. */
  private async assign(link?: StepLink, active = this.active): Promise<void> {
    this.end(await open('praticaAvanzaInoltra', { head: this.head, link, move: (assignee) => this.move(assignee, link, active) }), !link);
  }

  private end(moved: Moved | undefined, forwarded = false): void {
    if (moved && this.isConnected) this.moved(moved, forwarded); // otherwise the page shows another case
  }

  /**
   * Moves the case from the step at which the user has decided it. The result is undefined if the case is no longer there: the office has moved it meanwhile, or
   * the answer was lost, and a second try would move it once more.
   */
  private async move(assignee: Assignee, link: StepLink | undefined, from: CaseStep | undefined): Promise<Moved | undefined> {
    const { head, content } = this;
    const isSilent = this.isLoading && !content?.online; // the user needn't wait for it a second time
    const renew = (): Promise<void> => leavable(this.refresh).finally(drawn);
    try {
      if (!link && !this.online) await renew(); // after a first try without a connection
      if (!isSame(from, this.active)) throw new MovedMeanwhile();
      return await idPra_avanzaPratica(db, { ...assignee, head, active: this.active!, online: this.online === true && !isSilent, ...(link && { link }) });
    } catch (error) {
      const reason = await renew().then(() => error, (failure: unknown) => failure); // if the case is gone by now, the user is told that
      if (this.isConnected && isSame(from, this.active)) throw error; // nothing has moved, so the user can try again
      const isKept = await keepText(db, head.id_pratica_t, assignee.note);
      void attempt(async () => { throw reason; }).then(() => (isKept ? attempt(renew) : undefined)); // the user is told, but has nothing more to confirm
      return undefined;
    }
  }
}
