/*
 * Shows jobs as a tree that can be folded, and starts an activity for the work item that is
 * tapped, or answers with it if the jobs were offered by the caller. The jobs are fetched once and
 * kept as a promise. Folding changes only the set of unfolded keys and has the list load again,
 * and the source then picks the visible nodes from the kept jobs.
 */
import { signal } from '@preact/signals-core';
import { layersOutline, timerOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import type { PagedList } from '#ui/paged-list.ts';
import { empty, iconButton, treeRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { onePage, type Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import { startJobActivity } from '../activities.ts';
import type { ActivityEvent, JobItem } from '../records.ts';
import { jobTree, turned, visibleNodes, type JobNode } from '../rules/job-tree.ts';
import { att_getCommesseFromPraTImpT } from '../server.ts';

declare global {
  interface Elements { attivitaCommesseTree: JobTree }
}

interface Shown {
  readonly event: ActivityEvent;
  /** The jobs that the user chooses from. Then the tree answers with the work item that he taps. */
  readonly offered?: readonly JobNode[];
}

/** The jobs of an event's case or installation. A tap on a work item starts an activity for it. */
@screen('attivitaCommesseTree')
export class JobTree extends Screen<Shown, JobItem> {
  /**
   * Keys of the nodes whose children are visible. It starts empty, and each turn puts a new set in
   * its place.
   */
  private readonly unfolded = signal<ReadonlySet<string>>(new Set());
  private readonly selected = signal('');
  /**
   * Kept as a promise, so that a second load during the first one shares its request.
   */
  private jobs: Promise<readonly JobNode[]> | undefined;
  private readonly source: Source<JobNode> = onePage([], async () => {
    const { event: { idpra, id_imp_t }, offered } = this.params;
    // Offered jobs need no request. Otherwise the server is asked for the case and installation of
    // the event, and jobTree shapes the answer.
    this.jobs ??= offered ? Promise.resolve(offered) : att_getCommesseFromPraTImpT(db, idpra, id_imp_t).then(jobTree);
    // A failed request must not stay in the field, or each later load would get the same error
    // again. It is forgotten and the error thrown on, so this load still fails and the next one
    // asks the server anew.
    const jobs = await this.jobs.catch((error) => { this.jobs = undefined; throw error; });
    return visibleNodes(jobs, this.unfolded.value);
  });

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.Att_SelCommessa'), {
        about: this.params.event.titolo ?? null,
        end: iconButton(timerOutline, text('mob.G_Attivita'), () => void open('attivitaList', { event: this.params.event, onlyJobs: true })),
      })}
      <paged-list .source=${this.source} .key=${({ key }: JobNode) => key} .row=${this.row} .none=${empty(layersOutline, text('mob.G_NoData'))}></paged-list>`;
  }

  private readonly row = (node: JobNode): TemplateResult => {
    const { key, level, shown, children, item } = node;
    const { cod, des, var: variant, col, qta, qta_eva, um, des_lav, cons, cons_da_trasf } = shown;
    const figures = {
      'mob.Att_Var': variant, 'mob.Att_Col': col, 'mob.Att_Qta': qta, 'mob.Att_Evasa': qta_eva, 'mob.Att_Cons': cons, 'mob.Att_DaTrasf': cons_da_trasf,
    } as const;
    // Only undefined counts as missing, so a delivered quantity of 0 is still shown. The unit
    // follows the last figure: with a quantity of 5 and 0 delivered, it stands after the 0.
    const given = Object.entries(figures).filter(([, figure]) => figure !== undefined);
    // The description is the title, with the code in its place if there is none. Nodes with an
    // item can be chosen. Other nodes can be turned if they have children, and otherwise don't
    // react to a tap.
    return treeRow({
      level, title: des || (cod ?? ''),
      ...(level !== 2 && cod && { code: cod }),
      ...(!item && { unfolded: this.unfolded.value.has(key) }),
      lines: given.map(([label, figure], i) => html`${text(label as keyof typeof figures)} <b>${figure}</b> ${i === given.length - 1 ? um : ''}`),
      ...(des_lav && { end: html`<span class="badge">${des_lav}</span>` }),
      selected: this.selected.value === key,
      ...(item ? { open: () => this.choose(node) } : children.length > 0 && { turn: () => this.turn(node) }),
    });
  };

  private turn(node: JobNode): void {
    // The new set must be in place before the list is loaded again, because the source reads it
    // while loading.
    this.unfolded.value = turned(this.unfolded.value, node);
    void attempt(async () => this.querySelector<PagedList<JobNode>>('paged-list')?.initialize());
  }

  /** The tree stays open, so that the user can start the next activity from here. */
  private readonly choose = ({ key, item }: JobNode): Promise<void> => act(async () => {
    // Marks the tapped item first, so that it is visible while the activity is being started.
    this.selected.value = key;
    // Only nodes with an item get this handler, which is why the item can be taken as present
    // below.
    if (this.params.offered) this.close(item);
    else await startJobActivity(db, this.params.event, item!);
  });
}
