// The catalogues: trees of nodes with the articles of the company.
import type { Caller, Calls, Who } from '../call.ts';
import { changeable } from '../changes.ts';
import { seasonCodes } from '../documents/configuration.ts';
import { kinds, lineOf, numberOf, visibleArticles } from './demo.ts';

interface Catalogue {
  readonly descr: string;
  /** The price lists, in one of the three ways in which the server writes them. */
  readonly idl: string | number | readonly string[];
  readonly idese: string;
  /** Its nodes: lines of articles. */
  readonly lines: readonly string[];
}

/** `catalogues.change(who, '11', { gone: true })`. Two companies can have the same catalogue. */
export const catalogues = changeable<Catalogue>();

const lines = [...new Set(kinds.map(({ line }) => line))];

/** Articles can be filtered by classes of every kind; one kind is unknown to the app. The details of an article show some classes, or something else in their place. */
const filters = [
  { cdt: 'C2', tpcls: 'V', dlt: 'Marca', tip: 'G' }, { cdt: 'C1', tpcls: 'T', des: 'Linea', tip: 'G' }, { cdt: 'C5', tpcls: 'M', dlt: 'Impiego', tip: 'G' },
  { cdt: 'C3', tpcls: 'N', dlt: 'Peso', tip: 'G' }, { cdt: 'C4', tpcls: 'D', dlt: 'In vendita', tip: 'G' }, { cdt: 'C6', tpcls: 'C', dlt: 'Norma', tip: 'G' },
  { cdt: 'C7', tpcls: 'X', dlt: 'Tinta', tip: 'G' },
  { cdt: 'C3', tpcls: 'N', dlt: 'Peso', tip: 'D', ord: 2 }, { cdt: 'C5', tpcls: 'M', tip: 'D', ord: 3 }, { cdt: 'C1', tpcls: 'V', tip: 'D', ord: 4, img: 'S' },
  { cdt: 'C2', tpcls: 'V', tip: 'D', ord: 1, valc: 'Ferax', htm: '<b>Ferax</b>: garanzia di <i>cinque anni</i>' },
  { cdt: 'C2', tpcls: 'V', tip: 'D', ord: 1, valc: 'Tornal', ico: 'primavera.png' },
].map((filter) => ({ idcls: 0, valn: 0, vald: 0, ...filter })); // 0 stands for none

/** The first digit of the ids is the company. */
const first = ({ company }: Who): Readonly<Record<string, Catalogue>> => ({
  [`${company}1`]: { descr: 'Catalogo generale', idl: '["1","2"]', idese: seasonCodes[0], lines },
  [`${company}2`]: { descr: 'Abbigliamento e ferramenta', idl: ['5', '1'], idese: seasonCodes[1], lines: ['Abbigliamento', 'Ferramenta', 'Viteria'] },
  ...(company === 2 && { 23: { descr: 'Vernici e cavi', idl: 7, idese: seasonCodes[0], lines: ['Vernici', 'Materiale elettrico'] } }),
  ...(company === 1 && { 13: { descr: 'Export', idl: '6', idese: seasonCodes[0], lines: ['Elettroutensili'] } }),
});

/** The node of a line or, if it has several kinds of articles, that of a kind in it. */
const nodeOf = (catalogue: string, line: string, kind?: number): string => {
  const isSplit = kinds.filter((kind) => kind.line === line).length > 1;
  return `${catalogue}${String(lines.indexOf(line) + 1).padStart(2, '0')}${isSplit ? kind ?? '' : ''}`;
};

/** The nodes above the lines of a complete catalogue. The first one has articles of its own, too. */
const departments = [
  { text: 'Officina', im: false, of: ['Elettroutensili', 'Abrasivi', 'Utensili a mano'] },
  { text: 'Cantiere', im: 'S', of: ['Abbigliamento', 'Viteria', 'Ferramenta', 'Sigillanti', 'Vernici'] },
];
const departmentId = (catalogue: string, number: number): string => `${catalogue}9${number}`;

function tree(catalogue: string, names: readonly string[]): object {
  const nodes = names.map((line) => ({ line, node: nodeOfLine(catalogue, line) }));
  if (names !== lines) return { items: nodes.map(({ node }) => node) };
  const above = departments.map(({ of, ...department }, i) => ({
    ...department, idcat: departmentId(catalogue, i), leaf: false, txt_nodo: JSON.stringify({ IT: `<p>Tutto per ${department.text.toLowerCase()}</p>` }),
    items: nodes.filter(({ line }) => of.includes(line)).map(({ node }) => node),
  }));
  return { items: [...above, ...nodes.filter(({ line }) => !departments.some(({ of }) => of.includes(line))).map(({ node }) => node)] };
}

/** A line, with its kinds of articles below it if there are several. Screws are listed without pictures. */
function nodeOfLine(catalogue: string, line: string): object {
  const node = {
    idcat: nodeOf(catalogue, line), text: line, im: line !== 'Viteria', img: `img/${line}.png`, txt_nodo: JSON.stringify({ IT: `<b>${line}</b>`, EN: `<b>${line}</b>` }),
  };
  const items = kinds.flatMap((kind, i) => (kind.line === line ? [{ idcat: nodeOf(catalogue, line, i), text: kind.names[0], im: true, leaf: true, txt_nodo: '{}' }] : []));
  return items.length > 1 ? { ...node, leaf: false, items } : { ...node, leaf: true };
}

function getCatalogo(_: object, who: Caller): object[] {
  const [times, own] = [catalogues.times(who), first(who)];
  return [...new Set([...Object.keys(own), ...times.keys()])].flatMap((id) => {
    const { lines, ...fields } = catalogues.now(who, id, own[id]) ?? {};
    const isUnchanged = who.since > 0 && (times.get(id) ?? 0) <= who.since;
    return lines ? [{ id_padre: id, id_az_mrv: who.company, nav: tree(id, lines), flt: filters, sn_vis_img: 'S', ...fields, sync: isUnchanged ? 'N' : 'S' }] : [];
  });
}

/** The articles of a catalogue, each in the node of its kind. Some are also in the first department, and the very first one among those of the last line. */
function getCataArt({ idcat }: { readonly idcat: string }, who: Who): object[] {
  const { lines = [] } = catalogues.now(who, idcat, first(who)[idcat]) ?? {};
  return visibleArticles(who).flatMap((ida) => {
    const kind = numberOf(ida) % kinds.length;
    const { line } = kinds[kind]!;
    const also = [
      ...(ida === '1001' ? [{ ida, idc: nodeOf(idcat, lines.at(-1)!) }] : []),
      ...(numberOf(ida) % 30 === 0 ? [{ ida, idc: departmentId(idcat, 0) }] : []),
    ];
    return lines.includes(line) && lineOf(numberOf(ida)) === line ? [{ ida, idc: nodeOf(idcat, line, kind) }, ...also] : also;
  });
}

export const catalogueCalls: Calls = {
  'GetCatalogs?opec=getCatalogo': { root: 'catalogs', get: getCatalogo },
  'GetCatalogs?opec=getCataArt': { root: 'catart', get: getCataArt },
};
