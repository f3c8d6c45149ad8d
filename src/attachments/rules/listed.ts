/** What the server lists: each type, and after it its attachments. */
interface Listed { readonly area: string | null; readonly tipo_tp: number | null; readonly desc_tp: string | null; readonly area_tp?: string | null }

/** The attachments of such a list, each with its type. Those before the first type keep their own. */
export function attachmentsIn<T extends Listed>(list: readonly T[]): T[] {
  let type: Partial<Listed> = {};
  return list.flatMap((entry) => {
    if (entry.area !== 'T') return [{ ...entry, ...type }];
    const { tipo_tp, desc_tp, area_tp } = entry;
    type = { tipo_tp, desc_tp, ...(area_tp !== undefined && { area_tp }) };
    return [];
  });
}
