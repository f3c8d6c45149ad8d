// Kills the app a hundred times while it writes, and looks each time whether the database has lost anything: npm run kills
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { createServer } from 'vite';

const KILLS = 100;
const folder = mkdtempSync(join(tmpdir(), 'kills-'));
const server = await createServer({ cacheDir: join(folder, 'vite'), server: { port: 0, strictPort: false, hmr: false }, logLevel: 'warn' });
await server.listen();
const { chromiumPath } = await server.ssrLoadModule('/test/chromium.ts');

/** The last transaction that the app was told has been stored. */
let stored = 0;

async function launch() {
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), { executablePath: chromiumPath() });
  await context.exposeFunction('report', (transaction) => { stored = transaction; });
  await context.route('**/empty', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  return context;
}

/** In the app: what the database holds. */
async function look() {
  const { connect } = await import('/src/database/connect.ts');
  const db = globalThis.db = await connect(() => {});
  const select = async (text) => (await db.select({ text, params: [] }))[0];
  await db.run({ text: 'CREATE TABLE IF NOT EXISTS work (part INTEGER, number INTEGER, content TEXT, PRIMARY KEY (part, number))', params: [] });
  const { integrity_check: health } = await select('PRAGMA integrity_check');
  return { health, ...await select('SELECT ifnull(max(number), 0) AS last, count(*) AS rows, count(DISTINCT number) AS transactions FROM work') };
}

/** In the app: one transaction after the other, each of many pages all over the file. The oldest rows give way, as in a download. */
async function write(number) {
  const { db, report } = globalThis;
  if (number % 2) await db.run({ text: 'PRAGMA wal_autocheckpoint = 500', params: [] }); // so that some kills meet the writing back
  for (;;) {
    number++;
    await db.transaction(async (db) => {
      const rows = Array.from({ length: 100 }, (_, part) => [part, number, String(number).repeat(4000 + part)]);
      await db.runMany('INSERT INTO work VALUES (?, ?, ?)', rows);
      await db.run({ text: 'DELETE FROM work WHERE number = ?', params: [number - 20] });
    });
    await report(number);
  }
}

/** Ends the pages' own processes, which write the files, or the whole browser, too. */
async function kill(context, all) {
  const session = await context.browser().newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  for (const { id, type } of processInfo) if (all || type === 'renderer') process.kill(id, 'SIGKILL');
}

try {
  let context = await launch();
  for (let kills = 0; kills <= KILLS; kills++) {
    const page = await context.newPage();
    await page.goto(`${server.resolvedUrls.local[0]}empty`);
    const { health, last, rows, transactions } = await page.evaluate(look);
    const kept = Math.min(last, 20);
    if (health !== 'ok' || last < stored || transactions !== kept || rows !== 100 * kept) {
      throw new Error(`After ${kills} kills: ${JSON.stringify({ health, stored, last, transactions, rows })}`);
    }
    console.log(`${kills} kills: ${last} transactions are there, ${stored} were reported`);
    page.evaluate(write, last).catch(() => {}); // until it is killed
    await new Promise((resolve) => { setTimeout(resolve, 2000 * Math.random()); });
    const isWhole = kills % 10 === 9;
    const ended = new Promise((resolve) => { if (isWhole) context.once('close', resolve); else page.once('crash', resolve); });
    await kill(context, isWhole);
    await ended;
    if (isWhole) context = await launch();
    else await page.close();
  }
  await context.close();
} finally {
  await server.close();
  rmSync(folder, { recursive: true });
}
