import { asCode, asNumber, asText, listOf, needed, orElse, recordOf, type Read, type Reader } from '#base/reading.ts';

const typeFields = { tipo_tp: asNumber, desc_tp: asText };
const type = recordOf(typeFields);

const attachment = recordOf({
  ...typeFields,
  id_allegato: needed(asNumber),
  /** The id of an attachment of a document. */
  id_documento_all: asNumber,
  name: needed(asText),
  desc: asText,
  /** Its path on the server. One without a path can't be opened. */
  path: orElse(asText, ''),
  mime_type: asText,
  dim_kb: asText,
  /** When it was added: milliseconds, or the date as text. */
  dt_ini: (sent, odd) => new Date(Number(sent) || asText(sent, odd) || 0).getTime() || undefined,
  ute_ins: asText,
  sn_upload: asCode,
});
type Attachment = Read<typeof attachment>;

const kind = recordOf({ area: asCode });

/** Reads the attachments that the server lists: a record for each type, and after it those of its attachments. Those before the first type name their own. */
export const attachmentList: Reader<readonly Attachment[]> = (sent, odd) => {
  let current: Read<typeof type> | undefined;
  const entry: Reader<Attachment> = (sent, odd) => {
    if (kind(sent, odd)?.area === 'T') {
      current = type(sent, odd);
      return undefined;
    }
    const found = attachment(sent, odd);
    return found && { ...found, ...current };
  };
  return listOf(entry, 'id_allegato')(sent, odd);
};

/** Such a list on the device. */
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
