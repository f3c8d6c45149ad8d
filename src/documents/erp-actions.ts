// What the user can do with a document of the ERP.
import { acceptsMissingPrices } from '#articles/prices/missing.ts';
import { idSMaga_checkDISAN, idSMaga_checkDISTM } from '#articles/stock/gates.ts';
import { all_apriAllegato } from '#attachments/open.ts';
import { Failure, step } from '#base/failure.ts';
import { asText, listOf, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { ask } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';
import { show } from '#ui/stack.ts';
import { idO_duplicaDocumento } from './copy/duplicate.ts';
import { orderOf, type DocumentHeader } from './header.ts';
import { idO_apriDocInCorso } from './open.ts';
import { personOf } from './surroundings.ts';

/** Opens the PDF that the back office makes of the document. */
export async function downloadPdf(db: Sql, { id_ditta, id_doc_erp, id_sogg }: DocumentHeader): Promise<void> {
  if (!idDev_checkNetwork()) throw new Failure(`${text('mob.G_NoConnAlert')} (idDownloadPdf)`);
  const payload = { aziende: id_ditta, id_doc: id_doc_erp || null, id_sog: id_sogg || null };
  const { risultato } = await leavable(() => step('idDownloadPdf',
    callServer(db, 'res/mobile/DocumentiApp/linkPdfDoc', payload, 'pdfDoc', recordOf({ risultato: listOf(asText) }))));
  if (!risultato?.[0]) throw new Failure(text('mob.G_NessunDatoRicevuto'));
  await all_apriAllegato(risultato[0], `Doc_ERP_${id_doc_erp}.pdf`, 'application/pdf');
}

/** Copies the document into a new one, and opens the copy. Its prices are those of today, which may have to be downloaded first. */
export async function duplicateDocument(db: Sql, source: DocumentHeader): Promise<void> {
  if (!await idSMaga_checkDISAN(db, personOf(source)) || !await idSMaga_checkDISTM(db) || !await acceptsMissingPrices(db, source)) return;
  const { id_app, cod_doc, nr_doc_web, remarks } = await idO_duplicaDocumento(db, source.id_app!);
  await (remarks.length > 0
    ? ask(text('mob.Doc_DocDuplicatoConErrori'), remarks.map((remark) => `- ${remark}`).join('<br>'))
    : ask('', `${text('mob.Doc_DocDuplicato')}<br>${cod_doc} ${nr_doc_web}`));
  const copy = await idO_apriDocInCorso(db, { id: id_app! });
  if (copy) await show('idEditDoc', orderOf(copy));
}
