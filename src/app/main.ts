// Starts the app.
import '#ui/ionic.ts';
import './app-frame.ts';
import './app.css';
import { loadStored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { connect } from '#database/connect.ts';
import type { Database } from '#database/database.ts';
import { setDatabase } from '#database/db.ts';
import { hideSplash } from '#device/app.ts';
import { identify } from '#device/identity.ts';
import { act } from '#ui/act.ts';
import { masked } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { update } from './update.ts';

import.meta.glob(['../**/{screens,parts}/**/*.ts', '!**/*.test.ts'], { eager: true }); // each defines its element

hideSplash();
void act(async () => {
  const connected: Promise<Database> = connect(() => void masked(text('mob.G_OpenElsewhere'), () => connected));
  const database = await connected;
  setDatabase(database);
  await loadStored();
  await identify();
  await update(database);
  await open('idMain');
});
