// The calls that tell the app which cases there are, and what the user has read.
import type { Caller, Calls } from '../call.ts';
import { asksFor } from '../words.ts';
import { caseIds, caseWith, classes, valuesOf } from './demo.ts';
import { neededIn } from '../questionnaires/definitions.ts';
import { dueOn } from '../questionnaires/questionnaires.ts';
import { workflowOf } from './workflow.ts';

const attachmentTypes = (first: number) => ['Foto', 'Documenti'].map((desc, i) => ({
  id_tipo_all: first + i, desc, dimmax: 10_000, esten: i ? 'pdf,jpg,png' : 'jpg,png', sn_upload: 'S', ottimizza_img: i ? 'N' : 'S',
}));

/** What has happened to a case: I it is new, M it has changed since a time, L the user has read it. */
function lettersOf(who: Caller, id: number): string {
  const { changed, fields } = caseWith(who, id)!;
  return `${who.since === 0 ? 'I' : changed > who.since ? 'M' : ''}${fields.letta ? 'L' : ''}`;
}

function getPratiche({ prope, idpra = '' }: { prope: 'S' | 'N'; idpra?: string }, who: Caller): object {
  if (prope === 'S') {
    return {
      risultato: Object.fromEntries(caseIds(who).map((id) => [id, lettersOf(who, id)])),
      workflow: [{ ...workflowOf(who.company), questionari: neededIn(who.company) }], aree_all: attachmentTypes(1), aree_all_r: attachmentTypes(11),
    };
  }
  const found = idpra.split(',').flatMap((id) => caseWith(who, Number(id)) ?? []).filter(({ fields }) => !asksFor('#withdrawn', fields.titolo));
  return { risultato: found.map((one) => ({ ...one.fields, idPraT: one.id, righe: one.steps.slice(-1), pratica_qst: dueOn(who, one) })) };
}

function syncNotifiche({ pra_lette }: { pra_lette: { id_pratica: number; dt_letta: number }[] }, who: Caller): object {
  for (const { id_pratica, dt_letta } of pra_lette) {
    const one = caseWith(who, id_pratica);
    if (one) one.fields = { ...one.fields, letta: dt_letta ? 1 : 0, notifica: 0 };
  }
  return {};
}

const tree = (number: 0 | 1): object[] => classes[number].groups.map(([group]) => ({
  descrizione: group, leaf: false,
  items: valuesOf(number).filter((value) => value.group === group)
    .map(({ id, name }) => ({ id_cls: id, valore: name.slice(0, 3).toUpperCase(), descrizione: name, num_cls: number + 1, leaf: true })),
}));

export const download: Calls = {
  'res/mobile/RestMobile/getPratiche': { root: 'respratiche', post: getPratiche },
  'res/mobile/RestMobile/syncNotifiche': { root: 'respratiche', post: syncNotifiche },
  'res/mobile/RestMobile/getDatiFiltri': {
    root: 'respratiche', post: () => ({ risultato: { desc_cls1: classes[0].title, cls1: tree(0), desc_cls2: classes[1].title, cls2: tree(1) } }),
  },
};
