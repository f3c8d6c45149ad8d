// The notes with which a contract is sent and mailed.
import { formatted, type Amount } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { originLine, type Completion } from '../rules/completion.ts';
import type { ContractData } from '../rules/contract.ts';
import { percentText, typedAmount } from '../rules/price/money.ts';

export const END = '\r\n';
export const RULE = '_'.repeat(51);

/** What the last step says, as text: campaign, agents, what the trade-in costs, and where the customer comes from. The titles are those of chosen records. */
export function summaryNotes(contract: ContractData, completion: Completion, titles: { readonly campaign: string; readonly hotel: string }): string {
  const { totDelta, totDelta2 } = contract;
  const delta = (name: string, amount: Amount | string | undefined): string[] =>
    (amount === undefined ? [] : [`${text('mob.Cohv_Delta')}${name} : ${typeof amount === 'string' ? amount : `${formatted(amount)} € `}`]);
  return [
    ...(titles.campaign ? [`Campagna ${titles.campaign} `, ' '] : []), ...agentLines(completion),
    ...delta('', totDelta), ...delta(' 2', totDelta2),
    '', RULE, '', originLine(completion), ...(completion.position === 'riferito' ? friendLines(completion, titles.hotel) : []),
    '', '', RULE, '', '',
  ].join(END);
}

function agentLines({ split, agents }: Completion): string[] {
  const share = (amount: Amount | null): string => (amount === null ? '' : percentText(amount));
  const [first] = agents;
  if (split === 'N') return [text('mob.Cohv_CateneAgenti'), `Nome ${first!.name} ${share(first!.share)}% `, ''];
  return ['Percentuali Agente', 'Nome ', ...agents.map((agent) => `${agent.name} ${share(agent.share)}`)];
}

function friendLines({ referred, friend, hotel, fee }: Completion, name: string): string[] {
  const question = `${text('mob.Cohv_DilloAUnAmico')} : `;
  if (referred === 'N') return [question + text('mob.G_No')];
  const amount = typedAmount(fee);
  return [
    question + text('mob.G_Yes'), `${text('mob.Cohv_CognomeNome')} : ${friend}`, `${text('mob.Cohv_Struttura')} : ${hotel} - ${name}`,
    `${text('mob.Cohv_TariffaAlberghiera')} : ${amount === undefined ? '' : formatted(amount)} €`,
  ];
}
