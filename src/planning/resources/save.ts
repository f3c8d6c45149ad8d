// Saves resources. An answer may get lost after the server has taken one.
import { createOnce } from '#core/server/create-once.ts';
import type { Sql } from '#database/database.ts';
import { allOf, numberedPages } from '#ui/source.ts';
import type { EditedResource, ResourceRow } from './records.ts';
import { sentResource, upToDate, type FilledAttribute } from './rules/resource.ts';
import { idRis_cercaRisorse, idRis_getRisorsa, idRis_salvaRisorsa } from './server.ts';

/** Saves a resource with those values of its attributes that were changed. The result is what the server warns of. */
export const saveResource = (db: Sql, resource: EditedResource, attributes: readonly FilledAttribute[]): Promise<readonly string[]> => createOnce(resource, {
  present: async () => (await namesakes(db, resource)).map(({ id_risorsa }) => id_risorsa),
  find: async (sent, isNew) => sent.id_risorsa ?? (await namesakes(db, sent)).find(({ id_risorsa }) => isNew(id_risorsa))?.id_risorsa,
  async send(id) {
    const { company } = resource.config;
    const id_risorsa = id ?? resource.id_risorsa;
    if (!id_risorsa) return idRis_salvaRisorsa(db, sentResource(resource, attributes), company);
    const stored = await idRis_getRisorsa(db, id_risorsa, company);
    const changed = resource.id_risorsa ? upToDate(resource, stored) : { ...resource, id_risorsa, codice: resource.codice ?? stored.codice };
    return idRis_salvaRisorsa(db, sentResource(changed, attributes, id ? stored.attributi : undefined), company);
  },
});

/** The resources that could be taken for a new one. */
async function namesakes(db: Sql, { id_risorsa, tipo, codice, descrizione, config: { company } }: EditedResource): Promise<readonly ResourceRow[]> {
  if (id_risorsa) return [];
  const wanted = { company, kind: tipo!, mode: 'CD', typed: codice ?? descrizione!, conditions: [] } as const;
  const found = await allOf(numberedPages((page) => idRis_cercaRisorse(db, wanted, page)));
  return found.filter((one) => one.descrizione === descrizione);
}
