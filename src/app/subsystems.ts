// Everything that the first screen doesn't need. It is loaded after that screen, so that a new subsystem doesn't make the start slower.
import { loadInAdvance } from '#device/in-advance.ts';
import '#ui/more-ionic.ts';

import.meta.glob(['../**/{screens,parts}/**/*.ts', '!**/*.test.ts'], { eager: true }); // each file defines its element
loadInAdvance();

export { Desk_openCatalogo } from '#catalogue/open.ts';
export { openNotifiedCase } from '#cases/notified.ts';
export { idRubr_trasfAgeDaJsonADB } from '#contacts/download/import-agents.ts';
export { giri_eliminaVisiteVecchie } from '#contacts/visits/stops.ts';
export { idContrHlv_BackupContr } from '#contracts/papers/signed.ts';
export { upgradeContracts } from '#contracts/schema/upgrade.ts';
export { correctEarlierDocuments } from '#documents/storage/earlier.ts';
export { openNotifiedEvent } from '#planning/events.ts';
export { idDev_defaultNfcCallback } from '#planning/tags.ts';
export { idS_eseguiAziendeSyncAll } from '#sync/run.ts';
