// Copies a document of the ERP into a new one.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idRubr_getDestinatariSoggetto } from '#contacts/subject.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { newHeader } from '../begin.ts';
import { paymentTermsOf, seasonsOf, typesOf, vatCodesOf } from '../configuration.ts';
import { idO_ControllaScad } from '../credit.ts';
import { orderOf, type DocumentHeader } from '../header.ts';
import { requireActive } from '../open.ts';
import { openDatesFor } from '../rows/delivery.ts';
import { copiedHeader, type Copy } from '../rules/copied-header.ts';
import { idO_getCodDocAbilitati } from '../rules/types.ts';
import { byId, NO_VAT } from '../rules/vat.ts';
import { saveHeader } from '../save-header.ts';
import { readNotes, writeNotes } from '../storage/notes.ts';
import { partyOf, subjectOf } from '../surroundings.ts';
import { addRows, prepareRows } from './rows.ts';

export interface Duplicate extends Pick<DocumentHeader, 'id_app' | 'cod_doc' | 'nr_doc_web'> {
  /** What could not be taken over. */
  readonly remarks: readonly string[];
}

/** Copies a document with its articles at today's prices. */
export async function idO_duplicaDocumento(db: Sql, id: number): Promise<Duplicate> {
  try {
    const { header, remarks } = await headerFor(db, id);
    const rows = await prepareRows(db, header, id);
    const notes = await readNotes(id);
    return await db.transaction(async (db) => { // an app that is closed meanwhile leaves no half order behind
      const copy = orderOf(await saveHeader(db, header));
      const { id_app, cod_doc, nr_doc_web } = copy.value;
      if (notes.length > 0) {
        await update(db, 'documenti', { note: 'S' }, sql`id_app = ${id_app}`);
        await writeNotes(id_app!, notes);
      }
      return { id_app, cod_doc, nr_doc_web, remarks: [...remarks.map((key) => text(key)), ...await addRows(db, copy, rows)] };
    });
  } catch (error) {
    return worded((reason) => `${text('mob.Doc_ImpDuplicareDoc')}:<br>${reason}`)(error as Error);
  }
}

async function headerFor(db: Sql, id: number): Promise<Copy> {
  const [source] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  if (!source) throw new Failure(text('mob.Doc_DocNonRiconosciuto'));
  const { id_ditta, id_sogg, cod_doc } = source;
  const company = id_ditta!;
  const subject = subjectOf(source);
  const party = await partyOf(db, subject, company);
  requireActive(party);
  const types = idO_getCodDocAbilitati(await typesOf(company), { ...party.subject, tipo: subject.tipo });
  const type = types.find(({ cod }) => cod === cod_doc);
  if (!type) throw new Failure(text('mob.Doc_CodDocNonTrovato'));
  const credit = await idO_ControllaScad(db, { subject, inDispute: party.terms.blocco === 'S', isNew: true, show: false });
  if (!credit) throw new Failure(text('mob.Doc_InsBloccato4Contenzioso'));
  const header = await newHeader(db, { type, party, credit });
  const copy = copiedHeader(header, source, {
    seasons: await seasonsOf(company), payments: await paymentTermsOf(company, 'all'),
    open: (await openDatesFor(db, header))?.decadi,
    consignees: subject.tipo === 'S' ? await idRubr_getDestinatariSoggetto(db, id_sogg!, company) : [],
  });
  const { id_iva } = copy.header;
  if (!id_iva || id_iva === NO_VAT || byId(await vatCodesOf(company))[id_iva]) return copy;
  return { header: { ...copy.header, id_iva: NO_VAT, des_iva: '- - -' }, remarks: [...copy.remarks, 'mob.Doc_IvaTestaNonRiportata'] };
}
