// An app in Node that can be killed at any step, or whose requests go wrong.
import { AsyncLocalStorage } from 'node:async_hooks';
import { alertController, toastController } from '@ionic/core/components';
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { queues } from '#base/turns.ts';
import { estraiProprietaLastSync } from '#core/last-sync.ts';
import { Database } from '#database/database.ts';
import { deleteLeftFiles } from '#database/delete-files.ts';
import { Engine } from '#database/engine.ts';
import { memoryDatabase } from '#database/memory.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import { MemoryFolder } from '#device/folders/memory.ts';
import { answer } from '../backoffice/answer.ts';

/** What can happen to a request. The first four are switches of the stand-in server. */
export const troubles = ['refused', 'lost', 'cut-off', 'missing', 'no line'] as const;

/** The life of the app between two starts. It counts its steps: requests, statements, and changes of files. */
export interface Life {
  steps: number;
  requests: number;
  /** The step at which it is killed. */
  readonly lastStep?: number;
  /** The request that goes wrong. */
  readonly badRequest?: number;
  readonly trouble?: (typeof troubles)[number];
  killed: boolean;
  /** What has happened. */
  what?: string;
}

const lives = new AsyncLocalStorage<Life>();
const never = new Promise<never>(() => {});

/** Runs a step of the app, unless the app was killed. */
async function step<T>(what: string, work: () => T | Promise<T>): Promise<T> {
  const life = lives.getStore();
  if (life?.killed) return never;
  if (!life || ++life.steps !== life.lastStep) return work();
  life.what = `killed at ${what}`;
  if (life.steps % 2) await work(); // after the step, or before it
  life.killed = true;
  return never;
}

async function request(url: string, init?: RequestInit): Promise<Response> {
  const life = lives.getStore();
  const call = new URL(url).pathname.split('/').at(-1)!;
  if (!life || ++life.requests !== life.badRequest) return step(call, () => answer(new Request(url, init)));
  life.what = `${call}: ${life.trouble}`;
  if (life.trouble === 'no line') throw new TypeError('Failed to fetch');
  return answer(new Request(url.replace('/server/', `/server/${life.trouble}/`), init));
}

/** Gives Node what the app needs of a device. */
export function prepare(): void {
  const wait = setTimeout;
  Object.assign(globalThis, {
    fetch: request, screen: { width: 400, height: 800 }, document: { querySelector: () => null },
    setTimeout: (work: () => void, time?: number) => wait(work, time === 3000 ? 0 : time), // nobody waits for the next attempt
  });
  toastController.create = async () => ({ present: async () => {}, dismiss: async () => true }) as unknown as HTMLIonToastElement;
  alertController.create = async () => ({ present: async () => {}, onDidDismiss: async () => ({}) }) as unknown as HTMLIonAlertElement;
  const folder = MemoryFolder.prototype as unknown as Record<string, (...paths: unknown[]) => Promise<void>>;
  for (const name of ['store', 'replace', 'erase']) {
    const change = folder[name]!;
    folder[name] = function (...paths) { return step(`${name} ${String(paths[0])}`, () => change.apply(this, paths)); };
  }
}

/** Returns a function that opens a new, empty database as the start of the app does. What was committed is still there when it is opened again. */
export async function newDevice(): Promise<() => Promise<Database>> {
  const sqlite3 = await sqlite3InitModule();
  const engine = new Engine(sqlite3, new sqlite3.oo1.DB(':memory:'));
  engine.import(await (await memoryDatabase()).export());
  return async () => {
    try { engine.execute({ sql: 'ROLLBACK' }); } catch { /* no transaction was open */ }
    const db = new Database((job, argument) => step(`${job} ${JSON.stringify(argument).slice(0, 80)}`, () => engine[job](argument as never) as never));
    for (const folder of [dataFolder, documentsFolder]) Object.assign(folder, { inTurn: queues() }); // nobody waits for work that was killed
    await estraiProprietaLastSync(db);
    await deleteLeftFiles(db);
    return db;
  };
}

/** Runs some work of the app until it ends, fails, or the app is killed. */
export const live = (life: Life, work: () => Promise<void>): Promise<void> => lives.run(life, () => Promise.race([work().catch(() => {}), death(life)]));

async function death(life: Life): Promise<void> {
  while (!life.killed) await new Promise((resolve) => { setImmediate(resolve); });
}
