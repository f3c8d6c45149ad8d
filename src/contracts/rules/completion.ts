// What the back office wants to know about a sale besides the contract. It is stored only as notes.
import { big, rounded, type Amount } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { ContractData } from './contract.ts';
import { sum } from './price/money.ts';

export interface Agent { readonly name: string; readonly share: Amount | null }

export interface Completion {
  /** The number of the campaign, or '' for none. */
  readonly campaign: string | number;
  /** Whether several agents share the sale. */
  readonly split: 'S' | 'N';
  /** Four agents with their shares in percent. Without a split those of the others still count. */
  readonly agents: readonly Agent[];
  readonly position: '' | 'reale' | 'nuovo' | 'riferito' | 'diretto';
  /** Whether a friend has sent the customer, with his name, hotel and fee. */
  readonly referred: 'S' | 'N';
  readonly friend: string;
  readonly hotel: string;
  readonly fee: string;
}

const share = (percent: number): Amount => rounded(big(percent));

const noReferral = { referred: 'N', friend: '', hotel: '', fee: '' } as const;
export const emptyCompletion: Completion = {
  campaign: '', split: 'S', position: '', ...noReferral, agents: Array.from({ length: 4 }, (_, i) => ({ name: '', share: i === 0 ? share(100) : null })),
};

/** The state with which the step opens. A customer is known, and a prospect must be asked. One that became a customer while the contract was sent keeps its origin. */
export const opened = (completion: Completion, { dati_intest, note_riepilogative }: ContractData, seller: string): Completion => ({
  ...completion, ...noReferral, position: dati_intest?.tipo === 'S' ? originIn(note_riepilogative ?? '') ?? 'reale' : '',
  agents: completion.agents.map((agent, i) => (i === 0 && !agent.name ? { ...agent, name: seller } : agent)),
});

/** Lets several agents share the sale, or gives all of it to the seller. */
export const withSplit = (completion: Completion, split: 'S' | 'N', seller: string): Completion =>
  ({ ...completion, split, agents: [{ name: seller, share: share(split === 'S' ? 0 : 100) }, ...completion.agents.slice(1)] });

export const sharedOut = ({ agents }: Completion): Amount => rounded(sum(agents.map((agent) => agent.share)));

/** Whether everything about the friend is known, if there is one. This counts even while the question is hidden. */
export const hasReferral = ({ referred, friend, hotel, fee }: Completion): boolean => referred === 'N' || [friend, hotel, fee].every((value) => value.trim());

type Origin = Pick<Completion, 'position'>;

/** Whether the holder was a customer before. */
export const isKnown = ({ position }: Origin): boolean => position === 'reale';

/** The origins that can be chosen. A customer who is known needs no choice. */
export const positions = (origin: Origin): Options => (isKnown(origin) ? [['reale', text('mob.Cohv_Reale')]] : [
  ['nuovo', text('mob.Cohv_NuovoCli')], ['riferito', text('mob.Cohv_Riferito')], ['diretto', text('mob.Cohv_Diretto')],
]);

/** The line about the origin in the notes of the contract. */
export const originLine = (origin: Origin): string =>
  `${text('mob.Cohv_PosizioneCliente')} : ${positions(origin).find(([code]) => code === origin.position)?.[1] ?? ''}`;

/** The origin of a prospect, as the notes have it. */
const originIn = (notes: string): Completion['position'] | undefined =>
  (['', 'nuovo', 'riferito', 'diretto'] as const).find((position) => notes.split('\r\n').includes(originLine({ position })));
