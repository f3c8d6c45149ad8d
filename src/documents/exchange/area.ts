// How documents are synchronised, for whole companies and for single customers or prospects.
import { text } from '#base/texts.ts';
import type { Area } from '#core/area.ts';
import { idO_updateDataPuntuale, subjectSyncTime } from '#core/last-sync.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { changesSince, serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { ask } from '#ui/dialogs.ts';
import { ofSubject } from '../of-person.ts';
import { downloadDocuments } from './download.ts';
import { idO_getInfoAz } from './information.ts';
import { idO_inviaDocConTentatoInvio } from './send-again.ts';
import { idO_inviaAllegatiDocNonSincronizzati, sendWaitingPdfs } from './waiting-files.ts';

export const documentArea: Area = {
  code: '_DOCU', label: 'mob.G_Documenti', tag: 'DocSync', modules: ['_DOCU', '_SURF'], section: 'doc',
  button: { id: 'idImpDocumenti', label: 'mob.G_Documenti', done: 'mob.G_SyncDocTerminata' },
  before: idO_getInfoAz,
  async run(db, company, since) {
    await idO_inviaDocConTentatoInvio(db, sql`id_ditta = ${company}`);
    await sendWaitingFiles(db, company);
    await downloadDocuments(db, { company, since });
  },
};

/** Synchronises the documents of a customer or prospect. */
export async function idSO_syncDocPerSogg(db: Sql, company: number, subject: SubjectKey): Promise<void> {
  const whenlog = serverTime();
  const key = { area: '_DOCU', tp_object: `SOG_${subject.tipo}`, id_object: String(subject.id), id_ditta: company } as const;
  const last = await subjectSyncTime(db, key);
  await idO_inviaDocConTentatoInvio(db, sql`id_ditta = ${company} AND ${ofSubject(subject)}`);
  await sendWaitingFiles(db, company);
  await downloadDocuments(db, { company, subject, since: last ? changesSince(last) : undefined });
  await idO_updateDataPuntuale(db, { ...key, whenlog });
}

async function sendWaitingFiles(db: Sql, company: number): Promise<void> {
  const pdfs = await sendWaitingPdfs(db, company);
  const attachments = await idO_inviaAllegatiDocNonSincronizzati(db, sql`id_ditta = ${company}`);
  const refused = [...pdfs, ...attachments.map(({ name, error }) => `${name}: ${error}`)];
  // The notice that the synchronisation has ended would replace another notice.
  if (refused.length > 0) void ask(text('mob.G_Attenzione'), [text('mob.Doc_ErroriInvioAll'), ...refused].join('<br>'));
}
