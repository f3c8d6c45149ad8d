import { checkmarkCircle, documentTextOutline, folderOpenOutline, timeOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import type { SignedFileEntry } from '#attachments/save-files.ts';
import { text } from '#base/texts.ts';
import { badge, icon, listRow } from '#ui/pieces.ts';

/** A PDF with whether it is signed. A tap opens it in the app that signs it. */
export const pdfRow = ({ name, firmato }: SignedFileEntry, lines: readonly string[], sign: () => unknown): TemplateResult => listRow({
  kind: [documentTextOutline, 'PDF'], title: name, lines, open: sign,
  end: firmato ? badge('good', checkmarkCircle, text('mob.G_Firma')) : badge('wait', timeOutline, text('mob.Qst_PDFNonFirmato')),
});

/** How a PDF is signed in another app, with the sign of the button that takes its signed copy. */
export const signHint = (): TemplateResult => html`<p class="section"><span>${text('mob.Qst_ChooseSigned')} ${icon(folderOpenOutline)}</span></p>`;
