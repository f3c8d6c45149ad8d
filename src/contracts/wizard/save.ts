import type { Sql } from '#database/database.ts';
import { idContHlv_salvaContratto } from '../saved/save.ts';
import { change, draft } from './draft.ts';

/** Stores the contract that is open. The first time it gets an id and a number. */
export async function saveDraft(db: Sql): Promise<void> {
  const { id_app, nr_doc_web } = await idContHlv_salvaContratto(db, draft.value);
  change({ id_app: id_app!, nr_doc_web: nr_doc_web ?? null });
}
