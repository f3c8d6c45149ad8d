// Questionnaires, and those that were filled in.
import { perDevice, Refusal, type Area, type Caller, type Calls, type Who } from '../call.ts';
import type { Case } from '../cases/case.ts';
import { wantedCase } from '../cases/demo.ts';
import { asksFor, heeding } from '../words.ts';
import { attributesOf, neededIn, questionnairesOf, typesOf } from './definitions.ts';

interface Sent { readonly id_questionario: number; readonly dt_compilazione: number; readonly id_pratica_t?: number; readonly note?: string; readonly attr_cfg?: string; readonly risposte: readonly object[] }
interface Compilation extends Sent { readonly files: { readonly name: string; readonly size: number; readonly type: number }[] }

const stores = perDevice(() => ({ compilations: new Map<number, Compilation>(), downloads: new Set<number>() }));

/** What a device has sent. */
export const received = ({ uuid }: Who): Compilation[] => [...stores(uuid).compilations.values()];

function getQuestionari(_: object, { uuid, company }: Caller): object {
  const { downloads } = stores(uuid);
  const isFirst = !downloads.has(company);
  downloads.add(company);
  return { risultato: questionnairesOf(company, isFirst), aree_all: typesOf(company), array_cfg_tab: attributesOf(company) };
}

/** The questionnaires that a case still needs: those of its workflow, each once. */
export const dueOn = (who: Who, { id, fields }: Case): number[] => (fields.idWk ? neededIn(who.company) : [])
  .filter((questionnaire) => !received(who).some(({ id_pratica_t, id_questionario }) => id_pratica_t === id && id_questionario === questionnaire));

/** Stores a questionnaire. If it comes again because the first answer was lost, it keeps its id. */
function compilaQuestionario(sent: Sent, { uuid }: Caller): object {
  const { compilations } = stores(uuid);
  if (asksFor('#erp-error', sent.note)) return { risultato: { msg_risp: 'Questionario chiuso' } };
  const known = [...compilations].find(([, one]) => one.dt_compilazione === sent.dt_compilazione && one.id_questionario === sent.id_questionario);
  const id = known?.[0] ?? 5000 + compilations.size + 1;
  compilations.set(id, { ...sent, files: known?.[1].files ?? [] });
  return { risultato: { msg_risp: 'OK', id_comp_qst: id } };
}

interface SentFile { readonly id_qst_compila: string; readonly filename: string; readonly desc: string; readonly area_allegato: string; readonly file: Blob }

/** Stores a file of a questionnaire. The same file is stored once. */
function upload({ id_qst_compila, filename, desc, area_allegato, file }: SentFile, { uuid }: Caller): string {
  const compilation = stores(uuid).compilations.get(Number(id_qst_compila));
  if (!compilation) throw new Refusal('Compilazione non trovata');
  const isKnown = compilation.files.some(({ name, size }) => name === filename && size === file.size);
  return heeding({ uuid }, desc, `file ${filename}`, () => {
    if (!isKnown) compilation.files.push({ name: filename, size: file.size, type: Number(area_allegato) });
    return 'OK';
  });
}

const calls: Calls = {
  'res/mobile/Questionari/getQuestionari': { root: 'quest', post: getQuestionari },
  'res/mobile/Questionari/getQuestNonCompilatiPratica': {
    root: 'quest', post: ({ id_pratica }: { id_pratica: number }, who) => ({ risultato: dueOn(who, wantedCase(who, id_pratica)) }),
  },
  'res/mobile/Questionari/compilaQuestionario': {
    root: 'quest', post: (sent: Sent, who) => heeding(who, sent.note, `questionnaire ${sent.dt_compilazione}`, () => compilaQuestionario(sent, who)),
  },
  'res/mobile/Questionari/uploadAllegatoQuestionario': { upload: (sent: SentFile, who) => upload(sent, who) },
};

const settings = { ammqu: 'S', qvcom: 'S', qcona: 'S', qnodt: 'S', qstfi: 'S', modules: ['_QUES'] };

export const questionnaires: Area = { calls: [calls], companies: [settings, settings] };
