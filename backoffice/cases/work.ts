// The calls by which users work on cases: they open them, change them, take them from step to step, and write notes.
import { Refusal, type Caller, type Calls } from '../call.ts';
import { heeding } from '../words.ts';
import type { Case, Step } from './case.ts';
import { addCase, addNote, casesOf, changeCase, groups, ME, startStep, subjectFields, userName, wantedCase } from './demo.ts';
import { closedWay, stepOf, waysFrom } from './workflow.ts';

interface SentStep {
  id_pra_r_app: number; id_pratica_t: number; progressivo: number; id_workflow_r?: number; titolo_wf_r?: string; note?: string; id_utente_incaricato?: number; dt_incarico: number;
}
interface SentNote { id_pra_note: number | ''; id_app_note: number; id_pra_r: number | ''; id_pra_r_app?: number; dt_ini: number; note: string; pub: boolean }

/** Adds, changes or deletes a note. Whether it was sent before as a new one, the server doesn't notice. */
function takeNote(who: Caller, one: Case, { id_pra_note, id_pra_r, id_pra_r_app, dt_ini, note, pub }: SentNote): number {
  const written = { note, pub: pub ? 'S' : 'N' } as const;
  const id = Number(id_pra_note);
  if (!id) {
    const step = one.steps.find(({ idR, app }) => (id_pra_r ? idR === id_pra_r : app === id_pra_r_app)) ?? one.steps.at(-1)!;
    return addNote(who, step, { ...written, dt_ini: dt_ini - dt_ini % 1000 }).id_pra_note; // the database has whole seconds
  }
  const step = one.steps.find(({ praNote }) => praNote.some(({ id_pra_note }) => id_pra_note === Math.abs(id)));
  const there = step?.praNote.find(({ id_pra_note }) => id_pra_note === Math.abs(id));
  if (id < 0 && there) step!.praNote = step!.praNote.filter((other) => other !== there);
  else if (id > 0 && !there) throw new Refusal('Nota non trovata');
  else if (there) Object.assign(there, written, { dt_ins: Date.now() });
  return id;
}

/** Takes over steps that were made without a connection. One that it has already, or that others have overtaken, is left out. */
function getSyncPratiche({ righePra, notePra }: { righePra: SentStep[]; notePra: SentNote[] }, who: Caller): object {
  const steps = righePra.toSorted((a, b) => a.progressivo - b.progressivo);
  const id = Number(steps[0]!.id_pratica_t);
  return heeding(who, [...steps, ...notePra].map(({ note }) => note).join(' '), `steps of ${id}`, () => {
    const one = wantedCase(who, id);
    changeCase(who, id, () => {
      for (const { id_pra_r_app, progressivo, id_workflow_r = null, titolo_wf_r = '', note = '', id_utente_incaricato, dt_incarico } of steps) {
        const before = one.steps.at(-1)!;
        if (progressivo <= before.progres) continue;
        const refusal = closedWay(who.company, before.idWkR ?? 0, id_workflow_r ?? 0);
        if (refusal) throw new Refusal(refusal);
        startStep(who, one, { app: id_pra_r_app, idWkR: id_workflow_r, titWf: titolo_wf_r, note, user: id_utente_incaricato ?? ME, dtIncar: dt_incarico });
      }
      for (const note of notePra) takeNote(who, one, note);
    });
    return { risultato: { ...one.steps.at(-1), idT: id } };
  });
}

function syncNotaPra({ nota }: { nota: SentNote[] }, who: Caller): object {
  return heeding(who, nota.map(({ note }) => note).join(' '), `notes ${nota.map(({ id_app_note }) => id_app_note).join()}`, () => ({
    res: nota.map((note) => {
      const found = casesOf(who).find(({ steps }) => steps.some(({ idR }) => idR === note.id_pra_r));
      if (!found) throw new Refusal('Passo non trovato');
      let id_nota_pra = 0;
      changeCase(who, found.id, (one) => { id_nota_pra = takeNote(who, one, note); });
      return { id_nota_pra, id_app_note: note.id_app_note };
    }),
  }));
}

interface HeadEdits { idPraticaT: number; datiTestaPra: { tipo: 'titolo' | 'descrizione' | 'priorita'; dato: string | number }[] }

const members = { titolo: 'titolo', descrizione: 'desc', priorita: 'prior' } as const;

const modificaTestaPratica = ({ idPraticaT, datiTestaPra }: HeadEdits, who: Caller): object =>
  heeding(who, datiTestaPra.map(({ dato }) => dato).join(' '), `head of ${idPraticaT}`, () => {
    changeCase(who, idPraticaT, (one) => {
      one.fields = { ...one.fields, ...Object.fromEntries(datiTestaPra.map(({ tipo, dato }) => [members[tipo], tipo === 'priorita' ? String(dato) : dato])) };
    });
    return { risultato: 'OK' };
  });

interface NewCase {
  titolo: string; descrizione?: string; tipo: string; priorita?: string; id_soggetto?: string; id_prospect?: number; id_workflow_t?: number; id_workflow_r?: number;
  id_utente_incaricato?: number; id_gruppo_lavoro?: number; note?: string; pubblica?: 'S' | 'N'; id_impianto_t?: number; id_risorsa?: number; id_cls1?: number; id_cls2?: number;
}

const creaPratica = ({ pratica }: { pratica: NewCase }, who: Caller): object => heeding(who, pratica.titolo, `case ${pratica.titolo}`, () => {
  const { titolo, descrizione: desc = '', tipo, priorita: prior = '2', id_soggetto, id_prospect, id_workflow_t, id_workflow_r, id_impianto_t, id_risorsa, id_cls1, id_cls2 } = pratica;
  const one = addCase(who, {
    titolo, desc, tipo, prior, stato: 'A', dtApe: Date.now(), letta: 1, notifica: 0, idWk: id_workflow_t, idImp: id_impianto_t, idRiso: id_risorsa, cls1Id: id_cls1, cls2Id: id_cls2,
    dtNome: `Aperta oggi da ${userName(who, ME)}`, ...(id_prospect ? subjectFields(who, 'P', String(id_prospect)) : subjectFields(who, 'S', String(id_soggetto))),
  });
  startStep(who, one, {
    idWkR: id_workflow_r ?? null, titWf: id_workflow_r ? stepOf(who.company, id_workflow_r)!.titolo : '', note: pratica.note ?? '', pubb: pratica.pubblica ?? 'N',
    user: pratica.id_utente_incaricato ?? null, group: pratica.id_gruppo_lavoro ?? null,
  });
  return { risultato: { id_pratica_t: one.id } };
});

function getNextStepPra({ id_r }: { id_r: number }, who: Caller): object {
  const { steps } = wantedCase(who, Math.floor(Number(id_r) / 1000));
  const step = steps.at(-1)!;
  return { risultato: step.idWkR ? waysFrom(who.company, step.idWkR, steps.at(-2)?.idWkR ?? undefined) : [] };
}

interface Move { id_pra_t: number; id_wf_r_d: number | null; id_utente_incaricato: number | null; id_gruppo_incaricato: number | null; note: string; chiudi: 'S' | 'N' }

/** Takes a case to another step, or gives the same step to somebody else. */
const avanzaPraticheOnline = ({ id_pra_t, id_wf_r_d, id_utente_incaricato, id_gruppo_incaricato, note, chiudi }: Move, who: Caller): object =>
  heeding(who, note, `move of ${id_pra_t}`, () => {
    const before = wantedCase(who, id_pra_t).steps.at(-1)!;
    let step: Step = before;
    changeCase(who, id_pra_t, (one) => {
      const to = stepOf(who.company, id_wf_r_d ?? before.idWkR ?? 0);
      const user = id_gruppo_incaricato ? null : id_utente_incaricato ?? ME;
      step = startStep(who, one, { idWkR: to?.id_wf_r ?? null, titWf: to?.titolo ?? '', note, user, group: id_gruppo_incaricato });
      if (chiudi === 'S') one.fields = { ...one.fields, stato: 'C', dtChiu: Date.now() };
    });
    return chiudi === 'S' ? { stato: 'C' } : { stato: 'A', risultato: { ...step, idT: id_pra_t, offline: stepOf(who.company, step.idWkR ?? 0)?.offline ?? 'N' } };
  });

function candidates({ tipo, filtro }: { tipo: 'U' | 'G'; filtro: string }, who: Caller): object {
  const all = tipo === 'G' ? groups.map(({ id, name }) => ({ id_ute_grp: id, descrizione: name, tipo }))
    : Array.from({ length: 12 }, (_, i) => ({ id_ute_grp: i + 1, descrizione: userName(who, i + 1), tipo }));
  return { risultato: all.filter(({ descrizione }) => descrizione.toUpperCase().includes(filtro.toUpperCase())) };
}

export const work: Calls = {
  'res/mobile/RestMobile/getSyncPratiche': { root: 'respratiche', post: getSyncPratiche },
  'res/mobile/RestMobile/syncNotaPra': { root: 'respratiche', post: syncNotaPra },
  'res/mobile/PraticheApp/modificaTestaPratica': { root: 'upd_pra_t', post: modificaTestaPratica },
  'res/mobile/PraticheApp/creaPratica': { root: 'creapra', post: creaPratica },
  'res/mobile/RestMobile/getNextStepPra': { root: 'respratiche', post: getNextStepPra },
  'res/mobile/RestMobile/avanzaPraticheOnline': { root: 'respratiche', post: avanzaPraticheOnline },
  'res/mobile/PraticheApp/ricercaUtentiGruppiAvanzaInoltra': { root: 'utenti_ava_ino', post: candidates },
};
