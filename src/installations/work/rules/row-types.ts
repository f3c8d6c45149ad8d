import type { TextKey } from '#base/texts.ts';
import type { SettingCode, Settings } from '#core/setting-codes.ts';

interface TypeSettings {
  readonly label: TextKey;
  /** The class that says which articles belong to the type, and the values that count. */
  readonly code: SettingCode;
  readonly values: SettingCode;
  /** "S" if such rows belong to the case as a whole and not to a part of its installation. */
  readonly headOnly: SettingCode;
}

/** What can be reported on a case: labour, spare parts and travel. */
export type RowType = 'F' | 'R' | 'V';

export const rowTypes: Readonly<Record<RowType, TypeSettings>> = {
  F: { label: 'mob.Pra_Forfait', code: 'CAFOR', values: 'VAFOR', headOnly: 'FABIL' },
  R: { label: 'mob.Pra_Ricambi', code: 'CARIC', values: 'VARIC', headOnly: 'RABIL' },
  V: { label: 'mob.Pra_Varie', code: 'CADIA', values: 'VADIA', headOnly: 'VABIL' },
};

interface EnabledTypes {
  readonly types: readonly RowType[];
  /** Whether all rows belong to the case as a whole. */
  readonly insGenerico: boolean;
}

/** The types of rows that can be reported on a part of the installation or, without one, on the case as a whole. */
export function idImp_getTipiRicambioAbilitati(settings: Settings, node: number | null = null): EnabledTypes {
  const used = (['F', 'R', 'V'] as const).filter((type) => settings[rowTypes[type].code]);
  const ofHead = used.filter((type) => settings[rowTypes[type].headOnly] === 'S');
  return node ? { types: used.filter((type) => !ofHead.includes(type)), insGenerico: false } : { types: ofHead, insGenerico: ofHead.length === used.length };
}

/** The class of the articles that belong to a type, and its values. */
export const classOf = (settings: Settings, type: RowType): { readonly code: string; readonly values: readonly string[] } =>
  ({ code: settings[rowTypes[type].code] ?? '', values: (settings[rowTypes[type].values] ?? '').split(';').filter(Boolean) });
