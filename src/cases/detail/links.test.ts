import { expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { idPra_collRelaz } from '#core/configuration/stored.ts';
import { newDevice } from '../../../test/log-in.ts';
import { noFilter } from '../filter/rules/filter.ts';
import { idPra_ricercaPraticheOnline } from '../search/online.ts';
import { idPra_collegaPratiche, idPra_getPraticheCollegate, idPra_scollegaPratiche, linkKinds } from './links.ts';

test('a case found on the server is linked once, reads differently from either side, and is released again', async () => {
  const db = await newDevice();
  const { pratiche: [one, other] } = await idPra_ricercaPraticheOnline(db, 1, noFilter);
  expect((await idPra_ricercaPraticheOnline(db, 1, { ...noFilter, numero: `${other!.num!} ` })).pratiche.map(({ num }) => num)).toContain(other!.num);

  const [from, to] = [{ id_pratica_t: one!.idPraT, id_ditta: 1 }, { id_pratica_t: other!.idPraT, id_ditta: 1 }] as const;
  const link = (): Promise<void> => idPra_collegaPratiche(db, from, to.id_pratica_t, linkKinds(1)[0]!);
  await link();
  await expect(link()).rejects.toThrow(text('mob.Pra_CollegamentoEsistente'));
  const [there] = await idPra_getPraticheCollegate(db, from);
  const [back] = await idPra_getPraticheCollegate(db, to);
  expect([there!.idPraT, back!.idPraT]).toEqual([to.id_pratica_t, from.id_pratica_t]);
  expect(there!.desc_direz_coll).not.toBe(back!.desc_direz_coll);

  await idPra_scollegaPratiche(db, from, there!.id_pra_collegata);
  expect(await idPra_getPraticheCollegate(db, to)).toEqual([]);
});

test('a link is offered in both directions, unless it means the same in both or has only one', () => {
  const wordings = [['causes', 'is caused by'], ['is like', 'is like'], ['replaces']] as const;
  idPra_collRelaz(9).value = wordings.map(([descriz_verso_1, descriz_verso_2], id) => ({ id_pra_coll_relaz: id, descriz_verso_1, descriz_verso_2 }));
  expect(linkKinds(9).map(({ code, meaning }) => `${code} ${meaning}`)).toEqual(['1-0 causes', '2-0 is caused by', '0-1 is like', '1-2 replaces']);
});
