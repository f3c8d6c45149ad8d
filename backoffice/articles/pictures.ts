// The pictures of the articles, their colours and their classes. The files themselves are drawn when they are requested.
import type { Caller, Calls, Who } from '../call.ts';
import { changeable } from '../changes.ts';
import { article, articleIds, numberOf } from './demo.ts';

interface Picture {
  readonly nome: string;
  readonly link: string;
  readonly ext: string;
  readonly codart?: string;
  readonly def?: string;
}

/** The picture "1008-0" is the main one of the article 1008: `pictures.change(who, '1008-0', { gone: true })` */
export const pictures = changeable<Picture>();

/** What there also is of two articles: a film and a view from all sides. One view is damaged. */
const more: Readonly<Record<string, Picture>> = {
  '1007-2': { nome: 'in uso.mp4', link: 'film/1007.mp4', ext: 'mp4' },
  '1007-3': { nome: 'tutto intorno.seq', link: 'giro/1007.seq', ext: 'seq' },
  '1014-2': { nome: 'tutto intorno.seq', link: 'giro/rotto.seq', ext: 'seq' },
};

/** The first articles have pictures, but not all of them. */
const idsOf = (article: string): string[] => {
  const number = numberOf(article);
  const others = Object.keys(more).filter((id) => id.startsWith(`${article}-`));
  if (others.length > 0) return [`${article}-0`, `${article}-1`, ...others];
  return number % 7 > 2 || number >= 120 ? [] : number % 7 === 0 ? [`${article}-0`, `${article}-1`] : [`${article}-0`];
};

/** The main picture has the name of its article. The second company sends pictures with any names, and tells which is the default one. */
function ofArticle(who: Who, id: string): Picture | undefined {
  const [owner = '', view] = id.split('-');
  const codart = article(who, owner)?.cda;
  if (!codart) return undefined;
  if (more[id]) return { ...more[id], codart };
  const names = who.company === 1 ? [codart, `${codart} di lato.png`] : ['Vista frontale.png', 'Vista laterale.png'];
  const folder = { '1015-1': 'smarrite', '1092-0': 'guasti' }[id] ?? 'img'; // the server doesn't have the first of these files, and never delivers the other
  return { nome: names[Number(view)]!, link: `${folder}/${who.company}/${id}.png`, ext: 'png', codart, ...(who.company === 2 && { def: names[0] }) };
}

const named = (nome: string): Picture => ({ nome, link: `img/${nome}.png`, ext: 'png' });

/** The pictures of each kind: their first ids, and a picture by its id. */
const kinds: Readonly<Record<string, { ids(who: Who): string[]; first(who: Who, id: string): Picture | undefined }>> = {
  Art: { ids: (who) => [...articleIds(who).keys()].flatMap(idsOf), first: ofArticle },
  Col: { ids: () => ['C_BLU', 'C_ROS', 'C_VER'], first: (_, id) => named(id) },
  Clsa: { ids: () => ['A_C1_1', 'A_C1_2', 'A_C1_3'], first: (_, id) => named(id) },
};

const list = (ids: string): string[] => ids.split(/[|,]/).filter(Boolean);

/** The pictures that have changed, or their links: "idImgArt" or "imgArt". */
function getImg({ opec, ids = '' }: { readonly opec: string; readonly ids?: string }, who: Caller): object[] {
  const { ids: all, first } = kinds[opec.split(/img/i)[1]!]!;
  if (opec.startsWith('id')) {
    const times = pictures.times(who);
    return all(who).filter((id) => who.since === 0 || (times.get(id) ?? 0) > who.since).map((idm) => ({ idm }));
  }
  return list(ids).map((id) => {
    const picture = pictures.now(who, id, first(who, id));
    return picture ? { ...picture, tp_mod: who.since ? 'M' : 'I' } : { ...first(who, id), link: '', tp_mod: 'C' };
  });
}

const picturesOf = (who: Who, article: string): Picture[] => idsOf(article).flatMap((id) => pictures.now(who, id, ofArticle(who, id)) ?? []);

/** The main picture of an article, if it has changed since a time. */
function mainPicture(who: Who, id_art: string, whenlog = 0): object {
  const id = `${id_art}-0`;
  const [time, first] = [pictures.times(who).get(id) ?? 1, idsOf(id_art).length > 0 ? ofArticle(who, id) : undefined];
  const picture = pictures.now(who, id, first);
  return { id_art, link: picture && time > whenlog ? picture.link : '', ext: 'png', tp_log: first && !picture ? 'C' : 'I' };
}

export const pictureCalls: Calls = {
  'res/mobile/RestMobile/getImg': { root: 'idImg', get: getImg },
  'res/mobile/RestMobile/getArts?area=img': {
    root: 'resarts', post: ({ idarts }: { idarts: string }, who) => ({ img: list(idarts).flatMap((id) => picturesOf(who, id)) }),
  },
  'res/mobile/Articoli/getImmagini': {
    root: 'img',
    post: ({ articoli }: { articoli: { id_art: string; whenlog?: number }[] }, who) =>
      ({ risultato: articoli.map(({ id_art, whenlog }) => mainPicture(who, id_art, whenlog)) }),
  },
  'res/mobile/Articoli/getImgArticolo': {
    root: 'img',
    post: ({ id_art }: { id_art: string }, who) => ({ risultato: picturesOf(who, id_art).map(({ nome, link, ext }) => ({ nome_fs: nome, link, ext })) }),
  },
};
