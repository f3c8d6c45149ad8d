// The articles of the demo companies. Those of the third one are suites. Prices, stock, pictures and catalogues are made from the articles' numbers, each in a file of its own.
import type { ArticleRecord } from '../../src/articles/record.ts';
import type { Size, Who } from '../call.ts';
import { changeable } from '../changes.ts';
import { suiteIds, suiteWith } from '../contracts/catalogue.ts';
import { seasonCodes } from '../documents/configuration.ts';
import { Random } from '../random.ts';

const articles = changeable<Partial<ArticleRecord>>();

/** Changes, adds or removes an article: `changeArticle(who, '1012', { fields: { dar: 'Nuovo nome' } })` */
export const changeArticle = articles.change;

/** Both companies have articles with these ids, but not the same ones. */
const FIRST = 1001;

/** The number of articles of the first company. One more than a block of the download makes a second block. */
const count: Readonly<Record<Size, number>> = { small: 501, large: 100_000 };
/** The second company is always small. */
const countOf = ({ company, size }: Who): number => (company === 1 ? count[size] : 101);

/** This customer has prices, packs and barcodes of its own. */
export const favoured = '105';

/** The number of an article, from 0. The rest of the demo data is made from it. */
export const numberOf = (id: string): number => Number(id) - FIRST;

/** The ids of all articles that the user may see, each with the time of the last change. It is 0 if there was none since the demo began. */
export function articleIds(who: Who): Map<string, number> {
  const first = who.company === 3 ? suiteIds(who.size) : Array.from({ length: countOf(who) }, (_, number) => String(FIRST + number));
  const ids = new Map(first.map((id) => [id, 0]));
  for (const [id, time] of articles.times(who)) {
    if (articles.isGone(who, id)) ids.delete(id);
    else ids.set(id, time);
  }
  return ids;
}

/** The ids of the articles that were removed since a time. */
export const removedSince = (who: Who, since: number): string[] =>
  [...articles.times(who)].filter(([id, time]) => time > since && articles.isGone(who, id)).map(([id]) => id);

/** An article as the server sends it. */
export function article(who: Who, id: string): ArticleRecord | undefined {
  if (who.company === 3) return { ida: id, cda: suiteWith(id).code, dar: suiteWith(id).name };
  const isFromStart = numberOf(id) >= 0 && numberOf(id) < countOf(who);
  const now = articles.now(who, id, isFromStart ? make(who.company, numberOf(id)) : undefined);
  return now && { ida: id, ...now };
}

/** The ids of the articles that screens show. */
export const visibleArticles = (who: Who): string[] => [...articleIds(who).keys()].filter((id) => article(who, id)?.vsn !== 'N');

export const makes = ['Ferax', 'Tornal', 'Vidras', 'Lumeca', 'Obrano'];

const colours = [
  ['BLU', 'Blu'], ['GRI', 'Grigio'], ['VER', 'Verde'], ['ROS', 'Rosso'], ['NER', 'Nero'], ['GIA', 'Giallo alta visibilità'], ['BIA', 'Bianco'],
] as const;

/** The same id is another colour in each company. */
const colour = (company: number, number: number) => {
  const [icc, des] = colours[(number + company) % colours.length]!;
  return { idc: String(number + 1), icc, des };
};

const sizeTable = (first: number, labels: readonly string[]) => labels.map((ctg, i) => ({ idt: String(first + i), ctg, pos: String(i + 1) }));
const clothes = { ctpg: 'ABB', tag: sizeTable(1, ['S', 'M', 'L', 'XL', 'XXL']) };
const shoes = { ctpg: 'SCA', tag: sizeTable(11, ['36', '37', '38', '39', '40', '41', '42', '43', '44', '45', '46', '47']) };

type Make = (company: number, random: Random) => Partial<ArticleRecord>;

/** Some colours, each sold in one season or in both. */
const inColours: Make = (company, random) => ({
  vcol: 'V1',
  car: colours.flatMap((_, number) => (random.below(2)
    ? seasonCodes.slice(random.below(2)).map((ese) => ({ ...colour(company, number), ese, ordsn: random.of(['S', 'N']) }))
    : [])),
});
const inSeasons: Make = (_, random) => ({ car: [], artord: seasonCodes.slice(random.below(2)).map((ese) => ({ ese, ordsn: 'S' })) });
const packed = { uve: 'PZ', uaq: 'CT', uin: 'PZ', tpq: 'C' };

interface Kind {
  /** The beginning of its articles' codes. */
  readonly code: string;
  readonly line: string;
  readonly names: readonly string[];
  readonly fields: Partial<ArticleRecord>;
  readonly more?: Make;
}

/** The articles of these kinds take turns. The one with the number 112 has the code AB/12. */
export const kinds: readonly Kind[] = [
  {
    code: 'TR', line: 'Elettroutensili', names: ['Trapano avvitatore', 'Smerigliatrice angolare', 'Seghetto alternativo', 'Levigatrice orbitale'],
    fields: { uve: 'PZ', sn_matricole: 'S' },
  },
  { code: 'VT', line: 'Viteria', names: ['Viti truciolari', 'Viti autoforanti', 'Dadi esagonali', 'Rondelle piane', 'Tasselli in nylon'], fields: packed },
  { code: 'AB/', line: 'Abrasivi', names: ['Disco da taglio', 'Disco lamellare', 'Carta abrasiva'], fields: { uve: 'PZ' } },
  {
    code: 'SM', line: 'Vernici', names: ['Smalto all’acqua', 'Idropittura', 'Impregnante per legno'],
    fields: { uve: 'KG', uv2: 'LT', uin: 'KG', ui2: 'LT', sn_lotti: 'S' },
  },
  {
    code: 'GI', line: 'Abbigliamento', names: ['Giacca da lavoro', 'Pantalone multitasche', 'Felpa con zip', 'Gilet imbottito'],
    fields: { uve: 'PZ', ...clothes }, more: inColours,
  },
  { code: 'SC', line: 'Abbigliamento', names: ['Scarpa antinfortunistica', 'Stivale in gomma'], fields: { uve: 'PAA', ...shoes }, more: inSeasons },
  { code: 'ML', line: 'Ferramenta', names: ['Maniglia per porta', 'Cerniera a molla', 'Pomolo per mobile'], fields: { uve: 'PZ' }, more: inColours },
  { code: 'SIL', line: 'Sigillanti', names: ['Silicone neutro', 'Schiuma poliuretanica', 'Sigillante acrilico'], fields: { ...packed, sn_lotti: 'S' } },
  { code: 'CAV', line: 'Materiale elettrico', names: ['Cavo gommato', 'Guaina corrugata', 'Cavo unipolare'], fields: { uve: 'M', uv2: 'RT' } },
  {
    code: 'LIV', line: 'Utensili a mano', names: ['Livella magnetica', 'Martello da carpentiere', 'Pinza universale', 'Set di punte'],
    fields: { uve: 'PZ' },
  },
];

/** The last articles of the first company are the work of its technicians, which is sold by time or distance. */
const work = [
  { line: 'Manodopera', cda: 'ORD-TEC', dar: 'Ora ordinaria tecnico', uve: 'ORE' }, { line: 'Manodopera', cda: 'STR-TEC', dar: 'Ora straordinaria tecnico', uve: 'ORE' },
  { line: 'Viaggi', cda: 'VIA-KM', dar: 'Chilometri con il furgone', uve: 'KM' }, { line: 'Viaggi', cda: 'VIA-MIN', dar: 'Tempo di viaggio', uve: 'MIN' },
];
const workWith = (number: number) => work[number - count.small + work.length];

/** What the article with a number belongs to. */
export const lineOf = (number: number): string => (workWith(number) ?? kinds[number % kinds.length]!).line;
export const lines = [...new Set([...kinds, ...work].map(({ line }) => line))];

function make(company: number, number: number): Partial<ArticleRecord> {
  const { line, ...own } = workWith(number) ?? {};
  if (line) return { ...own, iva: '22', ctsc: 'A', sn_magazzino: 'N', vsn: 'S' };
  const { code, names, fields, more } = kinds[number % kinds.length]!;
  const model = Math.floor(number / kinds.length) + 1;
  const random = new Random('article', company, number);
  return {
    cda: `${code}${model}`, dar: `${random.of(names)} ${random.of(makes)} ${model}`, iva: '22', ctsc: random.of(['A', 'B']), sn_magazzino: 'S',
    vsn: number % 40 === 39 ? 'N' : 'S', ...fields, ...more?.(company, random),
  };
}
