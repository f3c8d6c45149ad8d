// The NFC tags on resources and installations.
import type { Who } from '../call.ts';
import type { DemoEvent } from '../planning/event.ts';
import { eventsOf } from '../planning/events.ts';

/** Tags of resources (R), and those of installations (I) with the words by which their events are found. Both kinds have their own ids. */
const tags = [
  { tp: 'R', id_tag: 41, udid: '04A2', des: 'Furgone GK 482 LP' },
  { tp: 'R', id_tag: 42, udid: '04A3', des: 'Furgone GB 105 TR' },
  { tp: 'I', id_tag: 41, udid: '04B7', des: '4471/D Padiglione D', of: ['funi di trazione'] },
  { tp: 'I', id_tag: 42, udid: '04B8', des: '4471/B Scala A', of: ['semestrale, impianto', 'Cantiere stazione', 'Cantiere ospedale'] },
  { tp: 'I', id_tag: 43, udid: '04B9', des: 'Piattaforma 12', of: [] },
];

const isOf = ({ of = [] }: typeof tags[number], { titolo }: DemoEvent): boolean => of.some((words) => titolo.includes(words));

/** The resources with a tag. */
export const tagged = tags.filter(({ tp }) => tp === 'R').map(({ id_tag, udid, des }) => ({ id_tag, udid, des }));

/** The tags on the installations of an event. */
export const tagsOf = (event: DemoEvent): object[] => tags.filter((tag) => isOf(tag, event)).map(({ id_tag, udid, des }) => ({ id_tag, udid, des }));

export const tagName = (kind: 'R' | 'I', id: unknown): string | undefined => tags.find(({ tp, id_tag }) => tp === kind && id_tag === Number(id))?.des;

export function ricercaTag({ tag }: { tag: string }, who: Who): object {
  const found = tags.filter(({ udid }) => udid === tag.toUpperCase());
  const eventsWith = (tag: typeof tags[number]): object[] => [...eventsOf(who).values()].filter((event) => isOf(tag, event)).map(({ id }) => ({ id_eve: id }));
  return { risultato: found.map((tag) => ({ tp: tag.tp, id_tag: tag.id_tag, des_tag: tag.des, ...(tag.tp === 'I' && { eve: eventsWith(tag) }) })) };
}
