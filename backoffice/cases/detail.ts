// The calls for what the app shows of a case but doesn't store.
import type { Caller, Calls } from '../call.ts';
import type { Case } from './case.ts';
import { ME, userName, wantedCase } from './demo.ts';

/** What has happened in a case, the latest first: each step with its notes, and a file, a mail and an event from the first day. */
function historyOf(who: Caller, { steps, fields }: Case): object[] {
  const opened = fields.dtApe!;
  const others = [
    { area: 'F', dt_ini: opened + 600_000, name: 'quadro-di-manovra.pdf', desc: 'Schema', url: 'accoglienza/piantina.pdf', mime_type: 'application/pdf', dim_kb: 12, ute_ato: userName(who, 3) },
    {
      area: 'M', dt_ini: opened + 900_000, desc: 'Conferma di apertura al cliente', ute_ato: userName(who, 3), mail_data: '', mail_da: 'info@demo.example', mail_a: 'cliente@example.com', mail_cc: '',
      mail_ccn: '', mail_subj: 'Pratica aperta', mail_body: '<p>La pratica è stata aperta.</p>', allegati: [],
    },
    { area: 'E', dt_ini: opened + 1_200_000, desc: 'Intervento pianificato', ute: [userName(who, ME)], grp: ['Squadra Nord'] },
  ];
  const done = steps.flatMap((step, i) => [
    {
      area: step.idWkR ? 'PR' : '', dt_ini: step.dtIncar, id_pas: step.idR, progre: step.progres, desc: step.titWf || String(fields.titolo), ore: i ? '0,5' : '', pub: step.pubb,
      ute_ato: step.descUteInc, grp_ato: step.descGrupLav, ute_ante: i ? steps[i - 1]!.descUteInc : '',
    },
    ...(i === 0 ? others : []),
    ...step.praNote.map(({ id_pra_note, note, pub, dt_ini, id_ute, cogn_nome }) =>
      ({ area: 'N', dt_ini, id_pas: id_pra_note, desc: note, pub, id_ute_ato: id_ute, ute_ato: cogn_nome })),
  ]);
  return [...(steps[0]?.idWkR ? [{ area: 'DIV', titolo: fields.cls1, desc_wfl: 'Assistenza' }] : []), ...done.toReversed()];
}

export const detail: Calls = {
  'res/mobile/PraticheApp/getPassiByIdPratica': { root: 'passi', post: ({ id_pra }: { id_pra: number }, who) => ({ risultato: historyOf(who, wantedCase(who, id_pra)) }) },
  'res/mobile/PraticheApp/getAttributi': {
    root: 'attr', post: ({ id_pratica_t }: { id_pratica_t: number }, who) =>
      ({ risultato: wantedCase(who, id_pratica_t).id % 2 ? [{ titolo: 'Contratto', valore_esploso: 'Full service' }, { titolo: 'Accesso', valore_esploso: 'Cancello laterale' }, { titolo: 'Accesso', valore_esploso: 'Codice 4471' }] : [] }),
  },
  'res/mobile/Impianti/getImpiantiByIdSoggetto': {
    root: 'imp_sog', post: ({ idSoggetto }: { idSoggetto: string }) =>
      ({ impianti: ['Scala A', 'Scala B'].map((des_impianto, i) => ({ id_impianto_t: Number(idSoggetto) * 10 + i, des_impianto, cod_impianto: `I${idSoggetto}${i}` })) }),
  },
  'res/mobile/Impianti/getAttributiImpianto': {
    root: 'attributi', post: () => ({
      risultato: [{ tipo: 'IMATE', des: 'Locale macchine', val: 'Chiave n. 12, ultimo piano' }, { tipo: 'IMAAL', des: 'Avvertenze', val: 'Cane nel cortile' }, { tipo: 'IMAAL', des: 'Avvertenze', val: 'Botola senza corrimano' }],
    }),
  },
};
