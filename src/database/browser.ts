// The database in a browser. SQLite runs in a worker, on files that belong to the address of the app.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Call } from './database.ts';
import type { Command } from './engine.ts';

/** What the worker says. */
export interface Answer {
  readonly result?: unknown;
  readonly error?: unknown;
  /** Whether it hasn't even begun, because the browser has closed its files. Those of iPhones do so while they are in the background. */
  readonly isClosed?: boolean;
}

/** Somebody who waits for an answer. The first two come without a question. */
interface Waiting { readonly question?: Parameters<Call>; resolve(result: never): void; reject(error: unknown): void }

export class BrowserDatabase {
  /** Whether another window uses the database. */
  isTaken!: Promise<boolean>;
  /** Is resolved when it is the turn of this window. */
  isFree!: Promise<void>;

  private worker!: Worker;
  /** In the order of the answers. */
  private waiting: Waiting[] = [];
  /** The worker in which a transaction is open. */
  private inTransaction: Worker | undefined;

  constructor() {
    this.start();
  }

  readonly call: Call = (...question) => new Promise((resolve, reject) => this.ask({ question, resolve, reject }));

  private start(): void {
    this.worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
    this.worker.onmessage = ({ data }: MessageEvent<Answer>) => this.answered(data);
    this.worker.onerror = ({ message }) => this.waiting.splice(0).forEach(({ reject }) => reject(new Error(message))); // it could not start
    const comes = <T>(): Promise<T> => new Promise((resolve, reject) => { this.waiting.push({ resolve, reject }); });
    [this.isTaken, this.isFree] = [comes(), comes()];
  }

  private ask(waiting: Waiting): void {
    const [job, argument] = waiting.question!;
    const sql = job === 'execute' ? (argument as Command).sql : '';
    if (sql.startsWith('BEGIN')) this.inTransaction = this.worker;
    const isLost = this.inTransaction && this.inTransaction !== this.worker;
    if (/^(COMMIT|ROLLBACK)/.test(sql)) this.inTransaction = undefined;
    if (isLost) return waiting.reject(new Error('The browser has closed the database during a transaction')); // the rest of it must not be stored alone
    this.waiting.push(waiting);
    this.worker.postMessage(waiting.question);
  }

  private answered({ result, error, isClosed }: Answer): void {
    if (isClosed) return this.restart();
    const { resolve, reject } = this.waiting.shift()!;
    if (error) reject((error as Error).name === 'QuotaExceededError' ? new Failure(text('mob.G_DeviceFull'), { cause: error }) : error);
    else resolve(result as never);
  }

  /** Opens the files again with another worker, which gets all questions that this one has not answered. */
  private restart(): void {
    this.worker.terminate();
    const unanswered = this.waiting;
    this.waiting = [];
    this.start();
    for (const waiting of unanswered) this.ask(waiting);
  }
}
