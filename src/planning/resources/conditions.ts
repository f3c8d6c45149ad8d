// The conditions of a search for resources.
import { qst_getTipoDatiAttrPerTipoAttr } from '#questionnaires/rules/storage-kind.ts';
import type { ResourceFilterDef } from './records.ts';

/** What the user has entered for a condition, with the texts that are shown for both. A day has the members `da` and `a`. */
interface Entered { readonly valore: unknown; readonly des: string; readonly shown: string }
/** The entries by the codes of their conditions. */
export type Conditions = Readonly<Record<string, Entered>>;

/** Sets a condition, or takes it away if nothing is entered. */
export function withCondition(conditions: Conditions, { cod }: ResourceFilterDef, entered?: Entered): Conditions {
  const { [cod]: _, ...others } = conditions;
  return entered ? { ...others, [cod]: entered } : others;
}

/** The conditions as they are sent. */
export const sentConditions = (offered: readonly ResourceFilterDef[], conditions: Conditions) => offered.filter(({ cod }) => conditions[cod]).map(({ cod, tipo_dato }) =>
  ({ id_attr_cfg: cod, tipo_dato: qst_getTipoDatiAttrPerTipoAttr(tipo_dato), valore: conditions[cod]!.valore }));
