// The depots that spare parts are taken from.
import type { PricedArticle } from '#articles/priced-article.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { PraticheArtRow } from '#database/rows.ts';

/** Codes or names that are separated by ";". Only the first one may be empty: then no depot is proposed. */
const split = (list = ''): string[] => list.split(';').filter((entry, i) => entry || i === 0);

/** The depots to choose from, with their names. */
export function depots({ DPRIC, DPRIC_DESC }: Settings): (readonly [code: string, name: string])[] {
  const [codes, names] = [split(DPRIC), split(DPRIC_DESC)];
  const named = codes.length === names.length;
  return codes.flatMap((code, i) => (code && codes.indexOf(code) === i ? [[code, (named && names[i]) || code] as const] : []));
}

export type Depot = Pick<PraticheArtRow, 'cod_deposito' | 'des_deposito'>;

/** The depots that a row can have. Its own is among them, also if the user can't take anything from there: an agreement or the office may have named it. */
export function depotsFor({ cod_deposito: own, des_deposito }: Depot, settings: Settings): (readonly [code: string, name: string])[] {
  const offered = depots(settings);
  return !own || offered.some(([code]) => code === own) ? offered : [...offered, [own, des_deposito || own]];
}

export const noDepot: Depot = { cod_deposito: null, des_deposito: null };

/** A depot with its name. One that can't be chosen has only its code. */
export const depotWith = (code: string, settings: Settings): Depot =>
  ({ cod_deposito: code, des_deposito: depots(settings).find(([other]) => other === code)?.[1] ?? code });

/** The depot of a new row. */
export function usualDepot(settings: Settings): Depot {
  const { DEPDF, DPRIC } = settings;
  const code = depots(settings).some(([code]) => code === DEPDF) ? DEPDF : split(DPRIC)[0];
  return code ? depotWith(code, settings) : noDepot;
}

interface Taken { readonly article: Pick<PricedArticle, 'sn_magazzino'> | null }

/** Whether the article of a row is taken from a depot that the user chooses. */
export const isGestioneDeposito = ({ article }: Taken, { DPRIC, DSOUT }: Settings): boolean =>
  Boolean(DPRIC) && DSOUT !== 'S' && article !== null && article.sn_magazzino !== 'N';

/** Whether a row needs a depot. Under warranty some companies want none. */
export const isDepositoAbilitato = (row: Taken & Pick<PraticheArtRow, 'sn_garanzia'>, settings: Settings): boolean =>
  isGestioneDeposito(row, settings) && (settings.DEPGA !== 'S' || settings.FLGRM === 'N' || row.sn_garanzia !== 'S');

/** The depot to be stored with a row. One that is hidden because the row is under warranty doesn't count. */
export const storedDepot = (row: Taken & Depot & Pick<PraticheArtRow, 'sn_garanzia'>, settings: Settings): Depot =>
  (isGestioneDeposito(row, settings) && !isDepositoAbilitato(row, settings) ? noDepot : { cod_deposito: row.cod_deposito, des_deposito: row.des_deposito });
