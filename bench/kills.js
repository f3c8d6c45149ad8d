// Kills the browser ten times while ten apps write to their databases, and checks whether any data is lost: npm run kills
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { createServer } from 'vite';

const KILLS = 10;
const folder = mkdtempSync(join(tmpdir(), 'kills-'));
const server = await createServer({ cacheDir: join(folder, 'vite'), server: { port: 0, strictPort: false, hmr: false }, logLevel: 'warn' });
await server.listen();
const { chromiumPath } = await server.ssrLoadModule('/test/chromium.ts');

/** For each app the last transaction that was reported as stored. Each app has a database of its own. */
const stored = Array.from({ length: 10 }, () => 0);

async function launch() {
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), { executablePath: chromiumPath(), reducedMotion: 'reduce' });
  context.setDefaultTimeout(0);
  await context.exposeFunction('report', (app, transaction) => { stored[app] = transaction; });
  await context.route('**/empty', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  return context;
}

async function openApp(context, app) {
  const page = await context.newPage();
  await page.goto(`http://app${app}.localhost:${server.httpServer.address().port}/empty`);
  const { health, last, rows, transactions } = await page.evaluate(look);
  const kept = Math.min(last, 20);
  if (health !== 'ok' || last < stored[app] || transactions !== kept || rows !== 100 * kept) {
    throw new Error(`App ${app}: ${JSON.stringify({ health, stored: stored[app], last, transactions, rows })}`);
  }
  page.evaluate(write, [app, last]).catch(() => {}); // ends when the browser is killed
  return last;
}

/** Runs in the app: reads the content of the database. */
async function look() {
  const { connect } = await import('/src/database/connect.ts');
  const db = globalThis.db = await connect(() => {});
  const select = async (text) => (await db.select({ text, params: [] }))[0];
  await db.run({ text: 'CREATE TABLE IF NOT EXISTS work (part INTEGER, number INTEGER, content TEXT, PRIMARY KEY (part, number))', params: [] });
  const { integrity_check: health } = await select('PRAGMA integrity_check');
  return { health, ...await select('SELECT ifnull(max(number), 0) AS last, count(*) AS rows, count(DISTINCT number) AS transactions FROM work') };
}

/** Runs in the app: writes one transaction after the other, each with many pages all over the file. The oldest rows are replaced, as in a download. */
async function write([app, number]) {
  const { db, report } = globalThis;
  if (app % 2) await db.run({ text: 'PRAGMA wal_autocheckpoint = 500', params: [] }); // so that some kills happen while the log is copied into the database
  for (;;) {
    number++;
    await db.transaction(async (db) => {
      const rows = Array.from({ length: 100 }, (_, part) => [part, number, String(number).repeat(2000 + part)]);
      await db.runMany('INSERT INTO work VALUES (?, ?, ?)', rows);
      await db.run({ text: 'DELETE FROM work WHERE number = ?', params: [number - 20] });
    });
    await report(app, number);
  }
}

/** Kills all processes of the browser without warning. */
async function kill(context) {
  const session = await context.browser().newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const closed = new Promise((resolve) => { context.once('close', resolve); });
  for (const { id } of processInfo) {
    try { process.kill(id, 'SIGKILL'); } catch { /* it ended by itself */ }
  }
  await closed;
}

try {
  for (let kills = 0; kills <= KILLS; kills++) {
    const context = await launch();
    const found = await Promise.all(stored.map((_, app) => openApp(context, app)));
    console.log(`${kills} kills: transactions ${found.join()} are there, ${stored.join()} were reported`);
    await new Promise((resolve) => { setTimeout(resolve, 1000 + 3000 * Math.random()); });
    await kill(context);
  }
} finally {
  await server.close();
  rmSync(folder, { recursive: true });
}
