// Downloads a single person with all that belongs to it.
import { idO_inserisciListini, priceList } from '#articles/price-lists.ts';
import { step } from '#base/failure.ts';
import { asNumber, listOf, orElse, type Read } from '#base/reading.ts';
import { syncClassesOf } from '#core/classes/download.ts';
import { idO_updateDataPuntuale } from '#core/last-sync.ts';
import { refusalOf } from '#core/server/refusal.ts';
import { serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { keyOf, personRecord, personWith, priceListsOf } from '../record.ts';
import { markIncomplete, storePeople } from '../store.ts';
import { idRubr_getAnagrafica } from '../subject.ts';
import { askForPerson, type SinglePerson } from './server-records.ts';
import { idRubr_syncInfoCom } from './terms.ts';

export interface WantedPerson extends SinglePerson {
  /** Whether to download the terms of a customer or prospect again. One that the address book has not brought always comes with them. */
  readonly terms?: boolean;
  /** The same for the classes of a customer, which decide about its discounts. */
  readonly classes?: boolean;
}

/** A customer or prospect comes with its contact persons and price lists. */
const wholeRecord = personWith({ lis: priceListsOf, id_iva_pra_man: orElse(asNumber, 0), contatti: listOf(personRecord), listini: listOf(priceList, 'idl') });

/** Downloads and stores a person. Returns false if the server doesn't have it. */
export async function fetchPerson(db: Sql, wanted: WantedPerson): Promise<boolean> {
  const { company, kind, id, terms, classes } = wanted;
  const whenlog = serverTime();
  const isSubject = kind === 'S' || kind === 'P'; // the others have no contact persons, and their ids may equal those of prospects
  const record = await askForPerson(db, wanted, wholeRecord);
  if (!record) return !isSubject; // for the others an empty answer may mean that the server does not know the call
  const [known] = await idRubr_getAnagrafica(db, kind, id, company);
  const isWhole = known !== undefined && known.whenlog_mrv !== null; // the address book has brought it with all that belongs to it
  const hasOwnTerms = kind === 'P' && known?.modificato; // the user may have chosen another reference customer
  const refusals: Error[] = [];
  const noteRefusal = (error: Error): void => {
    if (refusalOf(error) === undefined) throw error;
    refusals.push(error);
  };
  if (isSubject && (terms || !isWhole) && !hasOwnTerms) await idRubr_syncInfoCom(db, { company, [kind === 'S' ? 'customers' : 'prospects']: [id] }).catch(noteRefusal);
  if (kind === 'S' && (classes || !isWhole)) await syncClassesOf(db, { area: 'sog', company }, [id]).catch(noteRefusal);
  // The person itself comes last: a new customer is never here without its terms, unless the server refuses them. Who works on its case needs the address all the same.
  await step('InsAnag 3', isSubject ? store(db, wanted, record, isWhole) : storePeople(db, [record], company));
  if (refusals.length > 0) throw refusals[0]!;
  await idO_updateDataPuntuale(db, { area: '_RUBR', tp_object: `SOG_${kind}`, id_object: id, id_ditta: company, whenlog });
  return true;
}

const store = (db: Sql, { company, kind, id }: WantedPerson, record: Read<typeof wholeRecord>, isWhole: boolean): Promise<void> => db.transaction(async (db) => {
  const { contatti, listini = [] } = record;
  await storePeople(db, [record], company);
  if (!isWhole) await markIncomplete(db, company, kind, [id]);
  await idO_inserisciListini(db, company, listini);
  if (!contatti) return;
  const owner = kind === 'S' ? sql`manager_id_json_sog` : sql`manager_id_json`;
  await db.run(sql`DELETE FROM anasog WHERE tipo = 'C' AND id_az_mrv = ${company} AND ${owner} = ${id} AND id_qel NOT IN ${oneOf(contatti.map(keyOf))}`);
  await storePeople(db, contatti, company);
});
