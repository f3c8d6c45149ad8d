// The files that devices add to documents: attachments and signed PDFs.
import { perDevice, Refusal, type Caller, type Calls, type Who } from '../call.ts';
import { asksFor, heeding } from '../words.ts';
import { sentDocument } from './sending.ts';

interface StoredFile {
  readonly id_allegato: number;
  /** The server's id of the document. */
  readonly document: number;
  readonly type: number;
  readonly name: string;
  readonly desc: string;
  readonly mime_type: string;
  readonly size: number;
  readonly isSigned: boolean;
}

const FIRST = 700_001;
const files = perDevice((): (StoredFile | undefined)[] => []);

/** The files that the server has of a document. */
export const filesOf = ({ uuid }: Who, document: number): StoredFile[] =>
  files(uuid).filter((one): one is StoredFile => one?.document === document);

interface Upload {
  readonly file: File;
  readonly filename: string;
  readonly desc: string;
  readonly area_allegato: string;
  readonly id_testa: string;
  /** The attachment that the file replaces. */
  readonly id_allegato?: string;
}

function keep(who: Caller, { file, filename: name, desc, area_allegato, id_testa, id_allegato }: Upload, isSigned: boolean): StoredFile {
  const document = sentDocument(who, Number(id_testa));
  if (!document) throw new Refusal('Documento non trovato');
  const words = JSON.stringify(document.righe_note);
  if (asksFor('#no-files', words)) throw new Refusal('File rifiutato');
  return heeding(who, name, `file ${name} of ${id_testa}`, () => {
    const all = files(who.uuid);
    const place = id_allegato ? Number(id_allegato) - FIRST : all.length;
    return all[place] = {
      id_allegato: FIRST + place, document: Number(id_testa), type: Number(area_allegato), name, desc, mime_type: file.type, size: file.size, isSigned,
    };
  });
}

const pathOf = ({ id_allegato, name }: StoredFile): string => `allegati/${id_allegato}/${encodeURIComponent(name)}`;

function uploadAllegatoDocumento(sent: Upload, who: Caller): string {
  const file = keep(who, sent, false);
  return sent.id_allegato ? 'OK' : JSON.stringify([{ id_allegato: file.id_allegato, path: pathOf(file) }]);
}

/** The attachments of a document, after the entry of their type. */
function getAllegatiDocumento({ id_testa }: { id_testa: number }, who: Caller): object {
  const attached = filesOf(who, id_testa).filter(({ isSigned }) => !isSigned);
  return {
    risultato: [...new Set(attached.map(({ type }) => type))].flatMap((type) => [
      { area: 'T', tipo_tp: type, desc_tp: 'Foto' },
      ...attached.filter((one) => one.type === type).map((one) => ({
        area: 'A', id_documento_all: one.id_allegato, id_allegato: one.id_allegato, name: one.name, desc: one.desc, path: pathOf(one), mime_type: one.mime_type,
        dim_kb: `${Math.floor(one.size / 1000)} kB`,
      })),
    ]),
  };
}

/** Changes or deletes an attachment. */
const change = (next: (file: StoredFile, sent: { nome: string; descrizione: string }) => StoredFile | undefined) =>
  (sent: { id_allegato: number; nome: string; descrizione: string }, { uuid }: Caller): object => {
    const place = sent.id_allegato - FIRST;
    const file = files(uuid)[place];
    if (!file) return { risultato: [{ status: 'KO', msg: 'Allegato non trovato' }] };
    files(uuid)[place] = next(file, sent);
    return { risultato: [{ status: 'OK' }] };
  };

export const documentFiles: Calls = {
  'res/mobile/DocumentiApp/getAllegatiDocumento': { root: 'all_doc', post: getAllegatiDocumento },
  'res/mobile/DocumentiApp/uploadAllegatoDocumento': { upload: uploadAllegatoDocumento },
  'res/mobile/DocumentiApp/uploadDocumentoFirmato': { upload: (sent: Upload, who) => { keep(who, sent, true); return 'OK'; } },
  'res/mobile/DocumentiApp/eliminaAllegato': { root: 'del_all', post: change(() => undefined) },
  'res/mobile/DocumentiApp/modificaAllegato': { root: 'mod_all', post: change((file, { nome: name, descrizione: desc }) => ({ ...file, name, desc })) },
};
