import { currentKey } from '#contacts/current-key.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { partyIn, type Role } from '../rules/parties.ts';
import { partyOf } from '../saved/load.ts';
import { idContHlv_salvaContratto } from '../saved/save.ts';
import { change, draft } from './draft.ts';

/** Stores the contract that is open. The first time it gets an id and a number. */
export async function saveDraft(db: Sql): Promise<void> {
  for (const role of ['INT', 'FAT'] as const) {
    const person = partyIn(draft.value, role);
    if (person?.tipo !== 'P') continue;
    const key: SubjectKey = { tipo: 'P', id: person.id_qel! };
    const now = currentKey(key);
    if (now !== key) await renameParty(db, role, now); // something else has sent the prospect meanwhile
  }
  const { id_app, nr_doc_web } = await idContHlv_salvaContratto(db, draft.value);
  change({ id_app: id_app!, nr_doc_web: nr_doc_web ?? null });
}

/** Names a party as the server knows it now. */
export async function renameParty(db: Sql, role: Role, { tipo, id }: SubjectKey): Promise<void> {
  const person = await partyOf(db, tipo, String(id));
  change(role === 'INT' ? { tp_intest: tipo, id_intest: String(id), dati_intest: person } : { tp_sogfat: tipo, id_sogfat: String(id), dati_sogfat: person });
}
