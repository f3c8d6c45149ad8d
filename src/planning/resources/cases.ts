// The cases that are about a resource.
import { step } from '#base/failure.ts';
import { recordOf } from '#base/reading.ts';
import { openCase } from '#cases/open-case.ts';
import { onlineCaseRows, type OnlineCaseRow } from '#cases/search/online.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { open } from '#ui/stack.ts';
import type { Resource } from './records.ts';
import { nameOf } from './rules/resource.ts';

export async function idPra_getPraticheRisorse(db: Sql, resource: number): Promise<readonly OnlineCaseRow[]> {
  const reply = callServer(db, 'res/mobile/Risorse/getPraticheRisorse', { aziende: getIdDitta(), id_risorsa: resource }, 'risorse', recordOf({ pratiche: onlineCaseRows }));
  return (await step('PRARI 1', reply)).pratiche ?? [];
}

/** Opens the form for a new case about a resource, and then the case. */
export async function createCase(db: Sql, resource: Resource): Promise<void> {
  const id = await open('praticheCrea', { draft: { tipo: 'R', id_risorsa: resource.id_risorsa, des_risorsa: nameOf(resource) } });
  if (id) await openCase(db, id, getIdDitta());
}
