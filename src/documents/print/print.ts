// Prints a document with the templates of its type.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { provinceOf } from '#contacts/rules/person-text.ts';
import { userName } from '#core/company/company.ts';
import { getUTEFI } from '#core/company/modules.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { cleaned } from '#ui/markup.ts';
import { typesOf, vatCodesOf } from '../configuration.ts';
import type { DocumentHeader } from '../header.ts';
import { rowAmount } from '../rules/amounts.ts';
import { vatIdOf } from '../rules/document.ts';
import { isSignedOnDevice } from '../rules/features.ts';
import { byId } from '../rules/vat.ts';
import { partyOf, subjectOf } from '../surroundings.ts';
import { filled, rowTemplate, type Values } from './rules/template.ts';
import { footValues, headValues, numberOf, rowValues, wordValues, type PrintedRow } from './rules/values.ts';
import { creaPdfOffline, sharePdf, withTime } from './save.ts';
import { placesIn, signedOnDevice } from './signatures.ts';

const failed = (reason = ''): Failure => new Failure(`${text('mob.Doc_impossibileStampare')}${reason && `<br>${reason}`}`);

const nameOf = (header: DocumentHeader): string => withTime(`${header.cod_doc}-${numberOf(header)}`);

/** Prints a document, and hands the PDF to other apps. If its type says so, the customer signs it first. */
export const printDocument = async (db: Sql, header: DocumentHeader): Promise<void> => sharePdf(await pageOf(db, header), nameOf(header));

/** Prints a document into a folder, and returns the path of the PDF in `documentsFolder`. */
export const savePrint = async (db: Sql, header: DocumentHeader, folder: string): Promise<string> =>
  creaPdfOffline({ html: await pageOf(db, header) }, nameOf(header), folder);

/** The page, signed by the customer if the type of the document has signatures that are drawn on the device. */
async function pageOf(db: Sql, header: DocumentHeader): Promise<string> {
  const page = await composed(db, header);
  if (!isSignedOnDevice(header.TPFIR)) return page;
  if (!placesIn(page)) throw failed(text('mob.Doc_NoTagFirmaInTpl'));
  const signed = await signedOnDevice(page);
  if (!signed) throw failed(text('mob.Doc_FirmaNonRilevata'));
  return signed;
}

async function composed(db: Sql, header: DocumentHeader): Promise<string> {
  const type = (await typesOf(header.id_ditta)).find(({ cod }) => cod === header.cod_doc);
  const body = rowTemplate(type?.corpoD ?? '');
  if (!type?.testaD || !body) throw failed();
  const { subject } = await partyOf(db, subjectOf(header), header.id_ditta);
  const agent = getUTEFI()?.split('_')[2] || userName();
  const words = wordValues(header, userName());
  const fill = (template: string, values: Values = {}): string => filled(template, { ...words, ...values });
  return `<div style="width: 98%">
    ${fill(type.testaD, headValues(header, { ...subject, provincia: provinceOf(subject) }, { markup: cleaned(header.info_impianto ?? '') }))}
    ${fill(body.before)}${(await rowsOf(db, header)).map((row) => fill(body.row, row)).join('')}${fill(body.after)}
    <div>${fill(type.piedeD ?? '', footValues(header, agent))}</div>
  </div>`;
}

async function rowsOf(db: Sql, { id_app, id_ditta }: DocumentHeader): Promise<Values[]> {
  const rows = await step('PDF 1', db.select<PrintedRow>(sql`SELECT * FROM vsg_doc_r WHERE id_testa_app = ${id_app} ORDER BY id_rigo_app`));
  const codes = rows.length ? byId(await vatCodesOf(id_ditta)) : {};
  return rows.map((row) => rowValues(row, rowAmount(row), codes[vatIdOf(row) ?? '']));
}
