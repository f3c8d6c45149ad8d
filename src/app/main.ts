// Starts the app.
import { connect } from '#database/connect.ts'; // first: its worker starts at once
import '#ui/ionic.ts';
import { isLate } from './app-frame.ts';
import './app.css';
import type { BackButtonEvent } from '@ionic/core/components';
import { Failure } from '#base/failure.ts';
import { loadStored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import type { Database } from '#database/database.ts';
import { setDatabase } from '#database/db.ts';
import { hideSplash } from '#device/app.ts';
import { all_caricaMimeType } from '#device/file-types.ts';
import { identify } from '#device/identity.ts';
import { masked } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { idA_startApp } from './start/start.ts';
import { update } from './start/update.ts';

import.meta.glob(['../**/{screens,parts}/**/*.ts', '!**/*.test.ts'], { eager: true }); // each defines its element

async function start(): Promise<void> {
  hideSplash();
  void all_caricaMimeType();
  const connected: Promise<Database> = connect(() => void masked(text('mob.G_OpenElsewhere'), () => connected));
  const db = await connected;
  setDatabase(db);
  setTimeout(() => { isLate.value = true; }, 30_000);
  await loadStored();
  await identify();
  await idA_startApp(db, await update(db));
}

document.addEventListener('ionBackButton', (event) => {
  if (getSyncRunning()) (event as BackButtonEvent).detail.register(2000, () => {}); // nothing is left meanwhile
});

start().catch((error: Error) => {
  console.error(error);
  void open('startFailed', error instanceof Failure ? error.message : `${text('mob.G_ImpossibileCaricareDati')} (${error.message})`);
});
