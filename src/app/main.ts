// Starts the app.
import '#ui/ionic.ts';
import './app-frame.ts';
import { loadStored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { connect } from '#database/connect.ts';
import type { Database } from '#database/database.ts';
import { setDatabase } from '#database/db.ts';
import { upgrade } from '#database/upgrade.ts';
import { identify } from '#device/identity.ts';
import { act } from '#ui/act.ts';
import { masked } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';

import.meta.glob(['../**/{screens,parts}/**/*.ts', '!**/*.test.ts'], { eager: true }); // each defines its element

void act(async () => {
  const connected: Promise<Database> = connect(() => void masked(text('mob.G_OpenElsewhere'), () => connected));
  const database = await connected;
  await loadStored();
  await identify();
  await upgrade(database);
  setDatabase(database);
  await open('idMain');
});
