// Machines, places and vehicles, with their attributes.
import { nextId, perDevice, Refusal, type Caller, type Calls } from '../call.ts';
import { DAY } from '../days.ts';
import { Random } from '../random.ts';
import { heeding } from '../words.ts';

type Kind = 'M' | 'L' | 'S';
interface Value { id_ris_attr: number; id_cfg_tab: number | null; codice: string | number; descrizione: string }
interface Resource {
  id_risorsa: number; tipo: Kind; codice: string; descrizione: string; raggruppamento?: string; dt_ini_val?: number; dt_fi_val?: number;
  capacita_inf: 'S' | 'N'; tag?: string; latitudine?: number; longitudine?: number; attributi: Record<string, Value[]>;
}

const makers = ['Fassi', 'Merlo', 'Manitou', 'Haulotte', 'Genie'].map((descrizione, i) =>
  ({ id_cfg_tab: 901 + i, id_cfg_tab_def: 'COST', codice: descrizione.slice(0, 3).toUpperCase(), descrizione, has_figli: false }));
const fuels = ['Gasolio', 'Elettrico', 'Benzina'].map((descrizione, i) => ({ id_cfg_tab: 921 + i, codice: descrizione[0]!, descrizione }));

const attribute = (id_attr_cfg: number, titolo: string, tipo_dato: string, more: object = {}) => ({ id_attr_cfg, titolo, tipo_dato, tipo_relaz: 'S', ...more });
const attributi = {
  M: [attribute(71, 'Portata (kg)', 'N', { obbligatorio: true, formato: '0' }), attribute(72, 'Costruttore', 'A', { online: true, id_cfg_tab_def: 'COST' }), attribute(73, 'Ultima revisione', 'D')],
  S: [attribute(74, 'Alimentazione', 'A', { cfg_tab: fuels }), attribute(75, 'Dotazioni', 'C', { tipo_relaz: 'N' }), attribute(76, 'Fornitore', 'C', { nascosto: true })],
  L: [],
};
const groupings = [{ cod: 'NORD', des: 'Zona nord' }, { cod: 'SUD', des: 'Zona sud' }];
const columns = { nome_breve: 'Codice', descrizione: 'Descrizione', raggr: 'Zona', tag: 'Tag' };

const configuration = {
  etichette: { M: 'Macchina', S: 'Veicolo', L: 'Luogo', raggruppamento: 'Zona' }, VTABM: 'S', VTABS: 'S', VTABL: 'S', ETABM: 'S', ETABS: 'S', ETABL: 'N',
  can_edit: true, APNPR: 'S', TRICR: 'CD', MDVAL: 'S', codAuto: { S: true }, tag_abil: { M: true, S: true }, cap_inf_abil: { S: true }, coord_req: { M: true }, TAGOB: '', GPSRO: 'M',
  capacita_inf: 'N', raggruppamenti: groupings, attributi,
  filtri: { M: [{ cod: 71, des: 'Portata (kg)', tipo_dato: 'N' }, { cod: 72, des: 'Costruttore', tipo_dato: 'A' }, { cod: 73, des: 'Ultima revisione', tipo_dato: 'D' }], S: [{ cod: 74, des: 'Alimentazione', tipo_dato: 'A' }], L: [] },
  colonne: { M: { ...columns, attr1: 'Portata (kg)', attr2: 'Costruttore' }, S: { ...columns, attr1: 'Alimentazione' }, L: columns },
};

const day = (text: string): number => new Date(`${text}T00:00`).getTime();
const dated = (time: number): string => new Intl.DateTimeFormat('it', { dateStyle: 'short' }).format(time);

/** A value as it is stored. */
const valued = (id: number, value: string | number | { id_cfg_tab: number; codice: string; descrizione: string }, isDay = false): Value =>
  (typeof value === 'object' ? { id_ris_attr: id, ...value } : { id_ris_attr: id, id_cfg_tab: null, codice: value, descrizione: isDay ? dated(Number(value)) : String(value) });

const names = { M: ['Paranco', 'Piattaforma', 'Argano', 'Tester funi'], S: ['Furgone attrezzato', 'Furgone', 'Auto'], L: ['Magazzino', 'Sala riunioni'] };

/** What is special about the last ones of a kind: without anything that can be missing, with long texts, and with several values of an attribute. */
const odd: Readonly<Record<string, Partial<Resource>>> = {
  M043: { descrizione: '', raggruppamento: undefined, dt_ini_val: 0, dt_fi_val: 0, tag: undefined, attributi: {} },
  M044: { descrizione: 'Piattaforma semovente verticale a pantografo con doppia batteria '.repeat(5).trim(), tag: 'TAG-'.repeat(20) },
  M045: { raggruppamento: 'OVEST', dt_ini_val: day('1900-01-01'), dt_fi_val: day('2019-12-31'), capacita_inf: 'S' },
  S044: { attributi: {} },
  S045: { attributi: { 75: ['Scala', 'Gruppo elettrogeno', 'Carrello "alto"'].map((name, i) => valued(1_000_000 + i, name)), 99: [valued(1_000_009, 'Attributo eliminato')] } },
};

/** The first one is a van that cases are about. */
const resources = perDevice((): Resource[] => (['S', 'M', 'L'] as const).flatMap((tipo, k) => Array.from({ length: tipo === 'L' ? 4 : 45 }, (_, i) => {
  const [id, codice, random] = [k * 100 + i + 1, `${tipo}${String(i + 1).padStart(3, '0')}`, new Random('resource', tipo, i)];
  return {
    id_risorsa: id, tipo, codice, descrizione: i === 7 ? '.' : `${names[tipo][i % names[tipo].length]} ${i < 4 ? '' : i + 1}`.trim(),
    raggruppamento: random.of(groupings).cod, dt_ini_val: day('2020-01-01'), dt_fi_val: day('2099-12-31'), capacita_inf: 'N' as const,
    ...(i % 3 === 0 && { tag: `TAG-${id}` }), ...(tipo === 'M' && i % 2 === 0 && { latitudine: 45.46 + i / 100, longitudine: 9.19 }),
    attributi: tipo === 'M' ? { 71: [valued(id * 10, 250 * (random.below(8) + 1))], 72: [valued(id * 10 + 1, random.of(makers))], 73: [valued(id * 10 + 2, day('2026-03-01') + i * DAY, true)] }
      : tipo === 'S' ? { 74: [valued(id * 10, random.of(fuels))] } : {} as Record<string, Value[]>,
    ...odd[codice],
  };
})));

const groupingName = ({ raggruppamento }: Resource): string | undefined => groupings.find(({ cod }) => cod === raggruppamento)?.des;

function listed(resource: Resource): object {
  const { id_risorsa, tipo, codice: nome_breve, descrizione, tag, dt_ini_val, dt_fi_val } = resource;
  const values = Object.values(resource.attributi).map(([value]) => value?.descrizione);
  return { id_risorsa, tipo, nome_breve, descrizione, tag, raggr: groupingName(resource), dt_ini_val, dt_fi_val, attr1: values[0], attr2: values[1] };
}

interface Condition { id_attr_cfg: number; tipo_dato: 'N' | 'D' | 'A' | 'C'; valore: string | number | { da: number | null; a: number | null } }
interface Search { tp_risorsa: string; tp_ricerca: string; pagina: number; testo_filtro?: string; param_filtro?: readonly Condition[] }

function meets({ attributi }: Resource, { id_attr_cfg, tipo_dato, valore }: Condition): boolean {
  return (attributi[id_attr_cfg] ?? []).some(({ id_cfg_tab, codice }) => {
    if (typeof valore === 'object') return Number(codice) >= (valore.da ?? 0) && Number(codice) < (valore.a ?? Infinity) + DAY;
    return tipo_dato === 'A' ? id_cfg_tab === Number(valore) : String(codice).toUpperCase().includes(String(valore).toUpperCase());
  });
}

const PAGE = 30;

function ricercaRisorse({ tp_risorsa, tp_ricerca, pagina, testo_filtro = '', param_filtro = [] }: Search, { uuid }: Caller): object {
  const contains = (...texts: readonly (string | undefined)[]): boolean => texts.some((text) => text?.toUpperCase().includes(testo_filtro.toUpperCase()));
  const found = resources(uuid).filter((resource) => {
    const { tipo, codice, descrizione, tag = '' } = resource;
    const isNamed = tp_ricerca === 'T' ? contains(tag) : contains(codice, descrizione, ...tp_ricerca === 'A' ? [tag, groupingName(resource)] : []);
    return tipo === tp_risorsa && isNamed && param_filtro.every((condition) => meets(resource, condition));
  });
  return { risultato: found.slice(pagina * PAGE, (pagina + 1) * PAGE).map(listed), ultima_pagina: found.length <= (pagina + 1) * PAGE };
}

function known(uuid: string, id: number): Resource {
  const resource = resources(uuid).find(({ id_risorsa }) => id_risorsa === Number(id));
  if (!resource) throw new Refusal('Risorsa non trovata');
  return resource;
}

interface SentValue { id_cfg_tab: number | null; valore: string | number; id_ris_attr?: number }
interface SentAttribute { id_attr_cfg: number; tipo: string; valori: readonly SentValue[]; eliminati: readonly number[] }
type Saved = Omit<Resource, 'id_risorsa' | 'attributi'> & { id_risorsa?: number; attributi?: readonly SentAttribute[] };

/** The values of an attribute after a save: those without an id are new, and only those that the user has removed go. */
function changedValues(who: Caller, before: readonly Value[], { tipo, valori, eliminati }: SentAttribute): Value[] {
  const rows = [...makers, ...fuels];
  const sent = valori.map(({ id_ris_attr = nextId(who, 'resource value', 2_000_000), id_cfg_tab, valore }) =>
    valued(id_ris_attr, rows.find((row) => row.id_cfg_tab === id_cfg_tab) ?? valore, tipo === 'D'));
  const kept = before.filter(({ id_ris_attr: id }) => !eliminati.includes(id) && !sent.some(({ id_ris_attr }) => id_ris_attr === id));
  return [...kept, ...sent];
}

/** Stores a resource. A missing field is empty, but attributes that are not sent stay as they were. */
function salvaRisorsa({ attributi: sent = [], id_risorsa, tipo, codice, descrizione, raggruppamento, dt_ini_val, dt_fi_val, capacita_inf, tag, latitudine, longitudine }: Saved, who: Caller): object {
  const { uuid } = who;
  const all = resources(uuid);
  const before = id_risorsa ? known(uuid, id_risorsa) : undefined;
  if (all.some((other) => other !== before && other.tipo === tipo && other.codice === codice)) throw new Refusal('Codice già utilizzato');
  const id = before?.id_risorsa ?? Math.max(...all.map((one) => one.id_risorsa)) + 1;
  const changed = sent.map((attribute) => [attribute.id_attr_cfg, changedValues(who, before?.attributi[attribute.id_attr_cfg] ?? [], attribute)] as const);
  const next: Resource = {
    id_risorsa: id, tipo, codice: codice || `${tipo}${id}`, descrizione, raggruppamento, dt_ini_val, dt_fi_val, capacita_inf, tag, latitudine, longitudine,
    attributi: { ...before?.attributi, ...Object.fromEntries(changed) },
  } as Resource;
  all.splice(before ? all.indexOf(before) : all.length, before ? 1 : 0, next);
  const isDouble = tag && all.some((other) => other !== next && other.tag === tag);
  return { risultato: isDouble ? { warning_msg: [`Il tag ${tag} è già su un'altra risorsa`] } : 'OK' };
}

interface ValueSearch { id_cfg_tab_def: string; pagina: number; filtro?: string }

const ricercaAttributi = ({ id_cfg_tab_def, filtro = '' }: ValueSearch): object =>
  ({ risultato: makers.filter((row) => row.id_cfg_tab_def === id_cfg_tab_def && row.descrizione.toUpperCase().includes(filtro.toUpperCase())), ultima_pagina: true });

export const resourceCalls: Calls = {
  'res/mobile/Risorse/getCfgRisorse': { root: 'risorse', post: () => ({ risultato: configuration }) },
  'res/mobile/Risorse/ricercaRisorse': { root: 'risorse', post: ricercaRisorse },
  'res/mobile/Risorse/getRisorsa': {
    root: 'risorse', post: ({ id_risorsa }: { id_risorsa: number }, { uuid }) => {
      const resource = known(uuid, id_risorsa);
      return { risultato: { ...resource, raggr: groupingName(resource), ute_inc: 'Rossi Anna' } };
    },
  },
  'res/mobile/Risorse/salvaRisorsa': { root: 'risorse', post: (sent: Saved, who) => heeding(who, sent.descrizione, 'resource', () => salvaRisorsa(sent, who)) },
  'res/mobile/Risorse/ricercaAttributi': { root: 'risorse', post: ricercaAttributi },
};
