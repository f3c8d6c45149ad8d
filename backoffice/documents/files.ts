// The files that devices add to documents: attachments and signed PDFs.
import { addedTo, change, keep, listed, pathOf, type StoredFile, type Upload } from '../attachments/store.ts';
import { Refusal, type Caller, type Calls, type Who } from '../call.ts';
import { asksFor } from '../words.ts';
import { sentDocument } from './sending.ts';

/** The files that the server has of a document. */
export const filesOf = (who: Who, document: number): StoredFile[] => addedTo(who, { field: 'id_testa', id: document });

interface DocumentUpload extends Upload { readonly id_testa: string }

function keepFor(who: Caller, sent: DocumentUpload, isSigned: boolean): StoredFile {
  const document = sentDocument(who, Number(sent.id_testa));
  if (!document) throw new Refusal('Documento non trovato');
  if (asksFor('#no-files', JSON.stringify(document.righe_note))) throw new Refusal('File rifiutato');
  return keep(who, { field: 'id_testa', id: Number(sent.id_testa) }, sent, isSigned);
}

function uploadAllegatoDocumento(sent: DocumentUpload, who: Caller): string {
  const file = keepFor(who, sent, false);
  return sent.id_allegato ? 'OK' : JSON.stringify([{ id_allegato: file.id_allegato, path: pathOf(who, file), nome: file.name }]);
}

export const documentFiles: Calls = {
  'res/mobile/DocumentiApp/getAllegatiDocumento': {
    root: 'all_doc',
    post: ({ id_testa }: { id_testa: number }, who) => ({ risultato: listed(who, filesOf(who, id_testa).filter(({ isSigned }) => !isSigned), { 3: 'Foto', 4: 'Capitolati' }) }),
  },
  'res/mobile/DocumentiApp/uploadAllegatoDocumento': { upload: uploadAllegatoDocumento },
  'res/mobile/DocumentiApp/uploadDocumentoFirmato': { upload: (sent: DocumentUpload, who) => { keepFor(who, sent, true); return 'OK'; } },
  'res/mobile/DocumentiApp/eliminaAllegato': { root: 'del_all', post: change(() => undefined) },
  'res/mobile/DocumentiApp/modificaAllegato': { root: 'mod_all', post: change((file, { nome: name, descrizione: desc }) => ({ ...file, name, desc })) },
};
