// The settings of the companies for cases.
import { lines } from '../articles/demo.ts';
import type { Area, Calls } from '../call.ts';
import { agree } from '../installations/agreement.ts';
import { ME } from './demo.ts';
import { workflowOf } from './workflow.ts';

const rights = { apnpr: 'S', apepr: 'S', dispo: 'S' };

const valuesOf = (...names: string[]): string => names.map((name) => lines.indexOf(name) + 1).join(';');

const settings = {
  atorc: 'Zp', vspia: 'PTAIRDC', prdts: 'O', prdmc: 'S', prapi: 'S', prdna: 'S', modas: 'S', tprim: 'U', prahh: 'ORE:O,MIN:M', dpric: 'A;B', dpric_desc: 'Main;Van',
  geiva: 'S', bldis: 'S', repr2: 'Rapporto',
  // labour, spare parts and travel are lines of articles
  cafor: 'C1', caric: 'C1', cadia: 'C1', vafor: valuesOf('Manodopera'), varic: valuesOf('Elettroutensili', 'Viteria', 'Materiale elettrico'), vadia: valuesOf('Viaggi'), vabil: 'S',
};

/** Templates for new cases: one of each type, and one that follows the workflow. */
const templates = (company: number): object[] => {
  const { id_wf_t, desc, righe: [first] } = workflowOf(company);
  const own = { inCarico: 0, idUtenteInc: ME, priorita: 2, pubblicaNota: 'N' };
  return [
    { ...own, idPrecomp: 1, nomePrecomp: 'Guasto', tipo: 'S', titolo: 'Guasto' },
    { ...own, idPrecomp: 2, nomePrecomp: 'Manutenzione impianto', tipo: 'M', titolo: 'Manutenzione semestrale' },
    { ...own, idPrecomp: 3, nomePrecomp: 'Risorsa', tipo: 'R', titolo: 'Controllo risorsa', idRisorsa: 1, des_risorsa: 'Furgone attrezzato' },
    {
      ...own, idPrecomp: 4, nomePrecomp: 'Assistenza', tipo: 'S', titolo: 'Assistenza', isWf: 'S', idWorkflowT: id_wf_t, desc_workflow_t: desc,
      idWorkflowRIni: first!.id_wf_r, desc_workflow_r_ini: first!.titolo, idWorkflowUte: ME, rag_soc_ute_wf: 'Rossi Anna',
    },
  ];
};

export const relations = [
  { id_pra_coll_relaz: 1, descriz_verso_1: 'genera', descriz_verso_2: 'generata da' }, { id_pra_coll_relaz: 3, descriz_verso_1: 'simile a', descriz_verso_2: 'simile a' },
];

export const companies: NonNullable<Area['companies']> = [
  { ...rights, ...settings, modules: ['_PRCR', '_APPC'], precompilate: templates(1), tipi_pra: ['S', 'M', 'R'], coll_relaz: relations },
  { ...rights, modules: ['_PRCR'], precompilate: templates(2), tipi_pra: ['S', 'M', 'R'], coll_relaz: relations },
];

/** The documents that are agreements: one rule for electrical faults, and one for all other work. Their ids say which one comes first. */
const agreements = (id_ditta: number): object[] => [{ cls1: 110, sn_da_pratica: 'S' }, { cls1: null, sn_da_pratica: 'N' }].map((rule, i) => ({
  ...rule, id_cfg_doc_accordi: id_ditta * 10 + i, id_ditta, cod_doc_erp: 'OC', cls2: null, tipo_soggetto: null, tipo_avviso_gen: '', ordinamento: i + 1, whenlog: 1,
  cod_tp_soggetto: '', des_tp_soggetto: '',
})).toReversed();

export const workSettings: Calls = {
  'res/mobile/PraticheApp/getCfgPraticheManut': {
    root: 'cfg_pra_manut',
    post(_, who) {
      agree(who);
      return { risultato: [{ id_az_mrv: who.company, NRSCR: '2', DRERP: 'ORD', DRER2: 'VEN', accordi: agreements(who.company) }] };
    },
  },
};
