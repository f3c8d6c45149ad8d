// The tree of jobs with their articles, phases and work items.
import type { Job, JobItem, ShownOfJob } from '../records.ts';

type Article = NonNullable<Job['articoli']>[number];
type Phase = NonNullable<Article['fasi']>[number];
type Work = NonNullable<NonNullable<Phase['tp_mate']>[number]['mate']>[number];

export interface JobNode {
  readonly key: string;
  /** 0 for a job, 1 for an article, 2 for a phase, 3 for a work item. */
  readonly level: 0 | 1 | 2 | 3;
  readonly shown: ShownOfJob;
  readonly children: readonly JobNode[];
  /** What an activity for this work item takes over. */
  readonly item?: JobItem;
}

/** The nodes of all jobs. Of the materials of a phase only the work items count. */
export const jobTree = (jobs: readonly Job[]): JobNode[] => jobs.map((job, j) => ({
  key: `${j}`, level: 0, shown: job, children: (job.articoli ?? []).map((article, a) => ({
    key: `${j}.${a}`, level: 1, shown: article, children: (article.fasi ?? []).map((phase, p) => ({
      key: `${j}.${a}.${p}`, level: 2, shown: phase, children: worksOf(phase).map((work, w) => ({
        key: `${j}.${a}.${p}.${w}`, level: 3, shown: work, children: [], item: itemOf({ job, article, phase, work }),
      })),
    })),
  })),
}));

const worksOf = ({ tp_mate }: Phase): Work[] => (tp_mate ?? []).filter(({ us_mat }) => us_mat === 'L').flatMap(({ mate }) => mate ?? []);

const itemOf = ({ job, article, phase, work }: { job: Job; article: Article; phase: Phase; work: Work }): JobItem => ({
  id_comm: job.id_comm, cod_comm: job.cod, des_comm: job.des, cod_comm_art: article.cod, des_comm_art: article.des,
  cod_comm_fase: phase.cod, des_comm_fase: phase.des, id_comm_lav: work.id_comm_lm, cod_comm_lav: work.cod, des_comm_lav: work.des,
});

/** The nodes that are visible when these are unfolded. */
export const visibleNodes = (nodes: readonly JobNode[], unfolded: ReadonlySet<string>): JobNode[] =>
  nodes.flatMap((node) => [node, ...unfolded.has(node.key) ? visibleNodes(node.children, unfolded) : []]);

/** Folds or unfolds a node. What is below a node that unfolds is folded. */
export function turned(unfolded: ReadonlySet<string>, { key }: JobNode): ReadonlySet<string> {
  const others = [...unfolded].filter((other) => other !== key && !other.startsWith(`${key}.`));
  return new Set(unfolded.has(key) ? others : [...others, key]);
}

/** The parts of the tree that lead to work items with a code. */
export const withCode = (nodes: readonly JobNode[], code: string): JobNode[] => nodes
  .map((node) => ({ ...node, children: withCode(node.children, code) }))
  .filter(({ children, item }) => children.length > 0 || item?.cod_comm_lav === code);

/** The work items of a tree. */
export const workItems = (nodes: readonly JobNode[]): JobItem[] => nodes.flatMap(({ item, children }) => (item ? [item] : workItems(children)));
