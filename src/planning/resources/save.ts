// Saves resources. An answer may get lost after the server has taken one.
import { createOnce } from '#core/server/create-once.ts';
import type { Sql } from '#database/database.ts';
import { allOf, numberedPages } from '#ui/source.ts';
import type { EditedResource, ResourceRow } from './records.ts';
import { sentResource, type FilledAttribute } from './rules/resource.ts';
import { idRis_cercaRisorse, idRis_getRisorsa, idRis_salvaRisorsa } from './server.ts';

/** Saves a resource with those values of its attributes that were changed. The result is what the server warns of. */
export const saveResource = (db: Sql, resource: EditedResource, attributes: readonly FilledAttribute[]): Promise<readonly string[]> => createOnce(resource, {
  present: async () => (await namesakes(db, resource)).map(({ id_risorsa }) => id_risorsa),
  find: async (sent, isNew) => sent.id_risorsa ?? (await namesakes(db, sent)).find(({ id_risorsa }) => isNew(id_risorsa))?.id_risorsa,
  async send(id) {
    if (!id) return idRis_salvaRisorsa(db, sentResource(resource, attributes));
    const stored = await idRis_getRisorsa(db, id);
    const again = { ...resource, id_risorsa: id, codice: resource.codice ?? stored.codice };
    return idRis_salvaRisorsa(db, sentResource(again, attributes, stored.attributi));
  },
});

/** The resources that could be taken for a new one. */
async function namesakes(db: Sql, { id_risorsa, tipo, codice, descrizione }: EditedResource): Promise<readonly ResourceRow[]> {
  if (id_risorsa) return [];
  const wanted = { kind: tipo!, mode: 'CD', typed: codice ?? descrizione!, conditions: [] } as const;
  const found = await allOf(numberedPages((page) => idRis_cercaRisorse(db, wanted, page)));
  return found.filter((one) => one.descrizione === descrizione);
}
