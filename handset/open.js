// Opens the app on the stand-in phone, to be used by hand (npm run phone -- ios) or by a script (npm run phone -- ios tour.js). The script exports a function:
//   export default async ({ phone, user }) => { await user.tap('Login'); await phone.page.screenshot({ path: 'login.png' }); };
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { start } from 'node:repl';
import { runnerImport } from 'vite';

const [system = 'android', script] = process.argv.slice(2);
const folder = mkdtempSync(join(tmpdir(), `${system}-`));
const load = async (file) => (await runnerImport(new URL(file, import.meta.url).pathname)).module;
const [{ release }, { Phone }, { User }] = await Promise.all(['../test/server.ts', './phone.ts', './user.ts'].map(load));

const { url, close } = await release();
const phone = await Phone.switchOn(system, { app: url, folder, isVisible: !script });
const user = new User(phone);
await user.type('Url', `${url}server/`);
await user.type('User', 'demo');
await user.type('Password', 'demo');
try {
  if (script) await (await import(resolve(script))).default({ phone, user });
  else await byHand();
} finally {
  await phone.switchOff();
  await close();
  rmSync(folder, { recursive: true });
}

/** Waits until the user has enough. Meanwhile he can also write what to do. */
async function byHand() {
  console.log("Tap in the window, or write: await phone.tapNotification('Title', 'Text', { area: 'PRA', idDitta: 2, idPraticaT: 200002 })");
  const prompt = start();
  Object.assign(prompt.context, { phone, user });
  await new Promise((resolve) => { prompt.on('exit', resolve); });
}
