// What the server tells about a catalogue: its tree and its classes. Its file on the device has both in the same way.
import { asCode, asFlag, asId, asNumber, asText, asTruth, jsonOf, listOf, mapOf, needed, recordOf, unlessZero, type Read, type Reader, type RecordOf } from '#base/reading.ts';

const ownFields = {
  idcat: needed(asNumber),
  text: asText,
  /** Whether it has articles and no other nodes. */
  leaf: asTruth,
  /** Whether what it contains is shown with pictures. */
  im: asTruth,
  /** The link of its picture. */
  img: asText,
  /** Descriptions in markup, by language. */
  txt_nodo: jsonOf(mapOf(asText)),
};

/** A node as the server sends it. */
export interface NodeRecord extends RecordOf<typeof ownFields> { readonly items?: readonly NodeRecord[] | undefined }
const node: Reader<NodeRecord> = recordOf({ ...ownFields, items: (sent, odd) => nodeList(sent, odd) });
export const nodeList = listOf(node, 'idcat');

/** A class of articles. */
const classOfCatalogue = recordOf({
  /** The code of the class. */
  cdt: needed(asCode),
  /** The letter of its kind. */
  tpcls: asCode,
  /** Its title. Without one `des` is the title. */
  dlt: asText,
  des: asText,
  /** "G": articles are filtered by it. "D": the details of articles show it. */
  tip: asCode,
  /** Its place in the details. */
  ord: asNumber,
  /** If one of these is set, the details show only this value: its id, its text, its number or its date. */
  idcls: asId,
  valc: asText,
  valn: unlessZero,
  vald: unlessZero,
  /** Markup that stands in place of the value. */
  htm: asText,
  /** The file name of an icon. */
  ico: asCode,
  /** "S" if the value is shown as a picture. */
  img: asFlag,
});
export type ClassOfCatalogue = Read<typeof classOfCatalogue>;
export const classList = listOf(classOfCatalogue, 'tip', 'cdt', 'idcls', 'valc', 'valn', 'vald');

/** The file of a catalogue. Earlier versions wrote what the server had sent. */
export const catalogueFile = recordOf({ items: nodeList, flt: classList });
