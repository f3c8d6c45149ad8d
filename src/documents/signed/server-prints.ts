// PDFs that the server makes of documents and cases. Some of them get signatures that are drawn on the device.
import { typeRecords, typeRows } from '#attachments/types.ts';
import { Failure, worded } from '#base/failure.ts';
import { asCode, asText, listOf, mapOf, needed, orElse, recordOf, type Read } from '#base/reading.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { all_downloadFile } from '#core/server/download.ts';
import { address, wordedUnlessRefused, type ServerError } from '#core/server/request.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import type { AllegatoTipoRow } from '#database/rows.ts';
import { cacheFolder } from '#device/files.ts';
import { all_apriFile } from '#device/open-file.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { isSignedOnDevice } from '../rules/features.ts';

/** A document or a case, by its id on the server. */
type Printed = { readonly id_testa: number } | { readonly id_pratica_t: number };

const signatureInfo = recordOf({
  /** The documents that will be printed, by their ids on the server. */
  documenti: mapOf(recordOf({ cod_doc: needed(asCode), nr_doc: asCode })),
  /** What signatures are for. */
  etichette: listOf(orElse(asText, '')),
  /** The signatures of each type of documents: "02" are two, with the first and the third label. */
  nfire: mapOf(asCode),
  /** "C" for each type of documents that is signed on the device. */
  tpfir: mapOf(asCode),
});
type SignatureInfo = Read<typeof signatureInfo>;

/** The pictures of signatures, by the server's ids of their documents. */
type Signatures = Readonly<Record<string, readonly string[]>>;

/** What the PDFs become as attachments. */
export type PdfType = Pick<AllegatoTipoRow, 'id_tipo_allegato' | 'descrizione' | 'filtro' | 'estensioni' | 'sn_upload'>;

const nothingPrinted = (place: number): Failure => new Failure(`${text('mob.Plan_NessunModuloCompilato')} (${place})`);

/** Asks which signatures are needed. A server that doesn't answer this needs none. */
async function all_getInfoFirmeDocumenti(db: Sql, company: number, printed: Printed): Promise<SignatureInfo> {
  const { risultato } = await callServer(
    db, 'res/mobile/DocumentiApp/getInfoFirmeDocumenti', { aziende: company, ...printed }, 'info_firme_doc', recordOf({ risultato: signatureInfo }))
    .catch((error: ServerError): { risultato: SignatureInfo } => {
      if (error.refused) throw new Failure(error.message, { cause: error });
      return { risultato: {} };
    });
  if (!risultato) throw nothingPrinted(2);
  return risultato;
}

/** Lets the customer sign each document that is signed on the device. */
async function collectSignatures({ documenti = {}, etichette = [], nfire = {}, tpfir = {} }: SignatureInfo): Promise<Signatures> {
  const signatures: Record<string, readonly string[]> = {};
  const documents = Object.entries(documenti).map(([id, document]) => ({ id, ...document }));
  for (const { id, cod_doc, nr_doc } of documents) {
    const places = nfire[cod_doc] ?? '';
    if (!places || !isSignedOnDevice(tpfir[cod_doc])) continue;
    const about = documents.length > 1 ? `${cod_doc} ${nr_doc ?? ''} - ` : '';
    const images = await open('firmaPanel', { labels: Array.from(places, (place) => about + (etichette[Number(place)] ?? '')) });
    if (!images) throw new Failure(`${text('mob.Doc_impossibileStampare')}<br>${text('mob.Doc_FirmaNonRilevata')}`);
    signatures[id] = images;
  }
  return signatures;
}

/** Has the PDFs made, with these signatures in them. */
async function all_getFileDocumenti(db: Sql, company: number, printed: Printed, firme: Signatures): Promise<{ paths: readonly string[]; types: PdfType[] }> {
  const { risultato = [], aree = [] } = await callServer(
    db, 'res/mobile/DocumentiApp/getFileDocumenti', { aziende: company, ...printed, firme }, 'imp_file', recordOf({ risultato: listOf(asText), aree: typeRecords }))
    .catch(wordedUnlessRefused((reason) => `${text('mob.Doc_impScaricareDoc')} (0 - ${reason})`));
  if (risultato.length === 0) throw nothingPrinted(1);
  return { paths: risultato, types: typeRows('DOCUM', aree) };
}

/** Has the PDFs of a document or a case made. The customer signs them first, where signatures are drawn on the device. */
export async function all_generaPdfDocumentiOnline(db: Sql, company: number, printed: Printed): Promise<{ paths: readonly string[]; types: PdfType[]; signatures: Signatures }> {
  const signatures = await collectSignatures(await leavable(() => all_getInfoFirmeDocumenti(db, company, printed)));
  return { ...await leavable(() => all_getFileDocumenti(db, company, printed, signatures)), signatures };
}

/** Opens the printed case. */
export async function all_scaricaDocumentiPratica(db: Sql, company: number, id_pratica_t: number): Promise<void> {
  const { paths } = await all_generaPdfDocumentiOnline(db, company, { id_pratica_t });
  const name = safeName(`${await idExt_getValoreCfgPropByCodice(db, 'REPR2', company)}.pdf`);
  await leavable(() => all_downloadFile(cacheFolder, name, address.value + paths[0]!)
    .catch(worded((reason) => `${text('mob.G_ImpossibileCaricareDati')} (3 - ${reason})`)));
  await all_apriFile(await cacheFolder.url(name), 'application/pdf', name).catch(worded(() => `${text('mob.G_ImpossibileAccedereAlFile')} (DOC_PRA)`));
}
