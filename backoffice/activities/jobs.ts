// The jobs of a case or installation, with their articles, phases and work items.
const phase = (cod: string, des: string, job: number, works: readonly string[]) => {
  const mate = works.map((des, i) => ({
    id_comm_lm: job * 100 + Number(cod) + i, cod: `LAV${i + 1}`, des, des_lav: i ? 'Da iniziare' : 'In corso', var: '', um: 'h', cons: 4 * i, cons_da_trasf: i,
  }));
  return { cod, des, tp_mate: [{ us_mat: 'M', mate: [] }, { us_mat: 'L', mate }] };
};

/** Two phases of an article have work items with the same code. The first one has no code of its own. */
export const jobs = [7, 8].map((job) => ({
  id_comm: job, cod: `C26/00${job}`, des: `Ammodernamento ascensore ${job - 6}`,
  articoli: ['Cabina', 'Quadro di manovra'].map((des, i) => ({
    id_art: job * 10 + i, cod: `ASC-${i + 1}`, des, var: 'Standard', col: 'Grigio', qta: 2, qta_eva: i, um: 'PZ',
    fasi: [phase('', 'Smontaggio', job, ['Rimozione', 'Trasporto']), phase('20', 'Montaggio', job, ['Posa', 'Cablaggio', 'Collaudo'])],
  })),
}));

const works = jobs.flatMap((job) => job.articoli.flatMap((article) => article.fasi.flatMap((phase) =>
  phase.tp_mate.flatMap(({ mate }) => mate).map((work) => ({ job, article, phase, work })))));

/** The job, article, phase and work item of a job activity. */
export function jobFields(workItem: unknown): object {
  const found = works.find(({ work }) => work.id_comm_lm === workItem);
  if (!found) return {};
  const { job, article, phase, work } = found;
  return {
    cod_comm: job.cod, des_comm: job.des, cod_comm_art: article.cod, des_comm_art: article.des, cod_comm_fase: phase.cod, des_comm_fase: phase.des,
    cod_comm_lav: work.cod, des_comm_lav: work.des,
  };
}
