// The end of the wizard: a contract is sent or mailed, and a mandate is closed.
import { big } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idP_spedisciProspectToMrv } from '#contacts/prospects/send.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { sharedOut } from '../rules/completion.ts';
import { isHolderBilled, partyIn, type Role } from '../rules/parties.ts';
import { LAST } from '../rules/road.ts';
import { documentOf } from '../sending/document.ts';
import { contentOf, filesOf, requireSigned } from '../sending/files.ts';
import { mailContract } from '../sending/mail.ts';
import { summaryNotes } from '../sending/notes.ts';
import { putContract } from '../sending/post.ts';
import { completion, idContrHlv_getCampagne } from './completion.ts';
import { change, draft, setup } from './draft.ts';
import { renameParty } from './save.ts';

/** Refuses shares of the agents that are not exactly 100 percent. */
export function verificaCateneAgenti(): void {
  if (!big(sharedOut(completion.value)).eq(100)) throw new Failure(text('mob.Cohv_SommaNO100'));
}

/** Sends the contract with its files, and returns what the server says. Prospects are sent first, because the back office makes customers of them. */
export async function impostaSpedizioneContratto(db: Sql): Promise<string> {
  await requireSigned(draft.value);
  const notes = await storeNotes(db); // before a prospect becomes a customer: they say where it comes from, if the sending fails
  for (const roles of isHolderBilled(draft.value) ? [['INT', 'FAT']] as const : [['INT'], ['FAT']] as const) await sendParty(db, roles);
  const files = await contentOf(await filesOf(draft.value));
  return putContract(db, draft.value.id_app!, documentOf(draft.value, { notes, completion: completion.value, files }));
}

/** Sends a party that is still a prospect, given its roles. The contract continues with the customer that it becomes. */
async function sendParty(db: Sql, roles: readonly Role[]): Promise<void> {
  const person = partyIn(draft.value, roles[0]!);
  if (person?.tipo !== 'P') return;
  const now = await idP_spedisciProspectToMrv(db, person.id_qel!, { asCustomer: true });
  for (const role of roles) await renameParty(db, role, now);
  if (now.tipo === 'P') throw new Failure(`${text('mob.Cohv_NotYetCustomer')} ${person.rag_soc_ric}`); // the back office would take the prospect's id for a customer's
}

/** Stores the notes of the last step, and returns them. */
async function storeNotes(db: Sql): Promise<string> {
  const { campaign, hotel } = completion.value;
  const notes = summaryNotes(draft.value, completion.value, {
    campaign: (await idContrHlv_getCampagne()).find(([number]) => number === campaign)?.[1] ?? '', hotel: setup.value.hotels.find(({ cod }) => cod === hotel)?.desc ?? '',
  });
  await db.run(sql`UPDATE contratti_hlv SET note_riepilogative = ${notes} WHERE id_app = ${draft.value.id_app!}`);
  change({ note_riepilogative: notes });
  return notes;
}

/** Opens a mail with the files of the contract. On the last step it has the new notes. */
export async function mailDraft(db: Sql, withNotes: boolean): Promise<void> {
  const isLast = draft.value.step === LAST;
  await mailContract(db, draft.value, { withNotes, ...(isLast && { notes: await storeNotes(db) }) });
}

/** Closes a mandate that is signed. It is never sent. */
export const idContrHlv_chiudiMandato = async (db: Sql): Promise<void> => {
  await requireSigned(draft.value);
  await db.run(sql`UPDATE contratti_hlv SET stato = 'S', whenlog = ${Date.now()} WHERE id_app = ${draft.value.id_app!}`);
};
