// The installations of the demo cases, and the work that was reported on them. Each device has its own copy, which its user changes.
import { perDevice, type Who } from '../call.ts';
import { caseWith, ME } from '../cases/demo.ts';
import { DAY } from '../days.ts';
import { vatId } from '../documents/configuration.ts';

/** A row of work as the server keeps it. */
export interface Work {
  readonly id_pratica_art: number;
  /** Null if it belongs to the case as a whole. */
  readonly id_pratica_imp_r: number | null;
  readonly id_articolo: number;
  readonly um: string;
  readonly qta: number;
  readonly importo: number;
  /** The id that the device gave it. */
  readonly app?: number;
  sn_doc_generato: 'S' | 'N';
  pratiche_doc: { readonly id_pratica_doc: number; readonly cod_doc: string; readonly nr_doc_web: number }[];
  readonly [column: string]: unknown;
}

const YEAR = new Date().getFullYear();

const file = (id: number, type: string, name: string, desc: string): object[] => [
  { area: 'T', tipo_tp: id, desc_tp: type, area_tp: 'I' },
  { area: 'A', id_allegato: id, name, desc, path: 'accoglienza/piantina.pdf', mime_type: 'application/pdf', dim_kb: id === 1 ? '12' : '340 kB', ute_ins: 'Ufficio tecnico', dt_ini: Date.UTC(2025, 3, 2) },
];
const files = [...file(1, 'Disegni', 'piantina.pdf', 'Piantina del locale'), ...file(2, 'Manuali', 'manuale.pdf', 'Uso e manutenzione')];

type Part = readonly [livello: number, name: string, more?: object];

const plan = { eti_cod_pian: 'Piano', cod_pian: 'M6 Semestrale' };
const selected = { sel: true };

/** The lift of one staircase, as everybody knows it. */
const lift = (stairs: string, contract: number): Part[] => [
  [0, `Ascensore scala ${stairs}`, { ...plan, cod_doc_erp: 'CM', num_doc_erp: contract, dt_scad_con: stairs === 'A' ? `31/12/${YEAR}` : '', allegati: files, IMPGE: 'N' }],
  [1, 'Locale macchine', { ...plan, attributi: 'S' }],
  [2, 'Argano con motore di trazione 7,5 kW', {
    ...selected, cod_art: 'MT-75KW', matri: '88412-K', attributi: 'S', cod_modulo_1: 'VER', des_modulo_1: 'Verifica funi', id_modulo_1: 5, cod_modulo_2: 'OLIO', des_modulo_2: 'Cambio olio',
  }],
  [3, 'Freno elettromagnetico 24 V a due bobine', { ...selected, cod_art: 'FR-24V-2B', matri: 'FE 2019 004417' }],
  [3, 'Encoder', { ...selected, cod_art: 'ENC-1024' }],
  [2, 'Quadro di manovra', { ...selected, cod_art: 'QM-EVO3', matri: 'Q3-118820', allegati: files.slice(0, 2) }],
  [1, 'Vano di corsa'],
  [2, 'Limitatore di velocità', { ...selected, cod_art: 'LV-OL35', matri: 'L-5521' }],
  [2, 'Guide di cabina', { cod_art: 'GC-T89' }],
];

/** Parts that nobody has taken over into the cases: there they have no id, and no work can be reported on them. */
const old: readonly Part[] = [
  [0, 'Montacarichi cucina'], [1, 'Vano'], [2, 'Portina al piano terra', { cod_art: 'PM-60' }], [2, 'Portina al primo piano', { cod_art: 'PM-60' }],
  [0, 'Piattaforma del cortile'], [1, 'Quadro elettrico'], [2, 'Pulsantiera esterna'],
].map(([level, name, more]) => [level, name, { ...more as object, sel: true, id_pra_imp_r: null }] as Part);

const isFirst = (id: number): boolean => id % 100_000 === 1;
const isLarge = (who: Who, id: number): boolean => who.size === 'large' && isFirst(id);

/** The parts in the order of the tree. The case is about those of the first staircase. All cases but the first one have older parts, too. */
const partsOf = (who: Who, id: number): Part[] => (isLarge(who, id)
  ? Array.from({ length: 222 }, (_, i) => lift(String(i + 1), 2000 + i)).flat()
  : [...lift('A', 1204), ...lift('B', 1205).map(([level, name, more]): Part => [level, name, { ...more, sel: false }]), ...isFirst(id) ? [] : old]);

/** The id that a part has in a case. */
const partId = (id: number, position: number): number => id * 10_000 + position + 1;

/** What the company's technicians have reported, by case. */
const reported = perDevice(() => new Map<number, Work[]>());

export function workOf(who: Who, id: number): Work[] {
  const all = reported(who.uuid);
  if (!all.has(id)) all.set(id, isLarge(who, id) ? Array.from({ length: 10_000 }, (_, i) => make(who, id, i, partId(id, i % 1998))) : fromStart(who, id));
  return all.get(id)!;
}

const fromStart = (who: Who, id: number): Work[] => [
  make(who, id, 0, partId(id, 2)),
  make(who, id, 1, partId(id, 2), { id_articolo: 1002, tipo_rigo: 'R', um: 'PZ', qta: 12, importo: 3, imp_netto_rigo: 36, tot_ricambi: 36, cod_deposito: 'A', des_deposito: 'Main' }),
  make(who, id, 2, partId(id, 3), {
    sn_doc_generato: 'S', pratiche_doc: [{ id_pratica_doc: id, cod_doc: 'ORD', nr_doc_web: 12 }], id_utente: 3, data_operazione: Date.now() - 9 * DAY,
  }),
  ...isFirst(id) ? [] : onWhole(who, id),
];

/** Work on the case as a whole. The oldest has no type, and is in a document without a number. */
const onWhole = (who: Who, id: number): Work[] => [
  { tipo_rigo: 'V', id_articolo: 1500, um: 'KM', qta: 20, importo: 1, imp_netto_rigo: 20, tot_ricambi: 20 },
  { tipo_rigo: null, id_articolo: 1001, um: 'PZ', importo: 25, imp_netto_rigo: 25, tot_ricambi: 25 },
  { tipo_rigo: null, sn_doc_generato: 'S' as const, pratiche_doc: [{ id_pratica_doc: id + 1, cod_doc: 'ORD', nr_doc_web: 0 }] },
].map((own, i) => make(who, id, 3 + i, 0, { ...own, id_pratica_imp_r: null }));

/** An hour of labour, unless it is something else. */
const make = (who: Who, id: number, number: number, part: number, own: Partial<Work> = {}): Work => ({
  id_pratica_art: id * 100_000 + number, id_pratica_t: id, id_pratica_imp_r: part, id_articolo: 1498, tipo_rigo: 'F', um: 'ORE', qta: 1, importo: 42, imp_netto_rigo: 42, tot_ricambi: 42,
  data_operazione: Date.now() - (1 + number % 30) * DAY, id_utente: ME, id_iva: Number(vatId(who.company, '22')), sn_garanzia: 'N', whenlog: 1,
  sn_doc_generato: 'N', matricole: [], pratiche_doc: [], ...own,
});

/** The installation of a case. Work on the case as a whole is sent with the first part. */
export function installationOf(who: Who, id: number): object {
  const work = new Map<number, Work[]>();
  for (const row of workOf(who, id)) {
    const part = row.id_pratica_imp_r ?? partId(id, 0);
    work.set(part, [...work.get(part) ?? [], row]);
  }
  const lastOf = new Map<number, number>(); // the last group of each level so far
  return {
    info: { codice: 'IMP-00412', descrizione: 'Impianti elevatori Le Magnolie', indirizzo: caseWith(who, id)?.fields.ind, nr_pratiche: 4, allegati: files, attributi: 'S' },
    operazioni: ['Smontaggio', 'Montaggio', 'Regolazione'].map((descrizione, i) => ({ id_cfg_tab: who.company * 100 + i, codice: `OP${i}`, descrizione, id_padre: null, data_fine_v: null })),
    risultato: partsOf(who, id).map(([livello, name, more], i) => {
      const isGroup = livello < 2;
      if (isGroup) lastOf.set(livello, 100 + i);
      return {
        livello, sel: false, id_pra_imp_r: partId(id, i), id_p_rag: isGroup ? (livello ? lastOf.get(0)! : null) : lastOf.get(1)!,
        ...(isGroup ? { id_imp_rag: 100 + i, descr: '', titolo: name, comme: [{ cod_comm: 'C1', des_comm: 'Manutenzione' }] } : { id_imp_r: 10_000 + i, descr: name, qta: 1 }),
        allegati: [], pra_art: work.get(partId(id, i)) ?? [], ...more,
      };
    }),
  };
}
