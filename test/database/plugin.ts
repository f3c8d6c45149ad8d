// Compiles the app's Java on this computer, and runs the plugin's, over SQLite itself.
import { execFileSync, spawn, type ChildProcess } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, realpathSync, renameSync, rmSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { createInterface } from 'node:readline';
import type { NativeDatabase } from '#device/native-database.ts';
import { install } from '../install.ts';

const JSON_CLASSES = '/usr/share/java/com.android.json.jar'; // Android's own
/** Debian's packages for what must be there. */
const needed = { '/usr/bin/javac': 'default-jdk-headless', '/usr/bin/gcc': 'gcc', '/usr/include/sqlite3.h': 'libsqlite3-dev', [JSON_CLASSES]: 'libandroid-json-java' };

const own = import.meta.dirname;
const env = { ...process.env, LC_ALL: 'C.UTF-8' }; // in a folder with an umlaut Java finds nothing otherwise
const filesIn = (folder: string): string[] => readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) => join(folder, file)).filter((file) => extname(file));

/**
 * Compiles the plugin and the app's activity together with stand-ins for the classes of Android that they use; most of Capacitor's come from its package.
 * Returns the folder with the result, which stays there until a source changes.
 */
export function compiledPlugin(): string {
  install(...Object.entries(needed).filter(([path]) => !existsSync(path)).map(([, name]) => name));
  const java = ['java', '../../native/database/android/src', '../../native/android/app/src/main/java'].flatMap((folder) => filesIn(join(own, folder)));
  const c = join(own, 'sqlite.c');
  const version = createHash('md5');
  for (const file of [...java, c]) version.update(readFileSync(file));
  const folder = join(own, '../../node_modules/.cache/database', version.digest('hex'));
  if (existsSync(folder)) return folder;
  const beside = `${folder}-${process.pid}`;
  mkdirSync(beside, { recursive: true });
  execFileSync('javac', ['-d', beside, '-cp', JSON_CLASSES, '-sourcepath', join(own, '../../node_modules/@capacitor/android/capacitor/src/main/java'), ...java], { env });
  const headers = join(dirname(realpathSync('/usr/bin/javac')), '../include');
  execFileSync('gcc', ['-O2', '-shared', '-fPIC', `-I${headers}`, `-I${headers}/linux`, c, '-lsqlite3', '-o', join(beside, 'sqlite.so')]);
  try {
    renameSync(beside, folder);
  } catch { // another run was faster
    rmSync(beside, { recursive: true });
  }
  return folder;
}

function options(): string[] {
  const classes = compiledPlugin();
  return ['-XX:+UseSerialGC', '-cp', `${classes}:${JSON_CLASSES}`, `-Dsqlite=${classes}/sqlite.so`, 'app.tolvaro.database.Phone'];
}

interface Answer { readonly callbackId: string; readonly success: boolean; readonly data: never; readonly error: { readonly message: string } }

/**
 * The app's process on a phone, with the plugin in it. It begins with the first call. Another program can take its place, such as that in swift/: with its
 * path in PLUGIN all tests run with the Swift of iPhones.
 */
export class PluginProcess {
  private program: ChildProcess | undefined;
  private readonly waiting = new Map<string, { resolve(data: never): void; reject(error: Error): void }>();
  private calls = 0;

  /** The plugin on a phone that keeps its databases and its temporary files in these folders. */
  on(databases: string, cache = databases): NativeDatabase {
    const call = (method: keyof NativeDatabase) => (options: object) => new Promise<never>((resolve, reject) => {
      const callbackId = String(++this.calls);
      this.waiting.set(callbackId, { resolve, reject });
      this.program ??= this.start();
      this.rest(false);
      this.program.stdin!.write(`${JSON.stringify({ databases, cache, callbackId, method, options })}\n`);
    });
    return { open: call('open'), execute: call('execute'), export: call('export') };
  }

  /** Ends the process at once, whatever it is doing. What it hasn't answered stays without an answer. */
  async kill(): Promise<void> {
    const { program } = this;
    this.program = undefined;
    this.waiting.clear();
    if (program) await new Promise((resolve) => { program.once('exit', resolve).kill('SIGKILL'); });
  }

  private start(): ChildProcess {
    const { PLUGIN } = process.env;
    const program = spawn(PLUGIN ?? 'java', PLUGIN ? [] : options(), { env, stdio: ['pipe', 'pipe', 'inherit'] });
    program.stdin.on('error', () => {}); // it was killed
    createInterface({ input: program.stdout }).on('line', (line) => this.answer(JSON.parse(line) as Answer));
    return program;
  }

  private answer({ callbackId, success, data, error }: Answer): void {
    const call = this.waiting.get(callbackId);
    if (!call) return; // the process was killed
    this.waiting.delete(callbackId);
    this.rest(this.waiting.size === 0);
    if (success) call.resolve(data);
    else call.reject(new Error(error.message));
  }

  /** Lets Node end while nobody waits for an answer. */
  private rest(isIdle: boolean): void {
    const { program } = this;
    for (const part of [program, program?.stdin, program?.stdout] as unknown as Record<'ref' | 'unref', () => void>[]) part[isIdle ? 'unref' : 'ref']();
  }
}
