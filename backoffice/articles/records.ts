// The calls for the articles themselves.
import { Refusal, type Caller, type Calls, type Who } from '../call.ts';
import { article, articleIds, removedSince } from './demo.ts';

const list = (ids: string): string[] => ids.split(',').filter(Boolean);

/** All ids that the user may see. With a time, those that have not changed since then are empty. */
const visible = (who: Caller): object =>
  Object.fromEntries([...articleIds(who)].map(([id, time]) => [id, who.since === 0 ? 'I' : time > who.since ? 'M' : '']));

const records = (who: Who, ids: string) => list(ids).flatMap((id) => article(who, id) ?? []);

/** What an older server sends: all articles in one reply, or those that have changed or were removed since a time. */
function getArt(_: object, who: Caller): object[] {
  const changed = [...articleIds(who)].filter(([, time]) => who.since === 0 || time > who.since).map(([id]) => ({ ...article(who, id), tpm: 'M' }));
  return [...changed, ...removedSince(who, who.since).map((ida) => ({ ida, tpm: 'C' }))];
}

export const articleRecords: Calls = {
  'res/mobile/Articoli/syncArticoli': {
    root: 'articoli',
    post({ prop, blocco = '' }: { prop: 'S' | 'N'; blocco?: string }, who) {
      if (blocco.replaceAll("''", '').includes("'")) throw new Refusal('Errore SQL'); // the ids go into a query as they are
      return { arti: prop === 'S' ? visible(who) : records(who, blocco.replaceAll("''", "'")) };
    },
  },
  'res/mobile/RestMobile/getArts?area=art': {
    root: 'resarts',
    post: ({ idarts }: { idarts: string }, who) => ({ art: records(who, idarts).map((record) => ({ ...record, idd: who.company })) }),
  },
  'GetCatalogs?opec=getArt': { root: 'arts', get: getArt },
};
