// The depots that spare parts are taken from.
import type { Settings } from '#core/setting-codes.ts';
import type { WorkRow } from './work-row.ts';

/** Codes or names that are separated by ";". Only the first one may be empty: then no depot is proposed. */
const split = (list = ''): string[] => list.split(';').filter((entry, i) => entry || i === 0);

/** The depots to choose from, with their names. */
export function depots({ DPRIC, DPRIC_DESC }: Settings): (readonly [code: string, name: string])[] {
  const [codes, names] = [split(DPRIC), split(DPRIC_DESC)];
  const named = codes.length === names.length;
  return codes.flatMap((code, i) => (code && codes.indexOf(code) === i ? [[code, (named && names[i]) || code] as const] : []));
}

type Depot = Pick<WorkRow, 'cod_deposito' | 'des_deposito'>;

/** The depot of a new row. */
export function usualDepot(settings: Settings): Depot {
  const all = depots(settings);
  const wanted = all.some(([code]) => code === settings.DEPDF) ? settings.DEPDF : split(settings.DPRIC)[0];
  const [code = null, name = null] = all.find(([code]) => code === wanted) ?? [];
  return { cod_deposito: code, des_deposito: name };
}

/** Whether the article of a row is taken from a depot that the user chooses. */
export const isGestioneDeposito = ({ article }: Pick<WorkRow, 'article'>, { DPRIC, DSOUT }: Settings): boolean =>
  Boolean(DPRIC) && DSOUT !== 'S' && article !== null && article.sn_magazzino !== 'N';

/** Whether a row needs a depot. Under warranty some companies want none. */
export const isDepositoAbilitato = (row: Pick<WorkRow, 'article' | 'sn_garanzia'>, settings: Settings): boolean =>
  isGestioneDeposito(row, settings) && (settings.DEPGA !== 'S' || settings.FLGRM === 'N' || row.sn_garanzia !== 'S');
