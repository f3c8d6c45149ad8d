// The workflow of the service cases. Both companies have the same one, with ids of their own.

/** Its steps. Those with "S" can be taken without a connection, and `ann_ava` opens the way back to the step before. */
const steps = [
  { titolo: 'Presa in carico', note: '', offline: 'S', ann_ava: 'N' },
  { titolo: 'Intervento', note: 'Annotare ore e ricambi', offline: 'S', ann_ava: 'S' },
  { titolo: 'Verifica in ufficio', note: '', offline: 'N', ann_ava: 'N' },
  { titolo: 'Chiusura', note: '', offline: 'N', ann_ava: 'N' },
] as const;

/** The ways between the steps, by their numbers. A way with a message is closed to the user. */
const ways = [
  { from: 0, to: 1, titolo: 'Inizia intervento', desc: 'Il tecnico è sul posto' },
  { from: 0, to: 3, titolo: 'Chiudi senza intervento', desc: '', message: 'Solo l’ufficio può chiudere una pratica senza intervento' },
  { from: 1, to: 2, titolo: 'Intervento finito', desc: 'L’ufficio controlla ore e ricambi' },
  { from: 2, to: 3, titolo: 'Chiudi', desc: '', closes: true },
] as const;

export type WorkflowStep = typeof steps[number] & { readonly id_wf_r: number; readonly id_wf_t: number };

/** The workflow of a company as the app downloads it. */
export function workflowOf(company: number) {
  const id_wf_t = company * 10 + 1;
  const righe: readonly WorkflowStep[] = steps.map((step, i) => ({ ...step, id_wf_r: company * 100 + i, id_wf_t }));
  const link = ways.map(({ from, to, titolo, desc }, i) => ({ id_wf_link: company * 100 + i, id_wf_r_from: company * 100 + from, id_wf_r_to: company * 100 + to, titolo, desc }));
  return { id_wf_t, desc: 'Assistenza', whenlog: 1, righe, link };
}

export const stepOf = (company: number, id: number): WorkflowStep | undefined => workflowOf(company).righe.find(({ id_wf_r }) => id_wf_r === id);

/** Why the user may not take a case from one step to another, if this way is closed to him. */
export const closedWay = (company: number, from: number, to: number): string | undefined => {
  const way = ways.find((way) => company * 100 + way.from === from && company * 100 + way.to === to);
  return way && 'message' in way ? way.message : undefined;
};

/** Where a case can go from a step; `before` is the step that it came from. */
export function waysFrom(company: number, from: number, before?: number): object[] {
  const flags = { avanza: 'N', avanza_e_prendi: 'N', proibito: 'N', avanza_msg: '', chiudi: 'N', sn_annulla_avanza: 'N', can_sel_ute: 'S', id_ute_predef: null, cognome_nome_ute_predef: '' };
  const to = (id: number): object => {
    const { titolo, note, offline, id_wf_t } = stepOf(company, id)!;
    return { ...flags, id_wf_r_from: from, id_wf_r_to: id, id_wf_r: id, id_wf_t, titolo_r: titolo, note_r: note, offline };
  };
  const on = workflowOf(company).link.flatMap(({ id_wf_link, id_wf_r_from, id_wf_r_to, titolo, desc }, i) => {
    const way = ways[i]!;
    if (id_wf_r_from !== from) return [];
    const mayClose = company === 2 ? { chiudi: 'S' } : {}; // whoever may not take a case further may still close it there
    const open = 'message' in way ? { proibito: 'S', avanza_msg: way.message, ...mayClose } : 'closes' in way ? { chiudi: 'S' } : { avanza: 'S' };
    return [{ ...to(id_wf_r_to), id_wf_link, titolo_link: titolo, descr_link: desc, ...open }];
  });
  const back = before !== undefined && stepOf(company, from)?.ann_ava === 'S'
    ? [{ ...to(before), titolo_link: 'Passo precedente', descr_link: '', sn_annulla_avanza: 'S' }]
    : [];
  return [...on, ...back];
}
