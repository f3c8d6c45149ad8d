// Measures how long taps take until their content is there, on a slow phone with the large demo company: npm run taps
// A part of the taps is measured with its name: npm run taps cases
import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { chromium } from 'playwright';
import { build, createServer, preview } from 'vite';
import { taps } from './taps-list.js';

const SLOW = 16; // a slow phone needs these milliseconds for `speed`, four times as many as a fast computer
const ROUNDS = 6; // the first, and five others for the one in the middle
const cache = resolve('node_modules/.taps'); // the company is downloaded once, which takes some minutes
const port = 5179; // with another one the browser would use another, empty database
const mark = `${cache}/downloaded`;
const isNew = !existsSync(mark);
if (isNew) rmSync(`${cache}/profile`, { recursive: true, force: true }); // an interrupted run has left half a company
const outDir = `${cache}/app`;

await build({ build: { outDir, emptyOutDir: true }, logLevel: 'warn' });
const server = await preview({ build: { outDir }, preview: { port, strictPort: true }, logLevel: 'warn' });
const tools = await createServer({ server: { middlewareMode: true, hmr: false, ws: false }, appType: 'custom', optimizeDeps: { noDiscovery: true } });
const { chromiumPath } = await tools.ssrLoadModule('/test/chromium.ts');
const context = await chromium.launchPersistentContext(`${cache}/profile`, {
  executablePath: chromiumPath(), viewport: { width: 390, height: 844 }, locale: 'it-IT', hasTouch: true, reducedMotion: 'reduce',
});
const page = context.pages()[0];
await page.goto(`http://localhost:${port}/`);
if (isNew) await download();
await page.locator('#idMain').waitFor();
await page.waitForTimeout(3000); // until the other screens are loaded
await page.evaluate(observe);
const [worker] = page.workers();
await worker.evaluate(noteTimes);
const client = await context.newCDPSession(page);

/** Logs in, and downloads everything. */
async function download() {
  await page.locator('#idurlmerovan input').fill(`http://localhost:${port}/server/large/`);
  for (const field of ['ididuser', 'idpwd']) await page.locator(`#${field} input`).fill('demo');
  await page.locator('#idSettingsLogin').click();
  await page.getByText('Sincronizza tutto').click({ timeout: 60_000 });
  await page.locator('app-mask > div[hidden]').waitFor({ state: 'attached', timeout: 900_000 });
  await page.locator('#SyncGeneralePanel .bar .btn').first().click();
  writeFileSync(mark, '');
}

/** Runs in the worker: adds up how long the statements take. */
function noteTimes() {
  const [answer, post] = [self.onmessage, self.postMessage.bind(self)];
  let begun = 0;
  self.spent = 0;
  self.onmessage = (event) => { begun = performance.now(); return answer(event); };
  self.postMessage = (...result) => { self.spent += performance.now() - begun; post(...result); };
}

/** Runs in the app: finds out when the content of a tap has been painted. */
function observe() {
  globalThis.visible = (selector) => [...document.querySelectorAll(selector)].filter((element) => !element.closest('.overlay-hidden') && element.checkVisibility());
  const textOf = (selector) => (selector[0] === '!' ? globalThis.visible(selector.slice(1)).length === 0 : globalThis.visible(selector)[0]?.textContent);
  globalThis.watch = (selector) => {
    const before = textOf(selector);
    globalThis.painted = new Promise((resolve, reject) => {
      setTimeout(() => reject(new Error(`A tap should have shown ${selector}`)), 10_000);
      const afterFrame = new MessageChannel();
      const next = () => requestAnimationFrame(() => afterFrame.port2.postMessage(0));
      afterFrame.port1.onmessage = () => {
        const now = textOf(selector);
        if (now && now !== before) resolve(performance.mark('painted'));
        else next();
      };
      addEventListener('pointerup', next, { capture: true, once: true });
    });
  };
}

/** Runs in the app: how many milliseconds the machine needs now for work that is always the same, because other programs can make it twice as slow. */
function speed() {
  const times = Array.from({ length: 7 }, () => {
    const begun = performance.now();
    const texts = new Map();
    for (let i = 0; i < 30_000; i++) texts.set(`k${i * 7919 % 15_011}`, { i, text: String(i) });
    let letters = 0;
    for (const [key, { text }] of texts) letters += key.length + text.length;
    return letters && performance.now() - begun; // the letters are used, otherwise the engine might not count them
  });
  return times.sort((a, b) => a - b)[3];
}

/** Taps, and returns the time that a slow phone would need: its processor waits for nobody, so only work counts. */
async function timeOf(tap, content, typed) {
  if (typed !== undefined) {
    await page.locator('[type=search]').locator('visible=true').fill(typed);
    await page.waitForTimeout(1000); // until it has been found
  }
  const button = tap === '<' ? '.frame .btn, .bar .btn' : tap;
  const [x, y] = await page.waitForFunction((selector) => {
    const all = globalThis.visible(selector);
    const found = all.find((element) => element.closest('.frame')) ?? all[0];
    found?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    const box = found?.getBoundingClientRect();
    return box && [box.x + box.width / 2, box.y + box.height / 2];
  }, button).then((found) => found.jsonValue());
  await page.waitForTimeout(200); // until nothing scrolls any more
  const before = await page.evaluate(speed);
  await page.evaluate((selector) => globalThis.watch(selector), content);
  await worker.evaluate(() => { self.spent = 0; });
  const events = [];
  const collect = ({ value }) => events.push(...value);
  client.on('Tracing.dataCollected', collect);
  await client.send('Tracing.start', { traceConfig: { includedCategories: ['disabled-by-default-devtools.timeline', 'devtools.timeline', 'blink.user_timing'] } });
  await page.touchscreen.tap(x, y);
  await page.evaluate(() => globalThis.painted);
  const inDatabase = await worker.evaluate(() => self.spent);
  const ended = new Promise((resolve) => { client.once('Tracing.tracingComplete', resolve); });
  await client.send('Tracing.end');
  await ended;
  client.off('Tracing.dataCollected', collect);
  const begin = events.find(({ name, args }) => name === 'EventDispatch' && args.data.type === 'pointerup');
  const end = events.find(({ name }) => name === 'painted').ts;
  const tasks = events.filter(({ name, pid, tid, ts, dur }) => name === 'RunTask' && pid === begin.pid && tid === begin.tid && ts + dur > begin.ts && ts < end);
  const onPage = tasks.reduce((sum, { ts, dur }) => sum + Math.min(ts + dur, end) - Math.max(ts, begin.ts), 0) / 1000;
  const after = await page.evaluate(speed);
  await page.waitForTimeout(500);
  return Math.round(SLOW * (onPage + inDatabase) / ((before + after) / 2));
}

const wanted = Object.entries(taps).filter(([part]) => !process.argv[2] || part === process.argv[2])
  .flatMap(([part, list]) => list.map(([name, ...tap]) => [`${part}: ${name}`, ...tap]));
const times = {};
try {
  for (let round = 0; round < ROUNDS; round++) {
    for (const [name, ...tap] of wanted) (times[name] ??= []).push(await timeOf(...tap));
  }
  console.table(Object.fromEntries(Object.entries(times).map(([name, [first, ...others]]) =>
    [name, { 'first, ms': first, 'later, ms': others.sort((a, b) => a - b)[Math.floor(others.length / 2)] }])));
} finally {
  await context.close();
  await tools.close();
  await server.close();
}
process.exit();
