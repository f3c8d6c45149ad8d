// Downloads the classes of articles and subjects.
import { step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { asAmount, asCode, asId, asText, listOf, needed, recordOf, unlessZero, type Read, type Reader } from '#base/reading.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { listedClasses } from '../configuration/stored.ts';
import { cut, inBlocks } from '../server/blocks.ts';
import { recordFromServer } from '../server/calls.ts';
import { unanswered } from '../server/request.ts';
import { replaceSettings } from '../settings.ts';
import { allCodes, syncedCodes, type Classified } from './codes.ts';

/** The server's names for the requests: values of new classes, values of changed objects, and details of values. */
const requests = {
  art: { added: 'clsart', changed: 'artvar', values: 'classart', ids: 'idarts' },
  sog: { added: 'clssog', changed: 'sogvar', values: 'classog', ids: 'idsog' },
} as const satisfies Record<Classified, object>;

/** A value that an article or subject has for a class. Its `idcls` belongs to this object alone. */
const classValue = recordOf({
  idcls: needed(asCode),
  codcls: needed(asCode),
  descls: asText,
  /** The letter of the kind of class. */
  tipo: asCode,
  /** The id of the article or subject. */
  ido: needed(asCode),
  cla: asId,
  clap: asId,
  codice: asCode,
  descrizione: asText,
  desn: asAmount,
  desd: unlessZero,
});
type ClassValue = Read<typeof classValue>;

interface Owner { readonly area: Classified; readonly company: number }

interface Wanted extends Owner {
  /** The ids of the objects whose classes may have changed. */
  readonly objects: readonly string[];
  /** All objects of a company that was synchronised before. They get the values of new classes. */
  readonly everyone?: readonly string[];
}

/** Brings the classes of a company up to date. */
export async function syncClasses(db: Sql, { area, company, objects, everyone = [] }: Wanted): Promise<void> {
  const owner = { area, company };
  const [before, now] = [await syncedCodes(db, company, area), await allCodes(db, company, area)];
  const added = now.filter((code) => !before.includes(code));
  const removed = before.filter((code) => !now.includes(code));
  await step('syncCls 0', db.run(sql`DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = ${area} AND cod_cls IN ${oneOf(removed)}`));
  if (everyone.length > 0 && added.length > 0) {
    const ids = await step('syncCls 3', idsOf(db, owner, 'added', added, everyone));
    await inBlocks({
      label: 'mob.Load_ScaricoCls', items: ids ?? [], size: BLOCK, atOnce: AT_ONCE,
      ask: (ids) => valuesOf(db, owner, ids),
      store: ({ values, lost }, ids) => replace(db, owner, sql`id_cls IN ${oneOf(ids.filter((id) => !lost.includes(id)))}`, values),
    });
  }
  await syncClassesOf(db, owner, objects);
  const [all, erp] = [listedClasses(area, 'all', company), listedClasses(area, 'erp', company)];
  if (all.value === null) return;
  await replaceSettings(db, { [`cls${area}_all`]: all.value, [`cls${area}_erp`]: erp.value ?? '' }, company);
  all.value = erp.value = null;
}

/** Downloads the classes of some articles or subjects. Values that the server no longer has are deleted. */
export async function syncClassesOf(db: Sql, owner: Owner, objects: readonly string[]): Promise<void> {
  const codes = await allCodes(db, owner.company, owner.area);
  await inBlocks({
    label: 'mob.Load_ScaricoCls', items: codes.length > 0 ? objects : [], size: BLOCK, atOnce: AT_ONCE,
    async ask(objects) {
      const ids = await step('syncCls 5', idsOf(db, owner, 'changed', codes, objects));
      return ids && valuesOf(db, owner, ids);
    },
    async store(received, objects) {
      if (received) await replace(db, owner, sql`id_oggetto IN ${oneOf(objects)} AND id_cls NOT IN ${oneOf(received.lost)}`, received.values);
    },
  });
}

/** Deletes the classes of some articles or subjects. */
export const removeClassesOf = (db: Sql, { area, company }: Owner, objects: readonly string[]): Promise<number> =>
  db.run(sql`DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = ${area} AND id_oggetto IN ${oneOf(objects)}`);

/** The largest number of objects or values in a request. */
const BLOCK = 100;

/** The server needs most of the time before it answers. A few blocks at once save time without flooding it. */
const AT_ONCE = 6;

/** Asks the server for classes. Without a record in the reply the result is undefined. */
const ask = <T>(db: Sql, company: number, area: string, payload: object, record: Reader<T>): Promise<Readonly<Record<string, readonly T[] | undefined>> | undefined> =>
  recordFromServer(db, 'res/mobile/RestMobile/getArts', { aziende: String(company), ...payload, area }, 'resarts', recordOf({ [area]: listOf(record) }));

/** The ids of the values that some objects have for some classes. Without the list in the reply the result is undefined. */
async function idsOf(db: Sql, { area, company }: Owner, what: 'added' | 'changed', codes: readonly string[], objects: readonly string[]): Promise<string[] | undefined> {
  const { [what]: request, ids } = requests[area];
  const found = (await ask(db, company, request, { listcls: codes.join(), [ids]: objects.join() }, recordOf({ idcls: needed(asCode) })))?.[request];
  return found && [...new Set(found.map(({ idcls }) => idcls))];
}

interface Received {
  readonly values: readonly ClassValue[];
  /** The ids for which there was no record. Their stored values stay. */
  readonly lost: readonly string[];
}

/** Asks for all blocks at once: an object has several values, and one block after the other would take too long. */
async function valuesOf(db: Sql, { area, company }: Owner, ids: readonly string[]): Promise<Received> {
  const { values: request } = requests[area];
  const blocks = await step('syncCls 7', Promise.all(cut(ids, BLOCK).map(async (ids) => {
    const reply = await ask(db, company, request, { idartcls: ids.join() }, classValue);
    if (reply && !reply[request]) throw unanswered(); // otherwise the stored values would be deleted
    return { values: reply?.[request] ?? [], lost: reply ? [] : ids };
  })));
  return { values: blocks.flatMap(({ values }) => values), lost: blocks.flatMap(({ lost }) => lost) };
}

/** Replaces the values that meet a condition, and those without an id that came with a catalogue of quotas. */
const replace = (db: Sql, { area, company }: Owner, condition: Query, values: readonly ClassValue[]): Promise<void> => step('syncCls 8', db.transaction(async (db) => {
  // With the + SQLite searches for the objects, and not among all values without an id.
  const catalogued = sql`+id_cls IS NULL AND id_oggetto IN ${oneOf(values.map(({ ido }) => ido))} AND cod_cls IN ${oneOf(values.map(({ codcls }) => codcls))}`;
  for (const replaced of [condition, catalogued]) await db.run(sql`DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = ${area} AND ${replaced}`);
  const keyOf = ({ idcls, tipo, codice }: ClassValue): string => (tipo === 'V' || tipo === 'M' ? `${idcls} ${codice}` : idcls); // only these have several values
  await insert(db, 'attributi', lastOfEach(values, keyOf).map(({ idcls, codcls, descls, tipo, ido, cla, clap, codice, descrizione, desn, desd }) => ({
    id_az_mrv: company, area, id_cls: idcls, cod_cls: codcls, des_cls: descls, tipo_cnd: tipo, id_oggetto: ido,
    id_classif: cla, id_classif_p: clap, codice, descrizione, descrizione_n: desn, descrizione_d: desd,
  })));
}));
