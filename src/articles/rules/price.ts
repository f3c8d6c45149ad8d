// The price of an article: which of those that were found counts, and what remains of it after the discounts.
import { big, idO_arrotonda, type Amount } from '#base/amount.ts';
import { idO_ricavaScontiSecondoGESCO, less, percent, type Discount } from '#base/discounts.ts';
import type { TabScmRow } from '#database/rows.ts';
import type { Candidates, ChosenPrice } from '../priced-article.ts';

/** Discounts from the matrix of customers and articles. They may count for the prices of one list only. */
export type MatrixDiscounts = Pick<TabScmRow, 'id_listino_base' | 'sco1' | 'sco2' | 'sco3'>;

export interface PriceTerms {
  /**
   * Which price counts: "S" that of the last sale, "C" the standard price with the discounts of the last sale, anything else the standard price. Of several
   * letters the first one counts whose price was found: "SL".
   */
  readonly policy: string;
  /** How the discounts of the price and those of the customer are joined: 0 to 3. */
  readonly rule: number;
  /** The three discounts that the customer gets on every row. */
  readonly customer: readonly Discount[];
  /** Whether a promotional price counts more than all others. */
  readonly promotion?: boolean;
  /** What the matrix has for this customer and article. The first discounts that fit the price list replace those of the list. */
  readonly matrix?: readonly MatrixDiscounts[];
  /** "2" if the price per second unit counts, as it does if it is the only one. */
  readonly unit: '1' | '2';
  /** The catalogue shows the last sale with the customer's present discounts. */
  readonly presentDiscounts?: boolean;
}

/** Whether the standard price was agreed with the customer: as one of its own, or in a document. The discounts that it gets on everything don't replace those of it. */
const isAgreed = ({ id_soggetto_std, id_rigo_erp_prezzi }: Candidates): boolean => Boolean(id_soggetto_std ?? id_rigo_erp_prezzi);

type Price = Omit<ChosenPrice, `sco${string}` | 'tp_prezzo' | keyof Shown>;

interface Choice {
  readonly price: Price;
  readonly discounts: readonly Discount[];
  /** Whether the customer's discounts are not added, because they are contained or don't count. */
  readonly complete?: boolean;
}

/** Chooses the price and its discounts. */
export function idA_scegliPrezzoStdUpvPromo(found: Candidates, terms: PriceTerms): ChosenPrice {
  const { rule, matrix = [] } = terms;
  const { price, discounts, complete } = choose(found, terms);
  const base = { price: price.prezzo, price2: price.valore_2, rule };
  const customer = terms.customer.map(percent);
  const joined = complete
    ? { sconti: discounts.map(percent), unitario: price.prezzo, unitario2: price.valore_2 }
    : idO_ricavaScontiSecondoGESCO({ ...base, list: discounts.map(percent), customer });
  const keepsDiscounts = isAgreed(found) || price.AHUPV === 'S' && found.upv_trovato === 'S';
  const fromMatrix = keepsDiscounts ? undefined : matrix.find(({ id_listino_base: list }) => !list || String(list) === price.id_listino);
  // The matrix replaces the discounts of the price, but the customer's stay. With rule 0 they may have been used up, and a promotion leaves them out.
  const { sconti, unitario: prezzo, unitario2: valore_2 } = fromMatrix
    ? idO_ricavaScontiSecondoGESCO({ ...base, list: threeOf(fromMatrix, '').map(percent), customer: rule === 0 || price.promo_attiva ? joined.sconti.slice(3) : customer })
    : joined;
  const [sco1, sco2, sco3, sco4, sco5, sco6] = Array.from({ length: 6 }, (_, i) => percent(sconti[i])) as Six;
  const chosen = { ...price, prezzo, valore_2, tp_prezzo: Number(valore_2) && (terms.unit === '2' || prezzo === null) ? 'S' : 'P', sco1, sco2, sco3, sco4, sco5, sco6 } as const;
  return { ...chosen, ...idA_calcolaPrezziVisual(chosen) };
}

type Six = [Amount, Amount, Amount, Amount, Amount, Amount];

const threeOf = <S extends string>(record: { readonly [K in `sco${1 | 2 | 3}${S}`]: Amount | null }, source: S): Discount[] =>
  [record[`sco1${source}`], record[`sco2${source}`], record[`sco3${source}`]];

function choose(found: Candidates, { policy, rule, customer, promotion, presentDiscounts }: PriceTerms): Choice {
  if (promotion && found.id_listino_promo) {
    return { price: { ...nothing, ...priceOf(found, 'promo'), promo_attiva: true }, discounts: threeOf(found, '_promo'), complete: true };
  }
  const letter = letterOf(found, policy.trim());
  const sold = found.upv_trovato === 'S';
  const replaced = sold && presentDiscounts && rule !== 4 && customer.some((discount) => Number(percent(discount)) !== 0);
  const ofSale = replaced ? customer : threeOf(found, '_upv');
  const others = sold && !replaced ? [found.sco4_upv, found.sco5_upv, found.sco6_upv] : [];
  switch (letter) {
    case 'S': {
      const price = sold && { prezzo: found.prezzo_upv, cod_um: found.cod_um_upv, valore_2: found.valore_2_upv, cod_um_2: found.cod_um_2_upv };
      return { price: { ...nothing, AHUPV: 'S', ...price }, discounts: [...ofSale, ...others], complete: sold };
    }
    case 'L':
    case 'C': {
      const price = { ...nothing, ...priceOf(found, 'std'), id_soggetto: found.id_soggetto_std };
      if (letter === 'C' && sold) return { price, discounts: ofSale, complete: replaced };
      const complete = isAgreed(found) && rule !== 1 && rule !== 2;
      return { price, discounts: [...threeOf(found, '_std'), ...complete ? [found.sco4_std, found.sco5_std, found.sco6_std] : []], complete };
    }
    case undefined: return { price: nothing, discounts: [null, null, null] };
  }
}

/** The letter of the policy that counts, or none if no wanted price was found. A price of the customer's own counts more than any policy. */
function letterOf({ id_soggetto_std, std_trovato, upv_trovato }: Candidates, policy: string): 'L' | 'S' | 'C' | undefined {
  if (id_soggetto_std || ['', 'L', 'N', 'V'].includes(policy)) return 'L';
  if (policy === 'S' || policy === 'C') return policy;
  const possible = (['L', 'S', 'C'] as const).filter((letter) => policy.includes(letter) && (letter === 'S' ? upv_trovato : std_trovato) === 'S');
  return possible.sort((a, b) => policy.indexOf(a) - policy.indexOf(b))[0];
}

const nothing: Price = {
  AHUPV: 'N', promo_attiva: false, id_soggetto: null, id_listino: null, prezzo: null, cod_um: null, valore_2: null, cod_um_2: null, id_sconto: null,
  dt_inizio: null, dt_fine: null,
};

const priceOf = (found: Candidates, source: 'std' | 'promo') => ({
  id_listino: found[`id_listino_${source}`],
  prezzo: found[`prezzo_${source}`],
  cod_um: found[`cod_um_${source}`],
  valore_2: found[`valore_2_${source}`],
  cod_um_2: found[`cod_um_2_${source}`],
  id_sconto: found[`id_sconto_${source}`],
  dt_inizio: found[`dt_inizio_${source}`],
  dt_fine: found[`dt_fine_${source}`],
});

type Shown = Pick<ChosenPrice, 'prezzo_vis' | 'prezzo_no_sco' | 'cod_um_prz'>;

/** What the user sees of a price: the net price, the price before its discounts, and the unit. */
function idA_calcolaPrezziVisual({ tp_prezzo, prezzo, cod_um, valore_2, cod_um_2, sco1, sco2, sco3, sco4, sco5, sco6 }: Omit<ChosenPrice, keyof Shown>): Shown {
  if (prezzo === null && valore_2 === null) return { prezzo_vis: null, prezzo_no_sco: null, cod_um_prz: null };
  const [price, cod_um_prz] = tp_prezzo === 'S' && cod_um_2 ? [valore_2, cod_um_2] : [prezzo, cod_um];
  const discounts = [sco1, sco2, sco3, sco4, sco5, sco6].filter((discount) => !big(discount).eq(0));
  return {
    prezzo_vis: idO_arrotonda(less(price, discounts).toString()),
    prezzo_no_sco: discounts.length ? idO_arrotonda(price ?? 0) : null,
    cod_um_prz,
  };
}
