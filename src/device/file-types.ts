// The types of files by their extensions: "pdf" is application/pdf. The table is empty until it is loaded.
export let mime_type_json: Readonly<Record<string, string>> = {};

/** Loads the table. */
export async function all_caricaMimeType(): Promise<void> {
  mime_type_json = (await import('../../resources/json/mime_type_json.json')).default;
}

/** The type of a file by its name, or an empty text: "OFFER.PDF" is application/pdf. */
export const mimeTypeOf = (name: string): string => mime_type_json[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? '';
