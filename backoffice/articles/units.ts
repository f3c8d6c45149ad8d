// The second units of articles, and the packs in which they are sold.
import type { Caller, Calls } from '../call.ts';
import { suiteIds, suiteWith } from '../contracts/catalogue.ts';
import { article, articleIds, favoured, numberOf } from './demo.ts';

/** How much of the first unit makes one of the second. */
const contents: Readonly<Record<string, number>> = { LT: 1.3, RT: 100 };

const box = { tpu: 'V', cco: 'SC', dco: 'Scatola', dcb: 'Scat.', tpc: 'Specifica', cum: 'PZ', ope: '*', coe: 100, def: 'S' };
const carton = { ...box, cco: 'CT', dco: 'Cartone', dcb: 'Cart.', coe: 1200, def: 'N' };
const pallet = { idc: 0, ida: 0, cco: 'BA', dco: 'Bancale', dcb: 'Banc.', tpc: 'Generica', ope: '*', coe: 48 };

function getConvConf(_: object, who: Caller): object[] {
  if (who.company === 3) return [{ artconv: suiteIds(who.size).map((ida) => ({ ida, dit: 'HV3', umd: '', uma: 'PL', mol: suiteWith(ida).beds, div: 0 })) }];
  const dit = `00${who.company}`;
  const articles = [...articleIds(who).keys()].map((id) => article(who, id)!);
  const packs = articles.filter(({ tpq }) => tpq === 'C').flatMap(({ ida }) => {
    const own = numberOf(ida) === 1 ? [{ ...box, cco: 'SG', dco: 'Scatola grande', coe: 500, ids: favoured }] : [];
    return [box, carton, ...own].map((pack, i) => ({ dit, ida, idc: `${ida}${i}`, ...pack }));
  });
  return [{
    artconv: articles.filter(({ uv2 }) => uv2).map(({ ida, uve, uv2 }) => ({ ida, dit, umd: uve, uma: uv2, mol: 1, div: contents[uv2!] })),
    cfgconf: [...packs, { dit, ...pallet }],
  }];
}

export const units: Calls = { 'res/mobile/RestMobile/getConvConf': { root: 'convconf', get: getConvConf } };
