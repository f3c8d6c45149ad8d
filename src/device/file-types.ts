// The types of files by their extensions: "pdf" is application/pdf, and com.adobe.pdf on iOS. The tables are empty until they are loaded.
type Table = Readonly<Record<string, string>>;

export let mime_type_json: Table = {};
export let ios_uti_json: Table = {};

/** Loads both tables. */
export async function all_caricaMimeType(): Promise<void> {
  const [types, identifiers] = await Promise.all([import('../../resources/json/mime_type_json.json'), import('../../resources/json/ios_uti_json.json')]);
  mime_type_json = types.default;
  ios_uti_json = identifiers.default;
}

/** The type of a file by its name, or an empty text: "OFFER.PDF" is application/pdf. */
export const mimeTypeOf = (name: string): string => mime_type_json[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? '';
