import { expect, test } from 'vitest';
import { settaAziendaDefault } from '#core/company/company.ts';
import { newDevice } from '../../../test/log-in.ts';
import type { EditedResource } from './records.ts';
import { begun, problemOf, type FilledAttribute } from './rules/resource.ts';
import { saveResource } from './save.ts';
import { idRis_getRisorsa } from './server.ts';

test('a value that is added to a resource is there once, although the answer was lost, and the one removed with it stays away', async () => {
  const db = await newDevice();
  await settaAziendaDefault(db, 1);
  const before = await idRis_getRisorsa(db, 45);
  const [first, ...others] = before.attributi!['75']!;
  const entered: object[] = [...others.map(({ id_ris_attr, codice: valore }) => ({ id_ris_attr, id_cfg_tab: null, valore })), { id_cfg_tab: null, valore: 'Gancio' }];
  const equipment: FilledAttribute = {
    attributo: { id_attr_cfg: 75, titolo: 'Dotazioni', tipo_dato: 'C', tipo_relaz: 'N' }, changed: true,
    getValue: () => entered, getEliminati: () => [first!.id_ris_attr],
  };
  const resource: EditedResource = { ...before, config: {}, descrizione: 'Auto #lost', attempts: {} };
  await expect(saveResource(db, resource, [equipment])).rejects.toThrow('SAVRIS');
  await saveResource(db, resource, [equipment]);
  const { attributi } = await idRis_getRisorsa(db, 45);
  expect(attributi!['75']!.map(({ codice }) => codice)).toEqual([...others.map(({ codice }) => codice), 'Gancio']);
});

test('a resource that has no days from when until when it can be used gets the usual ones', async () => {
  const db = await newDevice();
  await settaAziendaDefault(db, 1);
  const resource = begun({ ...await idRis_getRisorsa(db, 143), config: {}, descrizione: 'Argano' });
  expect(problemOf(resource, [])).toBeUndefined();
  expect(await saveResource(db, resource, [])).toEqual([]);
});

test('a tag that the office changes while the form of a resource is open stays, also after an attempt without an answer', async () => {
  const db = await newDevice();
  await settaAziendaDefault(db, 1);
  const opened = begun({ ...await idRis_getRisorsa(db, 101), config: {} });
  await saveResource(db, { ...begun(opened), tag: '04A2' }, []);
  const save = (descrizione: string): Promise<unknown> => saveResource(db, { ...opened, descrizione }, []);
  await expect(save('Argano #lost')).rejects.toThrow('SAVRIS');
  await save(opened.descrizione!);
  expect(await idRis_getRisorsa(db, 101)).toMatchObject({ descrizione: opened.descrizione, tag: '04A2' });
});
