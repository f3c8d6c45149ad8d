// Sends the questionnaires that wait for the next synchronisation.
import { longMoment } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { openForms } from './in-use.ts';
import { qst_inviaQuestionarioCompilato } from './send.ts';

interface Waiting { readonly id: number; readonly titolo: string | null; readonly dt_compilazione: number; readonly numero: string | null }

/** Sends the questionnaires of the cases of a company, and attachments of any questionnaire that did not arrive. The result says what went wrong. */
export async function qst_inviaQuestionariCompilatiPratiche(db: Sql, company: number): Promise<string[]> {
  const waiting = await db.select<Waiting>(sql`
    SELECT c.id_quest_compila AS id, q.titolo, dt_compilazione, t.numero FROM quest_compila c JOIN questionari q ON q.id_questionario = c.id_questionario AND q.id_ditta = ${company}
    LEFT JOIN pratica_quest p ON p.id_quest_compila = c.id_quest_compila LEFT JOIN pratiche_t t ON t.id_pratica_t = p.id_pratica
    WHERE iif(id_comp_mrv IS NULL, p.id_pratica IS NOT NULL, c.id_quest_compila IN (SELECT id_quest_compila FROM quest_compila_all WHERE inviato = 'N')) ORDER BY c.id_quest_compila`);
  const problems: string[] = [];
  const isOpen = (id: number): boolean => [...openForms].some((form) => form.id === id);
  for (const { id, titolo, dt_compilazione, numero } of waiting) {
    if (isOpen(id)) continue;
    await qst_inviaQuestionarioCompilato(db, id).catch(({ message }: Error) => problems.push([
      ...numero ? [`${text('mob.Qst_Pratica')} : ${numero}`] : [], `${text('mob.Qst_Questionario')} : ${titolo ?? text('mob.Qst_QuestSenzaTitolo')} ( ${longMoment(dt_compilazione)} )`, message,
    ].join('\n')));
  }
  return problems;
}
