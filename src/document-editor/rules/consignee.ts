import type { DestinatariRow } from '#database/rows.ts';

/**
 * The consignee of a new document. The company can want the first one of the customer ("P"). Otherwise it is the one that is visited, or the usual one ("D"),
 * or the one with the code that the company has set. "N" means none.
 */
export function usualConsignee(consignees: readonly DestinatariRow[], visited: string | null | undefined, setting: string): DestinatariRow | undefined {
  if (setting === 'P') return consignees[0];
  if (visited) return consignees.find(({ id_destinatario }) => String(id_destinatario) === visited);
  if (setting === 'D') return consignees.find(({ sn_default }) => sn_default === 'S');
  return setting && setting !== 'N' ? consignees.find(({ cod_soggetto }) => cod_soggetto === setting) : undefined;
}
