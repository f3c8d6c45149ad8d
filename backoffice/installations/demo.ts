// The installations of the demo cases, and the work that was reported on them. Each device has its own copy, which its user changes.
import type { InstallationFile } from '../../src/installations/tree/node.ts';
import type { InstallationRecord, NodeRecord, WorkRecord } from '../../src/installations/tree/record.ts';
import type { Plain } from '../documents/demo.ts';
import { vatId } from '../documents/configuration.ts';
import { perDevice, type Who } from '../call.ts';
import { caseWith, ME } from '../cases/demo.ts';

/** A row of work as the server keeps it. */
export interface Work extends Plain<WorkRecord> {
  /** The id that the device gave it. */
  readonly app?: number;
}

const YEAR = new Date().getFullYear();
const DAY = 86_400_000;

const files: InstallationFile[] = [
  { area: 'T', tipo_tp: 1, desc_tp: 'Disegni', area_tp: 'I' }, { area: 'A', id_allegato: 1, name: 'piantina.pdf', desc: 'Piantina del locale', path: 'accoglienza/piantina.pdf' },
  { area: 'T', tipo_tp: 2, desc_tp: 'Manuali', area_tp: 'I' }, { area: 'A', id_allegato: 2, name: 'manuale.pdf', desc: 'Uso e manutenzione', path: 'accoglienza/piantina.pdf' },
].map((file) => ({
  id_allegato: null, name: null, desc: null, path: null, ...file, mime_type: file.area === 'A' ? 'application/pdf' : null, dim_kb: file.area === 'A' ? '12' : null,
  ute_ins: file.area === 'A' ? 'Ufficio tecnico' : null, dt_ini: file.area === 'A' ? Date.UTC(2025, 3, 2) : null,
}));

type Part = readonly [livello: number, name: string, more?: Partial<NodeRecord>];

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

const isLarge = (who: Who, id: number): boolean => who.size === 'large' && id % 100_000 === 1;

/** The parts in the order of the tree. The case is about those of the first staircase. */
const partsOf = (who: Who, id: number): Part[] => (isLarge(who, id)
  ? Array.from({ length: 222 }, (_, i) => lift(String(i + 1), 2000 + i)).flat()
  : [...lift('A', 1204), ...lift('B', 1205).map(([level, name, more]): Part => [level, name, { ...more, sel: false }])]);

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
];

/** An hour of labour, unless it is something else. */
const make = (who: Who, id: number, number: number, part: number | null, own: Partial<Work> = {}): Work => ({
  id_pratica_art: id * 100_000 + number, id_pratica_t: id, id_pratica_imp_r: part, id_articolo: 1498, tipo_rigo: 'F', um: 'ORE', qta: 1, importo: 42, imp_netto_rigo: 42, tot_ricambi: 42,
  data_operazione: Date.now() - (1 + number % 30) * DAY, id_utente: ME, id_iva: Number(vatId(who.company, '22')), sn_garanzia: 'N', whenlog: 1, sn_doc_generato: 'N', matricole: [], pratiche_doc: [], ...own,
});

/** The installation of a case. Work on the case as a whole is sent with the first part. */
export function installationOf(who: Who, id: number): Plain<InstallationRecord> {
  const work = Map.groupBy(workOf(who, id), ({ id_pratica_imp_r }) => id_pratica_imp_r ?? partId(id, 0));
  const lastOf = new Map<number, number>(); // the last group of each level so far
  return {
    info: { codice: 'IMP-00412', descrizione: 'Impianti elevatori Le Magnolie', indirizzo: String(caseWith(who, id)?.fields.ind ?? ''), nr_pratiche: 4, allegati: files, attributi: 'S' },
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
  } as Plain<InstallationRecord>;
}
