import type { InstallationFile } from '../node.ts';

/** The files of a list in which a row with the type comes before its files. Each one gets its type. */
export function filesOf(list: readonly InstallationFile[]): InstallationFile[] {
  let type: Pick<InstallationFile, 'tipo_tp' | 'desc_tp' | 'area_tp'> = { tipo_tp: null, desc_tp: null, area_tp: null };
  return list.flatMap((entry) => {
    if (entry.area !== 'T') return [{ ...entry, ...type }];
    type = { tipo_tp: entry.tipo_tp, desc_tp: entry.desc_tp, area_tp: entry.area_tp };
    return [];
  });
}
