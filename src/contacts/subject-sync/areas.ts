// The areas that can be synchronised for a single person, and how the user starts this.
import { text, type TextKey } from '#base/texts.ts';
import { hasDocuments } from '#core/company/modules.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { idSO_getInfoSyncPuntuale, type AreaCode } from '#core/last-sync.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { safelyBefore } from '#core/server/time.ts';
import { synchronising } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { idSO_syncDocPerSogg } from '#documents/exchange/area.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { currentKey } from '../current-key.ts';
import { idSca_getScadenze } from '../deadlines/download.ts';
import { idOf, type Person } from '../person.ts';
import { hasDeadlines } from '../stored-deadlines.ts';
import { idRubr_getAnagrafica } from '../subject.ts';
import { syncKey } from '../synced.ts';
import { idSO_syncSingolaAnagrafica } from './download.ts';

interface PersonArea {
  readonly code: AreaCode;
  readonly label: TextKey;
  /** The id of its button. */
  readonly button: string;
  isFor(person: Person): boolean;
  sync(db: Sql, person: Person): Promise<void>;
}

/** In the order of the buttons. An area joins with an entry here. */
const areas: readonly PersonArea[] = [
  { code: '_RUBR', label: 'mob.G_Rubrica', button: 'idSyncPerSogRubrButton', isFor: () => true, sync: syncPerson },
  {
    code: '_DOCU', label: 'mob.G_Documenti', button: 'idSyncPerSogDocButton', isFor: ({ tipo }) => ['S', 'P'].includes(tipo) && hasDocuments(),
    sync: (db, person) => idSO_syncDocPerSogg(db, person.id_az_mrv!, { tipo: person.tipo, id: idOf(person) } as SubjectKey),
  },
  {
    code: '_SURF', label: 'mob.G_Scadenze', button: 'idSyncPerSogScadButton', isFor: hasDeadlines,
    sync: (db, { id_sogg }) => idSca_getScadenze(db, [id_sogg!]),
  },
];

export const areasOf = (person: Person): PersonArea[] => areas.filter(({ isFor }) => isFor(person));

/** Downloads a person with its terms and classes. */
export async function syncPerson(db: Sql, person: Person): Promise<void> {
  const [last] = await idSO_getInfoSyncPuntuale(db, { area: '_RUBR', ...syncKey(person) });
  await idSO_syncSingolaAnagrafica(db, {
    company: person.id_az_mrv!, kind: person.tipo, id: idOf(person), since: safelyBefore(last?.whenlog ?? 0), terms: true, classes: true,
  });
}

/** Synchronises one area or all areas of a person when the user asks for it. */
export const idSO_lanciaSyncPunt = (db: Sql, person: Person, area?: AreaCode): Promise<void> => synchronising(db, async () => {
  await idS_getDitteUtente(db, 'appver');
  let now: Person | undefined = person;
  for (const { code, isFor, sync } of areas) {
    if (!now || !isFor(now) || (area && code !== area)) continue;
    await sync(db, now);
    const { tipo, id } = currentKey({ tipo: person.tipo, id: idOf(person) }, person.id_az_mrv!);
    [now] = await idRubr_getAnagrafica(db, tipo, id, person.id_az_mrv!); // it may have been deleted, or have become a customer
  }
  await idS_mostraMessaggio(text('mob.G_SyncTerminata'));
});
