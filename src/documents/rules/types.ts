// The types of documents that can be written for a customer or prospect.
import type { DocumentType } from '../configuration.ts';

interface Subject {
  readonly tipo: 'S' | 'P';
  /** "C": customer. "F": supplier. */
  readonly tp_sog: string | null;
  /** The kind of the subject. */
  readonly cod_tp_sog: string | null;
}

interface Choice {
  /** "D": by description. Otherwise by code. */
  readonly order?: string;
  /** The only codes that count, if they are given. */
  readonly allowed?: readonly string[] | undefined;
}

/** The types that can be used for a subject, in the order in which the user sees them. */
export function idO_getCodDocAbilitati(types: readonly DocumentType[], { tipo, tp_sog, cod_tp_sog }: Subject, { order = '', allowed }: Choice = {}): DocumentType[] {
  const suits = ({ cod, tp_vis, intesta_cli, intesta_for, cfg_doc_sog }: DocumentType): boolean =>
    (allowed?.includes(cod) ?? true) && tp_vis === 'U'
    && (tipo === 'P' || (tp_sog === 'C' && intesta_cli === 'S') || (tp_sog === 'F' && intesta_for === 'S'))
    && (!cfg_doc_sog?.length || cfg_doc_sog.includes(cod_tp_sog ?? ''));
  const key = order === 'D' ? 'des' : 'cod';
  return types.filter(suits).toSorted((a, b) => (a[key] < b[key] ? -1 : Number(a[key] > b[key])));
}

/** What decides whether a subject can have each type, for whoever has to find out why it can have none. */
export const reasons = (types: readonly DocumentType[], { tipo, tp_sog, cod_tp_sog }: Subject): string => [
  `tipo = ${tipo}, tp_sog = ${tp_sog}, cod_tp_sog = ${cod_tp_sog}`,
  ...types.map(({ cod, tp_vis, intesta_cli, intesta_for, cfg_doc_sog }) =>
    `${cod}: tp_vis = ${tp_vis}, intesta_cli = ${intesta_cli}, intesta_for = ${intesta_for}, cfg_doc_sog = ${String(cfg_doc_sog ?? '')}`),
].join('<br>');
