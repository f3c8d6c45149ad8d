import { expect, test } from 'vitest';
import { noonOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { EditedResource, ResourceConfig } from '../records.ts';
import { begun, entered, kindsFor, problemOf, sentResource, upToDate, type FilledAttribute } from './resource.ts';

const config: ResourceConfig = {
  etichette: { M: 'Machine' }, VTABM: 'S', VTABL: 'S', ETABM: 'S', codAuto: { M: true }, tag_abil: { M: true }, coord_req: { M: true, S: true }, TAGOB: 'M,S', GPSRO: 'M',
};
const complete: EditedResource = { config, tipo: 'M', codice: 'A1', descrizione: 'Hoist', dt_ini_val: 1, dt_fi_val: 2, tag: '04A2', latitudine: 45, longitudine: 9 };
const attribute = (values: object[], changed = false): FilledAttribute =>
  ({ attributo: { id_attr_cfg: 7, titolo: 'Weight', tipo_dato: 'N', tipo_relaz: 'S', obbligatorio: true }, changed, getValue: () => values, getEliminati: () => [] });

test('the kinds that the company has named nothing for keep their letter', () => {
  expect([kindsFor(config, 'VTAB'), kindsFor(config, 'ETAB')]).toEqual([[['M', 'Machine'], ['L', 'L']], [['M', 'Machine']]]);
});

test.each<[Partial<EditedResource>, string | undefined]>([
  [{}, undefined],
  [{ tipo: undefined }, text('mob.Ris_TipoMancante')],
  [{ codice: '' }, undefined],
  [{ codice: '', id_risorsa: 5 }, text('mob.Ris_CodMancante')],
  [{ tag: ' ' }, text('mob.Ris_TagMancante')],
  [{ tag: '', tipo: 'L' }, undefined],
  [{ latitudine: undefined }, text('mob.Ris_PosGpsMancante')],
  [{ latitudine: undefined, tag: undefined, tipo: 'S' }, undefined], // the form has no field for its tag
])('a resource with %o lacks: %s', (change, problem) => {
  expect(problemOf({ ...complete, ...change }, [attribute([{}])])).toBe(problem);
});

test('an attribute can be required, and only changed ones are sent', () => {
  expect(problemOf(complete, [attribute([])])).toBe(`${text('mob.Ris_AttributoMancante')} : Weight`);
  expect(sentResource({ config, id_risorsa: 5, tipo: 'M', codice: '', capacita_inf: 'N' }, [attribute([])])).toEqual({ id_risorsa: 5, tipo: 'M', capacita_inf: 'N' });
  expect(sentResource({ config }, [attribute([{ valore: 3 }], true)])).toEqual({ attributi: [{ id_attr_cfg: 7, tipo: 'N', valori: [{ valore: 3 }], eliminati: [] }] });
});

test('a new resource can be used at any time, and its events overlap if the company wants that', () => {
  const day = (year: number, month: number, date: number): number => noonOf(new Date(year, month, date).getTime());
  expect(begun({ config: { capacita_inf: false } })).toMatchObject({ dt_ini_val: day(1900, 0, 1), dt_fi_val: day(2999, 11, 31), capacita_inf: 'N' });
  expect(begun({ capacita_inf: 'N', config: { capacita_inf: true } }).capacita_inf).toBe('N');
});

test('a description that is stored with blanks around it is not taken for a change of the user, so what the office changes meanwhile stays', () => {
  const stored = { ...complete, id_risorsa: 5, tipo: 'M', descrizione: 'Hoist ' } as const;
  const form = entered({ ...begun(stored), tag: '07FF' });
  expect(upToDate(form, { ...stored, descrizione: 'Crane' })).toMatchObject({ descrizione: 'Crane', tag: '07FF' });
});
