// The calls that search cases, and those that link them.
import { nextId, perDevice, Refusal, type Caller, type Calls } from '../call.ts';
import type { Case } from './case.ts';
import { casesOf, caseWith } from './demo.ts';
import { relations } from './settings.ts';

/** A case in short. */
export const summary = ({ id, fields, steps }: Case): object => ({
  idPraT: id, num: fields.num, titolo: fields.titolo, stato: fields.stato, tipo: fields.tipo, prior: fields.prior, dtApe: fields.dtApe, dtNome: fields.dtNome, dtScad: fields.dtScad,
  dtSched: fields.dtSched, cls1: fields.cls1, cls1Id: fields.cls1Id, idImp: fields.idImp, idSogg: fields.idSogg, tipo_anag: fields.tipo_anag, idUteInc: steps.at(-1)?.idUteInc,
  ind: fields.ind, loc: fields.loc, cap: fields.cap, sigProv: fields.sigProv, rif: fields.rif, matri: fields.matri, letta: fields.letta, notifica: fields.notifica,
});

interface Search {
  numero?: string; soggetto?: string; tit_desc?: string; tit_passo?: string; cls1?: number[]; cls2?: number[]; id_soggetto?: string; id_prospect?: number; id_risorsa?: number;
  data_scad_da?: number; data_scad_a?: number;
}

const MAX = 50;

function search(wanted: Search, who: Caller): object {
  const holds = (value: unknown, text = ''): boolean => JSON.stringify(value ?? '').toUpperCase().includes(text.toUpperCase());
  const among = (id: unknown, ids: number[] = []): boolean => ids.length === 0 || ids.includes(Number(id));
  const found = casesOf(who).filter(({ fields, steps }) =>
    holds(fields.num, wanted.numero) && holds(fields.rif, wanted.soggetto) && holds([fields.titolo, fields.desc], wanted.tit_desc)
    && holds(steps.at(-1)?.titWf, wanted.tit_passo) && among(fields.cls1Id, wanted.cls1) && among(fields.cls2Id, wanted.cls2)
    && (!wanted.id_soggetto || fields.idSogg === wanted.id_soggetto) && (!wanted.id_prospect || fields.idPro === wanted.id_prospect) && (!wanted.id_risorsa || fields.idRiso === wanted.id_risorsa)
    && (!wanted.data_scad_da || Number(fields.dtScad) >= wanted.data_scad_da) && (!wanted.data_scad_a || Number(fields.dtScad) <= wanted.data_scad_a));
  return { pratiche: found.slice(0, MAX).map(summary), ...(found.length > MAX && { max: MAX }) };
}

interface Link { readonly id: number; readonly from: number; readonly to: number; readonly kind: string }

const links = perDevice((): Link[] => []);

/** What a link means, seen from one of its cases. */
function meaning({ from, kind }: Link, seenFrom: number): string {
  const [direction, id] = kind.split('-').map(Number);
  const { descriz_verso_1, descriz_verso_2 } = relations.find(({ id_pra_coll_relaz }) => id_pra_coll_relaz === id)!;
  return (direction === 2) === (from === seenFrom) ? descriz_verso_2 : descriz_verso_1;
}

const linked = ({ id_pratica }: { id_pratica: number }, who: Caller): object => ({
  pratiche: links(who.uuid).filter(({ from, to }) => [from, to].includes(id_pratica)).map((link) => ({
    ...summary(caseWith(who, link.from === id_pratica ? link.to : link.from)!), id_pra_collegata: link.id, desc_direz_coll: meaning(link, id_pratica), nota_coll: '',
  })),
});

function link({ id_pratica_da: from, id_pratica_a: to, id_pra_coll_relaz: kind }: { id_pratica_da: number; id_pratica_a: number; id_pra_coll_relaz: string }, who: Caller): object {
  const all = links(who.uuid);
  if (all.some((other) => other.from === from && other.to === to)) throw new Refusal('result');
  all.push({ id: nextId(who, 'links', 0), from, to, kind });
  return { risultato: 'OK' };
}

function unlink({ id_pra_collegata }: { id_pra_collegata: number }, who: Caller): object {
  const all = links(who.uuid);
  all.splice(all.findIndex(({ id }) => id === id_pra_collegata), 1);
  return { risultato: 'OK' };
}

export const searches: Calls = {
  'res/mobile/PraticheApp/ricercaPratiche': { root: 'respratiche', post: search },
  'res/mobile/Risorse/getPraticheRisorse': {
    root: 'risorse', post: ({ id_risorsa }: { id_risorsa: number }, who) =>
      ({ pratiche: casesOf(who).filter(({ fields }) => fields.idRiso === id_risorsa).map((one) => ({ ...summary(one), idRiso: id_risorsa })) }),
  },
  'res/mobile/PraticheApp/getPraticheCollegate': { root: 'pracoll', post: linked },
  'res/mobile/PraticheApp/collegaPratiche': { root: 'collega_pra', post: link },
  'res/mobile/PraticheApp/scollegaPratiche': { root: 'scollega_pra', post: unlink },
};
