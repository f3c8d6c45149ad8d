// The terms that the demo companies have agreed with their customers, and the consignees.
import type { Who } from '../call.ts';
import { payments, vatId } from '../documents/configuration.ts';
import { Random } from '../random.ts';
import { oddCustomers } from './odd.ts';
import { changeOf, person } from './people.ts';

const vat = [['22', 'IVA 22%'], ['10', 'IVA 10%'], ['E15', 'Esente art. 15']] as const;
const carriers = [['BRT', 'Corriere Bianchi'], ['GLS', 'Trasporti Lombardi'], ['', '']] as const;
const divisions = ['Ferramenta', 'Elettrico'];
export const agents = ['Carlo Bruni', 'Paola Denti', 'Ivo Farina', 'Lucia Gatti', 'Renzo Mori', 'Nadia Poli', 'Ugo Rota', 'Vera Sarti']
  .map((rs1, i) => ({ cod: `A0${i + 1}`, rs1 }));

/** Customer 104 of the first company is blocked, and so is one in twenty. */
const isBlocked = (company: number, id: string): boolean => Number(id) % 20 === (company === 1 ? 4 : 9);

function termsOfCustomer(company: number, id: string) {
  const random = new Random('terms', company, id);
  if (random.below(10) === 0 && !isBlocked(company, id)) return { idsgg: id }; // a customer without terms
  const [[cdp, ddp], [sogivcod, sogivdes], [cdv, ddv]] = [random.of(payments), random.of(vat), random.of(carriers)];
  const discount = { p1: random.below(4) * 5, p2: random.below(3), p3: 0, descsconto: '' };
  const byDivision = random.below(4) ? {} : {
    cdplv: divisions.map((ded) => { const [cdp, ddp] = random.of(payments); return { cdp, ddp, dtd: 'Settore', ded, del: '' }; }),
    scttlv: [{ ist: '1', dst: 'Sconto cliente', ded: divisions[0], del: '', psclvt: discount }],
    sctrlv: [{ isr: '2', dsr: 'Sconto stagione', ded: divisions[1], del: '', psclvr: discount }],
    sogivdiv: [{ ctd: 'SET', dstd: 'Settore', cddv: 'ELE', idiva: vatId(company, '10'), codiva: '10', deiva: 'IVA 10%' }],
  };
  return {
    idsgg: id, cdp, ddp, sogivid: vatId(company, sogivcod), sogivcod, sogivdes, cds: 'C', dds: 'Corriere', cdpo: 'PF', ddpo: 'Porto franco', cdv, ddv,
    blocco: isBlocked(company, id) ? 'S' : 'N', st1: random.of(['', '5', '10']), st2: '', st3: '', sr1: random.of(['', '3']), sr2: '', sr3: '',
    agerif: random.below(5) ? [random.of(agents)] : agents.slice(0, 2), ...byDivision, ...oddCustomers[id]?.terms,
  };
}

/** Some customers have consignees. */
const consigneesOf = (company: number, id: string) => (Number(id) % 3 ? [] : [1, 2].map((n) => ({
  idd: Number(id) * 10 + n, ids: id, idsd: '', cdd: `00${company}`, tps: 'D', cds: `D${n}`, rs1: n === 1 ? 'Magazzino Nord' : 'Cantiere', rs2: '',
  ind: `Via del Lavoro ${n}`, cap: '20121', loc: 'Milano', prov: 'MI', naz: 'IT', tel1: '02 5550101', sna: 'S', snd: n === 1 ? 'S' : 'N', cdi: String(n),
})));

/** The terms of a customer or prospect. A prospect has those of its reference customer, but not the dispute. */
export function termsOf(who: Who, kind: 'S' | 'P', id: string): { idsgg: object; iddest?: { iddest: object[] } } {
  const changed = changeOf(who, kind, id)?.terms;
  if (kind === 'S') return { idsgg: { ...termsOfCustomer(who.company, id), ...changed }, iddest: { iddest: consigneesOf(who.company, id) } };
  const customer = person(who, 'P', id)?.idsrd as string | undefined;
  const terms = customer ? { ...termsOfCustomer(who.company, customer), blocco: 'N' } : {};
  return { idsgg: { ...terms, idProsp: id, ...changed } };
}

/** Whether the terms contain more than the id. For a prospect the reference customer counts, too. */
export const hasContent = ({ idsgg, iddest }: { idsgg: object; iddest?: { iddest: object[] } }): boolean => {
  const name = 'idProsp' in idsgg ? 'idProsp' : 'idsgg';
  return Boolean(iddest?.iddest.length) || Object.entries(idsgg).some(([member, value]) => member !== name && !['', 'N'].includes(String(value)));
};
