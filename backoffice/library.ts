// The documentation and messages that the back office publishes.
import type { FilterNode } from '../src/attachments/library/rules/tree.ts';
import type { DocEntry, LibraryFilter } from '../src/attachments/library/server.ts';
import type { Area } from './call.ts';

/** The area, its parts, the title, the languages, the category and the keywords. */
const published: readonly (readonly [place: string, title: string, languages: string, category: number, keywords: readonly number[]])[] = [
  ['Commerciale/Listini/2026', 'Listino prezzi generale', 'IT,EN,DE', 11, [101, 103]],
  ['Commerciale/Listini/2026', 'Listino ricambi', 'IT', 11, [101]],
  ['Commerciale/Listini/2027', 'Anticipazioni del nuovo listino', 'IT,EN', 11, [101, 104]],
  ['Commerciale/Condizioni/Vendita', 'Condizioni generali di vendita', 'IT,EN,FR,DE', 12, [103]],
  ['Tecnica/Manuali/Trapani', 'Manuale del trapano avvitatore', 'IT,EN', 21, [102]],
  ['Tecnica/Manuali/Pompe', 'Manuale della pompa di circolazione', 'EN,IT', 21, [102]],
  ['Tecnica/Sicurezza/', 'Schede di sicurezza dei lubrificanti', 'IT', 22, [102, 103]],
  ['Comunicazioni/Sede/', 'Chiusura natalizia del magazzino', 'IT', 3, [104]],
  ['Comunicazioni/Sede/', 'Nuovi orari del centralino', 'IT', 3, []],
];

/** A message has ids of its own. */
const entries: readonly Partial<DocEntry>[] = published.map(([place, titolo, languages], i) => {
  const [area, sot_area, sot_sot_area] = place.split('/') as [string, string, string];
  const id_lg = languages.split(',');
  return { area, sot_area, sot_sot_area, titolo, id_lg_base: id_lg[0]!, id_lg, ...area === 'Comunicazioni' ? { idComT: 81 + i, idComR: 1 } : { id_doc_t: 4001 + i, id_area: 7, idTipologia: 2 } };
});

const node = (id_filtro: number, desc: string, padre: number | null = null): FilterNode => ({ id_filtro, padre, livello: padre === null ? 0 : 1, desc });
const filtrone = [
  node(1, 'Commerciale'), node(11, 'Listini', 1), node(12, 'Condizioni', 1), node(2, 'Tecnica'), node(21, 'Manuali', 2), node(22, 'Sicurezza', 2), node(3, 'Comunicazioni'),
];
const filt_key = [node(100, 'Argomento'), node(101, 'Prezzi', 100), node(102, 'Uso e manutenzione', 100), node(103, 'Obblighi di legge', 100), node(104, 'Novità')];

function getDocumentazT({ idKey = [], keyInAnd, titoloRic = '', idAreaFilt }: Partial<LibraryFilter>): object {
  const isWanted = ([, title, , category, keywords]: typeof published[number]): boolean =>
    (!idAreaFilt || category === idAreaFilt || filtrone.find(({ id_filtro }) => id_filtro === category)!.padre === idAreaFilt)
    && title.toLowerCase().includes(titoloRic.toLowerCase())
    && (idKey.length === 0 || idKey[keyInAnd ? 'every' : 'some']((key) => keywords.includes(key)));
  return { docz: entries.filter((_, i) => isWanted(published[i]!)), filtrone, filt_key };
}

export const library: Area = { calls: [{ 'res/mobile/Documentaz/getDocumentazT': { root: 'docz_t', post: getDocumentazT } }] };

const flags: Readonly<Record<string, string>> = {
  it: '<path fill="#008c45" d="M0 5h11v22H0z"/><path fill="#cd212a" d="M21 5h11v22H21z"/>',
  fr: '<path fill="#002654" d="M0 5h11v22H0z"/><path fill="#ce1126" d="M21 5h11v22H21z"/>',
  de: '<path d="M0 5h32v7H0z"/><path fill="#d00" d="M0 12h32v8H0z"/><path fill="#ffce00" d="M0 20h32v7H0z"/>',
  en: '<path fill="#c8102e" d="M13 5h6v22h-6zM0 13h32v6H0z"/>',
};

/** The flag of a language. */
export function flag(path: string): Response | undefined {
  const [, language = ''] = /^common\/skin\/icone\/default\/flag_(\w+)_32\.png$/.exec(path) ?? [];
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><path fill="#fff" d="M0 5h32v22H0z"/>${flags[language]}</svg>`;
  return flags[language] ? new Response(drawing, { headers: { 'content-type': 'image/svg+xml' } }) : undefined;
}
