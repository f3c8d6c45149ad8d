// Reads a document with all that the user needs to work on it.
import { idSMaga_checkDISAN } from '#articles/stock/gates.ts';
import { big, rounded } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idExt_caricaInfoComSogPerId, type Party } from '#contacts/subject.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { leavable } from '#ui/mask.ts';
import { typesOf } from './configuration.ts';
import { idO_ControllaScad } from './credit.ts';
import type { DocumentHeader } from './header.ts';
import { idO_caricaDocumentoOnline } from './online.ts';
import { headerOf, type DocumentRecord } from './storage/record.ts';
import { caseOf } from './storage/links.ts';
import { storeServerCopy } from './storage/server-copy.ts';
import { storedFields, type Stored } from './stored-fields.ts';
import { partyOf, personOf, subjectOf, surroundingsOf } from './surroundings.ts';

/** A document by its local id, or as the server has sent it if it is only there. */
export type Which = { readonly id: number } | { readonly online: DocumentRecord };

const none = rounded(big(0));
const unchecked = { CKCON: 'N', CKINS: 'N', GGBLO: '', esposizione: none, scaduto: none, scadDtSync: 0, giorniAlBlocco: 0 };

/**
 * Reads a document that the user wants to open. There is no answer if he doesn't want to continue. The documents of the ERP can only be read. In a case the data of
 * the customer may be older than today, and one that is only on the server can be read without them.
 */
export async function idO_apriDocInCorso(db: Sql, wanted: Which, fromCase = false): Promise<DocumentHeader | undefined> {
  if (!fromCase && !await hasNewestData(db, wanted)) return undefined; // only what is read after this is new
  const which = await withRows(db, wanted);
  const document = await read(db, which);
  const isChangeable = canChange(document);
  const key = subjectOf(document);
  const company = document.id_ditta!;
  const party = await (isChangeable ? partyOf(db, key, company) : idExt_caricaInfoComSogPerId(db, key.id, key.tipo, company)).catch((error: Error): Party => {
    if (!fromCase || document.id_app) throw error;
    return { subject: personOf(document), terms: {} };
  });
  if (isChangeable) requireActive(party);
  const credit = isChangeable ? await idO_ControllaScad(db, { subject: key, inDispute: party.terms.blocco === 'S', isNew: false, show: true }) : unchecked;
  if (!credit) return undefined;
  const onlyThere = 'online' in which ? { righe: which.online.righe ?? [], note_online: which.online.righe_note ?? [] } : {};
  return { ...await headerFrom(db, document, party), ...credit, ...onlyThere };
}

const canChange = ({ id_app, id_doc_erp }: Stored): boolean => Boolean(id_app) && !id_doc_erp;

/** Whether a document that can be changed has the data of today, if its company wants this. They are downloaded if the user agrees. */
async function hasNewestData(db: Sql, which: Which): Promise<boolean> {
  const document = await read(db, which);
  return !canChange(document) || idSMaga_checkDISAN(db, personOf(document));
}

/** Reads the rows of an ERP document from the server if the device doesn't have them. */
async function withRows(db: Sql, which: Which): Promise<Which> {
  if ('online' in which) return which;
  const [bare] = await db.select<DocumentiRow>(sql`
    SELECT * FROM documenti WHERE id_app = ${which.id} AND id_doc_erp <> '' AND NOT EXISTS (SELECT 1 FROM documenti_r WHERE id_testa_app = id_app)`);
  if (!bare) return which;
  const company = bare.id_ditta!;
  const online = await leavable(() => idO_caricaDocumentoOnline(db, { company, id: { erp: bare.id_doc_erp! } }));
  const id = await storeServerCopy(db, online, { types: await typesOf(company) });
  return id === undefined ? { online } : { id };
}

/** Fails if no documents can be written for a customer or prospect any more. */
export function requireActive({ subject: { tipo, attivo_sn } }: Party): void {
  if (attivo_sn !== 'S') throw new Failure(text(tipo === 'S' ? 'mob.Doc_SoggettoNonAttivo' : 'mob.Doc_ProspectNonAttivo'));
}

async function read(db: Sql, which: Which): Promise<Stored> {
  if ('online' in which) {
    return { ...headerOf(which.online, undefined), id_app: null } as Stored;
  }
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${which.id}`);
  if (!document) throw new Failure(text('mob.Doc_DocNonRiconosciuto'));
  return document;
}

/** Completes a document with all that the user needs to work on it. */
async function headerFrom(db: Sql, document: Stored, party: Party): Promise<Omit<DocumentHeader, keyof typeof unchecked>> {
  const code = document.cod_doc ?? '';
  const [types, idCase] = await Promise.all([typesOf(document.id_ditta!), caseOf(db, document)]);
  const settings = await surroundingsOf(db, party, { code, type: types.find(({ cod }) => cod === code), idCase });
  return { ...settings, ...await storedFields(document, settings), nuovoDoc: false };
}
