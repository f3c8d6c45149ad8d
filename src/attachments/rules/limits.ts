// What the type of an attachment allows, and how a file is brought into line with it.
import { safeName } from '#base/safe-name.ts';
import type { NewRow } from '#database/insert.ts';

/** What decides about the files of a type. The server also sends such records with its requests. */
export type AttachmentType = Pick<NewRow<'allegato_tipo'>, 'dimensione_max' | 'estensioni' | 'ottimizza_img' | 'descrizione'> & { readonly id_tipo_allegato: number };

/** The largest size in KB of a file whose type has no limit of its own. */
export const all_dimensioneMaxAllegati = 1_000_000;

/** The largest size in KB. */
export const limitOf = ({ dimensione_max }: Pick<AttachmentType, 'dimensione_max'>): number => dimensione_max || all_dimensioneMaxAllegati;

/** The extensions that a type allows, in lower case. An empty list allows all. */
export const extensionsOf = ({ estensioni }: Pick<AttachmentType, 'estensioni'>): string[] =>
  (estensioni ?? '').toLowerCase().split(',').map((one) => one.trim()).filter(Boolean);

/** Whether photos can be attached. */
export function takesPhotos(type: Pick<AttachmentType, 'estensioni'>): boolean {
  const extensions = extensionsOf(type);
  return extensions.length === 0 || extensions.includes('jpg');
}

/** The name of a file before its extension, and the extension with its point. */
export function split(name: string): [base: string, extension: string] {
  const point = name.lastIndexOf('.');
  return point < 0 ? [name, ''] : [name.slice(0, point), name.slice(point)];
}

/** Whether a file can be the copy of one with this name: "Order 5 (1).pdf" of "Order 5.pdf". Some apps write accents apart from their letters. */
export const isCopyOf = (name: string, copy: string): boolean => copy.normalize().startsWith(split(name)[0].normalize());

/** Shortens the name of a file, by default to what the server can store. The extension stays. */
export function shortened(name: string, most = 255): string {
  const [base, extension] = split(name);
  return base.slice(0, Math.max(0, most - extension.length)) + extension;
}

/** The name of a file on the device. No system takes more than 255 bytes, and what the app adds to the name needs some of them. */
export const fileName = (name: string): string => safeName(shortened(name, 100));

/** The size at which a picture is sent: its longer side has at most 1920 pixels. */
export function reduced(width: number, height: number): [width: number, height: number] {
  const longer = Math.max(width, height, 1920);
  const side = (pixels: number): number => Math.max(1, Math.floor(pixels * 1920 / longer));
  return [side(width), side(height)];
}
