import { expect, test } from 'vitest';
import { idPra_salvaNuovaPratica } from '#cases/edit/save-case.ts';
import { noFilter } from '#cases/filter/rules/filter.ts';
import { idPra_caricaPraticheDaDB } from '#cases/list/query.ts';
import { idContrHlv_getContrattiHlv } from '#contracts/list/list.ts';
import { allContracts } from '#contracts/rules/contract-filter.ts';
import { idAggContr_checkDbVer } from '#contracts/schema/upgrade.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { sql } from '#database/sql.ts';
import { documentsOf } from '#documents/list/documents.ts';
import { anyDocument } from '#documents/list/filter.ts';
import { saveHeader } from '#documents/save-header.ts';
import { subjectOf } from '#documents/surroundings.ts';
import { allOf, onePage, type Source } from '#ui/source.ts';
import { person } from '../../backoffice/contacts/people.ts';
import { newDevice, onServer } from '../../test/log-in.ts';
import { headerWith } from '../../test/order.ts';
import { entryOf } from './prospects/rules/entry.ts';
import { idP_salvaProspect } from './prospects/save.ts';
import { idP_spedisciProspectToMrv } from './prospects/send.ts';

test.each(['given it another id', 'made it a customer'])('what was begun for a new prospect belongs to it when the server has %s meanwhile, and open lists show it', async (change) => {
  const db = await newDevice();
  await idAggContr_checkDbVer(db);
  const piva = change === 'made it a customer' ? person(onServer(), 'S', '104')!.iva as string : '';
  const prospect = await idP_salvaProspect(db, { entry: { ...entryOf(), rag_soc_1: 'Neri', piva } });
  await db.run(sql`INSERT INTO contratti_hlv (id_ditta, tp_intest, id_intest) VALUES (1, 'P', ${String(prospect)})`);
  const subject: SubjectKey = { tipo: 'P', id: prospect };
  const lists: readonly Source<object>[] = [
    documentsOf(db, 'open', { subject }, anyDocument),
    onePage([], () => idPra_caricaPraticheDaDB(db, { ...noFilter, id_prospect: prospect })),
    idContrHlv_getContrattiHlv(db, { filter: allContracts, holder: subject }),
  ];

  const now = await idP_spedisciProspectToMrv(db, prospect);
  const { id } = now;
  const opened = headerWith({ nuovoDoc: true, id_app: null, id_sogg: null, id_prosp: prospect });
  expect(subjectOf(opened)).toEqual(now); // it can still be printed and changed
  await saveHeader(db, opened);
  await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Neri', id_prospect: prospect, tipo_anag: 'P' });
  expect(await Promise.all(lists.map(allOf))).toMatchObject(change === 'made it a customer'
    ? [[{ id_sogg: id, id_prosp: null }], [{ id_soggetto: id, id_prospect: null, tipo_anag: 'S' }], [{ id_intest: id }]]
    : [[{ id_prosp: id }], [{ id_prospect: id, tipo_anag: 'P' }], [{ id_intest: String(id) }]]);
});
