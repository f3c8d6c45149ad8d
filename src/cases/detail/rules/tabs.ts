import type { Settings } from '#core/setting-codes.ts';
import type { CaseListRow } from '../../case.ts';

export type Tab = 'head' | 'installation' | 'resource' | 'history' | 'next' | 'notes' | 'documents' | 'attachments' | 'questionnaires' | 'linked';

interface Content {
  readonly hasQuestionnaires?: boolean;
  /** Whether the user works with sales documents of the case's company. */
  readonly hasDocuments?: boolean;
  /** Those of the active step. */
  readonly notes?: readonly unknown[];
}

type Known = Pick<CaseListRow, 'id_pratica_t' | 'id_impianto_t' | 'id_risorsa'>;

/**
 * The tabs of a case. The letters in the company's setting VSPIA stand for further tabs: with P the history of the steps replaces the notes of the last one, I is the
 * installation, R the resource, D are sales documents, A attachments, and C linked cases.
 */
export function tabsOf({ id_pratica_t, id_impianto_t, id_risorsa }: Known, { VSPIA = '' }: Settings, { hasQuestionnaires, hasDocuments, notes = [] }: Content = {}): Tab[] {
  if (id_pratica_t < 0) return notes.length > 0 ? ['head', 'notes'] : ['head']; // the server must know a case before it can have anything else
  return [
    'head',
    ...VSPIA.includes('R') && id_risorsa ? ['resource'] as const : [],
    ...VSPIA.includes('I') && id_impianto_t ? ['installation'] as const : [],
    ...VSPIA.includes('P') ? ['history', 'next'] as const : ['next', 'notes'] as const,
    ...VSPIA.includes('D') && hasDocuments ? ['documents'] as const : [],
    ...VSPIA.includes('A') ? ['attachments'] as const : [],
    ...hasQuestionnaires ? ['questionnaires'] as const : [],
    ...VSPIA.includes('C') ? ['linked'] as const : [],
  ];
}

/** The tab that a case opens with. Maintenance (type M) is about the installation. */
export const firstTab = (head: CaseListRow, settings: Settings): Tab => (head.tipo === 'M' && tabsOf(head, settings).includes('installation') ? 'installation' : 'head');
