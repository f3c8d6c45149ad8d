// The work on a case, below the parts of the installation that it belongs to.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { InstallationNode } from '../../tree/node.ts';
import type { StoredWork } from '../../work/list.ts';

/** A part of the installation or a row of work. The first row is neither: it stands for the whole installation. */
export interface BillingRow {
  readonly livello: number;
  readonly key: string;
  readonly node?: InstallationNode;
  readonly work?: StoredWork;
}

/** The installation with its parts, each with its work below it. Work on the case as a whole comes first. */
export function billingRows(nodes: readonly InstallationNode[], work: readonly StoredWork[]): BillingRow[] {
  const parts = new Map(nodes.filter(({ id_pra_imp_r }) => id_pra_imp_r).map((node) => [node.id_pra_imp_r, node])); // a part without an id has no work
  const below = new Map<InstallationNode | undefined, BillingRow[]>([undefined, ...nodes].map((node) => [node, []]));
  for (const row of work) {
    const part = parts.get(row.id_pratica_imp_r);
    below.get(part)!.push({ livello: part ? part.livello + 1 : 0, key: `W${row.id_pratica_art_app}`, work: row });
  }
  return [
    { livello: -1, key: '' }, ...below.get(undefined)!,
    ...nodes.flatMap((node) => [{ livello: node.livello, key: `N${node.ordinamento}`, node }, ...below.get(node)!]),
  ];
}

/** Whether a document can be made from a row. */
export const isBillable = ({ work }: BillingRow): boolean => work !== undefined && work.sn_doc_generato !== 'S';

/** The rows that can be selected with one: itself or, for a part, all that lie below it. */
export function selectableWith(rows: readonly BillingRow[], row: BillingRow): BillingRow[] {
  const start = rows.indexOf(row);
  const next = rows.findIndex(({ livello }, i) => i > start && livello <= row.livello);
  return rows.slice(start, row.work ? start + 1 : next < 0 ? undefined : next).filter(isBillable);
}

interface Sums { readonly all: Amount; readonly billed: Amount; readonly left: Amount }

/** The net amounts of the work: of all, of what is in documents, and of the rest. */
export function sumsOf(work: readonly StoredWork[]): Sums {
  const sum = (rows: readonly StoredWork[]): Amount => rounded(rows.reduce((sum, { imp_netto_rigo }) => sum.plus(big(imp_netto_rigo)), big(0)));
  const isBilled = ({ sn_doc_generato }: StoredWork): boolean => sn_doc_generato === 'S';
  return { all: sum(work), billed: sum(work.filter(isBilled)), left: sum(work.filter((row) => !isBilled(row))) };
}
