// Everything that the first screen does without. It is loaded in one piece as soon as that stands, so the start takes no longer when a subsystem joins.
import '#ui/more-ionic.ts';

import.meta.glob(['../**/{screens,parts}/**/*.ts', '!**/*.test.ts'], { eager: true }); // each defines its element

export { idRubr_trasfAgeDaJsonADB } from '#contacts/download/import-agents.ts';
export { giri_eliminaVisiteVecchie } from '#contacts/visits/stops.ts';
export { idS_eseguiAziendeSyncAll } from '#sync/run.ts';
