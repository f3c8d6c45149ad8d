// Starts the app.
import type { BackButtonEvent } from '@ionic/core/components';
import { Failure } from '#base/failure.ts';
import { keys } from '#base/keys.ts';
import { loadStored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import { connect } from '#database/connect.ts';
import type { Database } from '#database/database.ts';
import { setDatabase } from '#database/db.ts';
import { versionOf } from '#database/upgrade.ts';
import { hideSplash } from '#device/app.ts';
import { identify } from '#device/identity.ts';
import '#ui/ionic.ts';
import { masked } from '#ui/mask.ts';
import { loadScreensBy, open } from '#ui/stack.ts';
import { isLate } from '../app-frame.ts';
import '../app.css';
import { idA_startApp } from './start.ts';
import { update } from './update.ts';

import.meta.glob(['./screens/*.ts', '../desktop/screens/*.ts'], { eager: true }); // the first screens that the user sees
loadScreensBy(() => import('../subsystems.ts'));

/** Earlier versions kept the tokens here, and the open document and its row, with the data of a customer. */
const former = ['accessToken', 'refreshToken', 'token', 'OrdineInCorso-Testa', 'OrdineInCorso-Riga'];

async function start(): Promise<void> {
  hideSplash();
  const connected: Promise<Database> = connect(() => void masked(text('mob.G_OpenElsewhere'), () => connected));
  const db = await connected;
  setDatabase(db);
  setTimeout(() => { isLate.value = true; }, 30_000);
  const [version] = await Promise.all([versionOf(db), loadStored().then(identify)]);
  for (const key of former) if (keys.has(key)) keys.delete(key);
  await idA_startApp(db, await update(db, version));
}

document.addEventListener('ionBackButton', (event) => {
  if (getSyncRunning()) (event as BackButtonEvent).detail.register(2000, () => {}); // the user can't leave the screen meanwhile
});

start().catch((error: Error) => {
  console.error(error);
  void open('startFailed', error instanceof Failure ? error.message : `${text('mob.G_ImpossibileCaricareDati')} (${error.message})`);
});
