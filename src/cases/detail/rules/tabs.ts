import type { Settings } from '#core/setting-codes.ts';
import type { CaseListRow } from '../../case.ts';

export type Tab = 'head' | 'history' | 'next' | 'notes' | 'linked';

/** The tabs of a case. The letters in the company's setting VSPIA stand for further tabs: with P the history of the steps replaces the notes of the last one, C are linked cases. */
export function tabsOf({ id_pratica_t }: Pick<CaseListRow, 'id_pratica_t'>, { VSPIA = '' }: Settings): Tab[] {
  if (id_pratica_t < 0) return ['head']; // the server must know a case before it can have anything else
  return [...VSPIA.includes('P') ? ['head', 'history', 'next'] as const : ['head', 'next', 'notes'] as const, ...VSPIA.includes('C') ? ['linked'] as const : []];
}
