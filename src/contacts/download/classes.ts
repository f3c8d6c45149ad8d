// How the customers of a company are classified.
import { step } from '#base/failure.ts';
import { replaceSettings } from '#core/company/settings.ts';
import { listedClasses } from '#core/configuration/stored.ts';
import { cut, inBlocks } from '#core/server/blocks.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { idCla_getCodClsPerSogAll, syncedClasses } from '../class-codes.ts';

/** One value of a class that a customer has; its id is the customer's own. */
interface ClassValue {
  readonly idcls: string;
  readonly codcls: string;
  readonly descls: string;
  /** What kind of class it is. */
  readonly tipo: string;
  /** The customer. */
  readonly ido: string;
  readonly cla?: string;
  readonly clap?: string;
  readonly codice?: string;
  readonly descrizione?: string;
  readonly desn?: number;
  readonly desd?: number;
}

interface Wanted {
  readonly company: number;
  /** Those whose classes may have changed. */
  readonly customers: readonly string[];
  /** All customers of a company that was synchronised before: they get the values of new classes. */
  readonly everyone?: readonly string[];
}

/** Brings the classes of a company up to date. */
export async function syncClasses(db: Sql, { company, customers, everyone = [] }: Wanted): Promise<void> {
  const [before, now] = [await syncedClasses(db, company), await idCla_getCodClsPerSogAll(db, company)];
  const added = now.filter((code) => !before.includes(code));
  const removed = before.filter((code) => !now.includes(code));
  await step('syncCls 0', db.run(sql`DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = 'sog' AND cod_cls IN ${oneOf(removed)}`));
  if (everyone.length > 0 && added.length > 0) {
    const ids = await step('syncCls 3', idsOf(db, 'clssog', company, added, everyone));
    await inBlocks({
      label: 'mob.Load_ScaricoCls', items: ids, size: BLOCK,
      ask: (ids) => valuesOf(db, company, ids),
      store: (values, ids) => replace(db, company, sql`id_cls IN ${oneOf(ids)}`, values),
    });
  }
  await syncClassesOf(db, company, customers);
  const [all, erp] = [listedClasses('sog', 'all', company), listedClasses('sog', 'erp', company)];
  if (all.value === null) return;
  await replaceSettings(db, { clssog_all: all.value, clssog_erp: erp.value ?? '' }, company);
  all.value = erp.value = null;
}

/** Downloads the classes of some customers. What the server no longer has of them is gone afterwards. */
export async function syncClassesOf(db: Sql, company: number, customers: readonly string[]): Promise<void> {
  const codes = await idCla_getCodClsPerSogAll(db, company);
  await inBlocks({
    label: 'mob.Load_ScaricoCls', items: codes.length > 0 ? customers : [], size: BLOCK,
    ask: async (customers) => valuesOf(db, company, await step('syncCls 5', idsOf(db, 'sogvar', company, codes, customers))),
    store: (values, customers) => replace(db, company, sql`id_oggetto IN ${oneOf(customers)}`, values),
  });
}

const BLOCK = 100;

async function ask<T>(db: Sql, area: string, payload: object): Promise<T[]> {
  const reply = await callServer<Record<string, T[]>>(db, 'res/mobile/RestMobile/getArts', { ...payload, area }, 'resarts');
  return reply[area] ?? [];
}

/** The ids of the values that customers have of some classes. */
async function idsOf(db: Sql, area: 'clssog' | 'sogvar', company: number, codes: readonly string[], customers: readonly string[]): Promise<string[]> {
  const found = await ask<{ idcls: string }>(db, area, { aziende: company, listcls: codes.join(), idsog: customers.join() });
  return [...new Set(found.map(({ idcls }) => idcls))];
}

async function valuesOf(db: Sql, company: number, ids: readonly string[]): Promise<ClassValue[]> {
  const blocks = cut(ids, BLOCK).map((block) => ask<ClassValue>(db, 'classog', { aziende: company, idartcls: block.join() }));
  return (await step('syncCls 7', Promise.all(blocks))).flat(); // a customer has several values: one block after the other would take most of the time
}

const replace = (db: Sql, company: number, condition: Query, values: readonly ClassValue[]): Promise<void> => step('syncCls 8', db.transaction(async (db) => {
  await db.run(sql`DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = 'sog' AND ${condition}`);
  await db.runMany(`
    INSERT INTO attributi (id_az_mrv, area, id_cls, cod_cls, des_cls, tipo_cnd, id_oggetto, id_classif, id_classif_p, codice, descrizione, descrizione_n, descrizione_d)
    VALUES (?, 'sog', ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`, values.map(({ idcls, codcls, descls, tipo, ido, cla, clap, codice, descrizione, desn, desd }) =>
    [company, idcls, codcls, descls, tipo, ido, ...[cla, clap, codice, descrizione, desn, desd].map((value) => (value === '' ? null : value ?? null))]));
}));
