// Measures the database of the app in Chromium and on a phone, whose plugin runs on this computer.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { createServer } from 'vite';

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const server = await createServer({ cacheDir: join(folder, 'vite'), server: { port: 0, strictPort: false, hmr: false }, logLevel: 'warn' });
await server.listen();

/** Measures the database of a phone, and writes the statistics of the large company's indexes, which the app gives to SQLite. */
async function onPhone() {
  const { Database } = await server.ssrLoadModule('/src/database/database.ts');
  const { openOnPhone } = await server.ssrLoadModule('/src/database/phone.ts');
  const { PluginProcess } = await server.ssrLoadModule('/test/database/plugin.ts');
  const { measure } = await server.ssrLoadModule('/bench/measure.ts');
  const { measureCases } = await server.ssrLoadModule('/bench/cases.ts');
  const { measureContracts } = await server.ssrLoadModule('/bench/contracts.ts');
  const db = new Database(await openOnPhone(new PluginProcess().on(folder), {}));
  const times = await measure(db);
  await db.run({ text: 'ANALYZE', params: [] });
  const rows = await db.select({ text: 'SELECT tbl, idx, stat FROM sqlite_stat1 WHERE idx IS NOT NULL ORDER BY tbl, idx', params: [] });
  writeFileSync('src/database/statistics.ts', `// Written by npm run bench: the rows of an index, then how many of them share its first column, its first two, and so on.
export const statistics: readonly (readonly [table: string, index: string, rows: string])[] = [
${rows.map((row) => `  ['${Object.values(row).join("', '")}'],\n`).join('')}];
`);
  return { ...times, ...await measureCases(db), ...await measureContracts(db) };
}

async function inChromium() {
  const { chromiumPath } = await server.ssrLoadModule('/test/chromium.ts');
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), { executablePath: chromiumPath(), reducedMotion: 'reduce' }); // an ordinary context is 13 times slower
  const page = await context.newPage();
  await page.route('**/empty', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto(`${server.resolvedUrls.local[0]}empty`);
  const times = await page.evaluate(async () => {
    const [{ connect }, { measure }, { measureCases }, { measureContracts }] = await Promise.all([
      import('/src/database/connect.ts'), import('/bench/measure.ts'), import('/bench/cases.ts'), import('/bench/contracts.ts'),
    ]);
    const db = await connect(() => {});
    return { ...await measure(db), ...await measureCases(db), ...await measureContracts(db) };
  });
  await context.close();
  return times;
}

const rounded = (time) => Number(time.toPrecision(3));

try {
  const phone = await onPhone();
  const browser = await inChromium();
  console.table(Object.fromEntries(Object.entries(browser).map(([name, time]) =>
    [name, { 'browser, ms': rounded(time), 'phone, ms': rounded(phone[name]), ratio: rounded(phone[name] / time) }])));
} finally {
  await server.close();
  rmSync(folder, { recursive: true });
}
