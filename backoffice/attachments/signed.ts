// Prints of documents that customers sign: with signatures that were drawn on the device, or for another app.
import { PDFDocument } from '@cantoo/pdf-lib';
import type { DocumentRecord } from '../../src/documents/storage/record.ts';
import { perDevice, type Calls, type Who } from '../call.ts';
import { attachmentTypes, types } from '../documents/configuration.ts';
import { documentIds, documentWith } from '../documents/demo.ts';
import { sentDocument } from '../documents/sending.ts';

interface Asked { readonly id_testa?: number; readonly id_pratica_t?: number }
type Signatures = Readonly<Record<string, readonly string[]>>;

/** The document that is asked for, or those of a case. */
function documentsOf(who: Who, { id_testa, id_pratica_t }: Asked): DocumentRecord[] {
  const all = id_testa ? [sentDocument(who, id_testa)] : [...documentIds(who).keys()].map((id) => documentWith(who, id));
  return all.filter((one): one is DocumentRecord => Boolean(one?.id_mrv) && (!id_pratica_t || Number((one as Asked).id_pratica_t) === id_pratica_t));
}

const perType = (member: 'nfire' | 'tpfir'): object => Object.fromEntries(types.map((type) => [type.cod, type[member]]));

const getInfoFirmeDocumenti = (asked: Asked, who: Who): object => ({
  risultato: {
    documenti: Object.fromEntries(documentsOf(who, asked).map(({ id_mrv, cod_doc, nr_doc_web }) => [id_mrv, { cod_doc, nr_doc: String(nr_doc_web) }])),
    etichette: ['Cliente', 'Agente', 'Vettore'], nfire: perType('nfire'), tpfir: perType('tpfir'),
  },
});

const signatures = perDevice(() => new Map<string, readonly string[]>());

/** A contract has its conditions in a second file. */
function getFileDocumenti({ firme, ...asked }: Asked & { firme: Signatures }, who: Who): object {
  const documents = documentsOf(who, asked);
  for (const { id_mrv } of documents) signatures(who.uuid).set(String(id_mrv), firme[id_mrv!] ?? []);
  const names = (code: string): string[] => (code === 'CV' ? ['ordine', 'condizioni'] : ['ordine']);
  return {
    risultato: documents.flatMap(({ id_mrv, cod_doc }) => names(cod_doc!).map((name) => `da-firmare/${who.uuid}/${id_mrv}/${name}.pdf`)),
    aree: attachmentTypes.map((type) => ({ ...type, sn_upload: 'S' })),
  };
}

async function drawn(title: string, images: readonly string[]): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const page = pdf.addPage();
  page.drawText(title, { x: 72, y: 720 });
  for (const [i, image] of images.entries()) page.drawImage(await pdf.embedPng(image), { x: 72 + i * 160, y: 120, width: 140, height: 60 });
  return pdf.save();
}

/** Such a print, at its address. */
export function printToSign(path: string): Response | undefined {
  const [, uuid, id, name] = /^da-firmare\/([^/]+)\/(\d+)\/(\w+)\.pdf$/.exec(path) ?? [];
  if (!uuid) return undefined;
  const content = drawn(`${name} ${id}`, signatures(uuid).get(id!) ?? []);
  const body = new ReadableStream({ async start(stream) { stream.enqueue(await content); stream.close(); } });
  return new Response(body, { headers: { 'content-type': 'application/pdf' } });
}

export const printsToSign: Calls = {
  'res/mobile/DocumentiApp/getInfoFirmeDocumenti': { root: 'info_firme_doc', post: getInfoFirmeDocumenti },
  'res/mobile/DocumentiApp/getFileDocumenti': { root: 'imp_file', post: getFileDocumenti },
};
