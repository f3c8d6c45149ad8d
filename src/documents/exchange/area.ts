// How documents are synchronised, for whole companies and for single customers or prospects.
import { text } from '#base/texts.ts';
import type { Area } from '#core/area.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { ask } from '#ui/dialogs.ts';
import { ofSubject } from '../of-person.ts';
import { downloadDocuments, downloadOfSubject } from './download.ts';
import { idO_getInfoAz } from './information.ts';
import { tellLateChanges } from './late-changes.ts';
import { idO_inviaDocConTentatoInvio } from './send-again.ts';
import { idO_inviaAllegatiDocNonSincronizzati, sendWaitingPdfs } from './waiting-files.ts';

export const documentArea: Area = {
  code: '_DOCU', label: 'mob.G_Documenti', tag: 'DocSync', modules: ['_DOCU', '_SURF'], section: 'doc',
  button: { id: 'idImpDocumenti', label: 'mob.G_Documenti', done: 'mob.G_SyncDocTerminata' },
  before: idO_getInfoAz,
  async run(db, company, since) {
    await sendWaiting(db, company);
    const kept = await downloadDocuments(db, { company, since });
    tellKept(db, company, kept);
    return since && kept.length > 0 ? 'again' : undefined; // the server names a deleted document only once
  },
};

/** Synchronises the documents of a customer or prospect. */
export async function idSO_syncDocPerSogg(db: Sql, company: number, subject: SubjectKey): Promise<void> {
  await sendWaiting(db, company, ofSubject(subject));
  tellKept(db, company, await downloadOfSubject(db, company, subject));
}

/** Tells the user, without waiting for him, which documents keep unsent work although the server has deleted them or the ERP has taken them. */
function tellKept(db: Sql, company: number, deleted: readonly string[]): void {
  if (deleted.length > 0) void ask(text('mob.G_Attenzione'), [text('mob.Doc_KeptUnsent'), ...deleted].join('<br>'));
  void tellLateChanges(db, company);
}

/** Sends what waits in a company: files, and the documents of `which` with theirs. The signed PDFs go first, so that none is sent twice in the same run. */
async function sendWaiting(db: Sql, company: number, which: Query = sql`TRUE`): Promise<void> {
  const refused = [...await sendWaitingPdfs(db, company), ...await idO_inviaDocConTentatoInvio(db, sql`id_ditta = ${company} AND ${which}`)];
  const attachments = await idO_inviaAllegatiDocNonSincronizzati(db, sql`id_ditta = ${company}`);
  refused.push(...attachments.map(({ name, error }) => `${name}: ${error}`));
  // The notice that the synchronisation has ended would replace another notice.
  if (refused.length > 0) void ask(text('mob.G_Attenzione'), [text('mob.Doc_ErroriInvioAll'), ...refused].join('<br>'));
}
