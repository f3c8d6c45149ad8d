// The files that devices add to documents, cases and events, and those that the server has from the beginning.
import { perDevice, type Caller, type Who } from '../call.ts';
import { heeding } from '../words.ts';

/** What files belong to, named as the field that has its id: `id_testa` is a document. */
export type OwnerField = 'id_testa' | 'id_pratica_t' | 'id_pratica_r' | 'id_evento' | 'id_art';
export interface FileOwner { readonly field: OwnerField; readonly id: number }

export interface StoredFile {
  readonly id_allegato: number;
  readonly owner: FileOwner;
  readonly type: number;
  readonly name: string;
  readonly desc: string;
  readonly mime_type: string;
  readonly size: number;
  readonly dt_ini: number;
  readonly isSigned: boolean;
  readonly content: File;
}

const FIRST = 700_001;
const files = perDevice((): (StoredFile | undefined)[] => []);

/** The files that devices have added to something. */
export const addedTo = ({ uuid }: Pick<Who, 'uuid'>, { field, id }: FileOwner): StoredFile[] =>
  files(uuid).filter((one): one is StoredFile => one?.owner.field === field && one.owner.id === id);

export interface Upload {
  readonly file: File;
  readonly filename: string;
  readonly desc: string;
  readonly area_allegato: string;
  /** The attachment that the file replaces. */
  readonly id_allegato?: string;
}

/** Stores a file, unless its name or description asks for an error. */
export function keep(who: Caller, owner: FileOwner, { file, filename: name, desc, area_allegato, id_allegato }: Upload, isSigned = false): StoredFile {
  return heeding(who, `${name} ${desc}`, `file ${name} of ${owner.field} ${owner.id}`, () => {
    const all = files(who.uuid);
    const place = id_allegato ? Number(id_allegato) - FIRST : all.length;
    return all[place] = {
      id_allegato: FIRST + place, owner, type: Number(area_allegato), name, desc, mime_type: file.type, size: file.size, dt_ini: Date.now(), isSigned, content: file,
    };
  });
}

/** Changes or deletes an attachment. */
export const change = (next: (file: StoredFile, sent: { nome: string; descrizione: string }) => StoredFile | undefined) =>
  (sent: { id_allegato: number; nome: string; descrizione: string }, { uuid }: Caller): object => {
    const place = sent.id_allegato - FIRST;
    const file = files(uuid)[place];
    if (!file) return { risultato: [{ status: 'KO', msg: 'Allegato non trovato' }] };
    files(uuid)[place] = next(file, sent);
    return { risultato: [{ status: 'OK' }] };
  };

/** The address of a file, which can be requested without a login. */
export const pathOf = ({ uuid }: Pick<Who, 'uuid'>, { id_allegato, name }: StoredFile): string => `allegati/${uuid}/${id_allegato}/${encodeURIComponent(name)}`;

/** The file at such an address. */
export function attachedFile(path: string): Response | undefined {
  const [, uuid = '', id] = /^allegati\/([^/]+)\/(\d+)\//.exec(path) ?? [];
  const file = id && files(uuid)[Number(id) - FIRST];
  return file ? new Response(file.content, { headers: { 'content-type': file.mime_type } }) : undefined;
}

/** The attachments in the form of the app's lists: each type, and after it its attachments. */
export const listed = (who: Who, attached: readonly StoredFile[], types: Readonly<Record<number, string>>): object[] =>
  [...new Set(attached.map(({ type }) => type))].map((type) => ({ tipo_tp: type, desc_tp: types[type], area_tp: 'N' })).flatMap((type) => [
    { area: 'T', ...type },
    ...attached.filter((one) => one.type === type.tipo_tp).map((one) => ({
      area: 'A', ...type, id_documento_all: one.id_allegato, id_allegato: one.id_allegato, name: one.name, desc: one.desc, path: pathOf(who, one), mime_type: one.mime_type,
      dim_kb: `${Math.ceil(one.size / 1000)} kB`, dt_ini: one.dt_ini, ute_ins: 'Anna Rossi',
    })),
  ]);
