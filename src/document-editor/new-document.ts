// Begins a new document.
import { acceptsMissingPrices } from '#articles/prices/missing.ts';
import { idSMaga_checkDISTM } from '#articles/stock/gates.ts';
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idRubr_getDestinatariSoggetto, type Party } from '#contacts/subject.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import type { DestinatariRow } from '#database/rows.ts';
import { newHeader } from '#documents/begin.ts';
import { typesOf, type DocumentType } from '#documents/configuration.ts';
import { idO_ControllaScad } from '#documents/credit.ts';
import { orderOf } from '#documents/header.ts';
import { requireActive } from '#documents/open.ts';
import { idO_getCodDocAbilitati, reasons } from '#documents/rules/types.ts';
import { partyOf } from '#documents/surroundings.ts';
import { ask, onlyOrChosen } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import { usualConsignee } from './rules/consignee.ts';
import { requireSeason } from './season.ts';

interface Wanted {
  readonly subject: SubjectKey;
  /** The case that the document will belong to. */
  readonly idCase?: number;
  /** The consignee that is being visited. */
  readonly visited?: string | null | undefined;
}

/** Lets the user choose the type of a new document and write its header, and opens it. It ends when the user leaves the editor. */
export async function newDocument(db: Sql, { subject: key, idCase, visited }: Wanted): Promise<void> {
  if (!await idSMaga_checkDISTM(db)) return;
  const party = await partyOf(db, key, getIdDitta());
  requireActive(party);
  const consignee = key.tipo === 'S' ? usualConsignee(await consigneesOf(db, party), visited, setting('DESAU')) : undefined;
  const credit = await idO_ControllaScad(db, { subject: key, inDispute: party.terms.blocco === 'S', isNew: true, show: true });
  const type = credit && await chooseType(party);
  if (!type) return;
  await requireSeason(db, getIdDitta(), type);
  const header = await newHeader(db, { type, party, credit, consignee, idCase });
  if (!await acceptsMissingPrices(db, header)) return;
  const saved = await open('idTestaDocContainer', header);
  if (saved && saved !== 'deleted') await open('idEditDoc', orderOf(saved));
}

const consigneesOf = (db: Sql, { subject }: Party): Promise<DestinatariRow[]> => idRubr_getDestinatariSoggetto(db, subject.id_sogg!, getIdDitta());

/** The type of the new document. If there is only one, the user is not asked. */
async function chooseType({ subject }: Party): Promise<DocumentType | undefined> {
  const none = text('mob.Doc_NessunCodDocAbilitato');
  const all = await typesOf(getIdDitta()).catch(worded((reason) => `${none}<br>( ${reason} )`));
  const who = { ...subject, tipo: subject.tipo as 'S' | 'P' };
  const types = idO_getCodDocAbilitati(all, who, { order: setting('ORDDO') });
  if (types.length === 0) {
    if (await ask('', none, { details: `${text('mob.G_Dettagli')}...`, ok: text('mob.G_Ok') }) === 'details') await ask(none, reasons(all, who));
    return undefined;
  }
  return onlyOrChosen(text('mob.Doc_CodDoc'), types, ({ cod, des }) => `${cod} - ${des}`);
}
