// How the articles and subjects of a company are classified.
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { listedClasses } from '../configuration/stored.ts';
import { cut, inBlocks } from '../server/blocks.ts';
import { callServer } from '../server/calls.ts';
import { replaceSettings } from '../settings.ts';
import { allCodes, syncedCodes, type Classified } from './codes.ts';

/** What the server calls the requests: for the values of new classes, for those of some objects, and for what a value is. */
const requests = {
  art: { added: 'clsart', changed: 'artvar', values: 'classart', ids: 'idarts' },
  sog: { added: 'clssog', changed: 'sogvar', values: 'classog', ids: 'idsog' },
} as const satisfies Record<Classified, object>;

/** One value of a class that an article or subject has; its id is the object's own. */
interface ClassValue {
  readonly idcls: string;
  readonly codcls: string;
  readonly descls: string;
  /** What kind of class it is. */
  readonly tipo: string;
  /** The article or subject. */
  readonly ido: string;
  readonly cla?: string;
  readonly clap?: string;
  readonly codice?: string;
  readonly descrizione?: string;
  readonly desn?: number;
  readonly desd?: number;
}

interface Owner { readonly area: Classified; readonly company: number }

interface Wanted extends Owner {
  /** The ids of the objects whose classes may have changed. */
  readonly objects: readonly string[];
  /** All objects of a company that was synchronised before: they get the values of new classes. */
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
      label: 'mob.Load_ScaricoCls', items: ids, size: BLOCK,
      ask: (ids) => valuesOf(db, owner, ids),
      store: (values, ids) => replace(db, owner, sql`id_cls IN ${oneOf(ids)}`, values),
    });
  }
  await syncClassesOf(db, owner, objects);
  const [all, erp] = [listedClasses(area, 'all', company), listedClasses(area, 'erp', company)];
  if (all.value === null) return;
  await replaceSettings(db, { [`cls${area}_all`]: all.value, [`cls${area}_erp`]: erp.value ?? '' }, company);
  all.value = erp.value = null;
}

/** Downloads the classes of some articles or subjects. What the server no longer has of them is removed. */
export async function syncClassesOf(db: Sql, owner: Owner, objects: readonly string[]): Promise<void> {
  const codes = await allCodes(db, owner.company, owner.area);
  await inBlocks({
    label: 'mob.Load_ScaricoCls', items: codes.length > 0 ? objects : [], size: BLOCK,
    ask: async (objects) => valuesOf(db, owner, await step('syncCls 5', idsOf(db, owner, 'changed', codes, objects))),
    store: (values, objects) => replace(db, owner, sql`id_oggetto IN ${oneOf(objects)}`, values),
  });
}

/** Forgets how some articles or subjects are classified. */
export const removeClassesOf = (db: Sql, { area, company }: Owner, objects: readonly string[]): Promise<number> =>
  db.run(sql`DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = ${area} AND id_oggetto IN ${oneOf(objects)}`);

const BLOCK = 100;

async function ask<T>(db: Sql, area: string, payload: object): Promise<T[]> {
  const reply = await callServer<Record<string, T[]>>(db, 'res/mobile/RestMobile/getArts', { ...payload, area }, 'resarts');
  return reply[area] ?? [];
}

/** The ids of the values that objects have of some classes. */
async function idsOf(db: Sql, { area, company }: Owner, what: 'added' | 'changed', codes: readonly string[], objects: readonly string[]): Promise<string[]> {
  const { [what]: request, ids } = requests[area];
  const found = await ask<{ idcls: string }>(db, request, { aziende: company, listcls: codes.join(), [ids]: objects.join() });
  return [...new Set(found.map(({ idcls }) => idcls))];
}

async function valuesOf(db: Sql, { area, company }: Owner, ids: readonly string[]): Promise<ClassValue[]> {
  const blocks = cut(ids, BLOCK).map((block) => ask<ClassValue>(db, requests[area].values, { aziende: company, idartcls: block.join() }));
  return (await step('syncCls 7', Promise.all(blocks))).flat(); // an object has several values: one block after the other would take most of the time
}

const replace = (db: Sql, { area, company }: Owner, condition: Query, values: readonly ClassValue[]): Promise<void> => step('syncCls 8', db.transaction(async (db) => {
  await db.run(sql`DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = ${area} AND ${condition}`);
  await db.runMany(`
    INSERT INTO attributi (id_az_mrv, area, id_cls, cod_cls, des_cls, tipo_cnd, id_oggetto, id_classif, id_classif_p, codice, descrizione, descrizione_n, descrizione_d)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`, values.map(({ idcls, codcls, descls, tipo, ido, cla, clap, codice, descrizione, desn, desd }) =>
    [company, area, idcls, codcls, descls, tipo, ido, ...[cla, clap, codice, descrizione, desn, desd].map((value) => (value === '' ? null : value ?? null))]));
}));
