// The quantity of an article in a list, and what a tap on the article does.
import type { TemplateResult } from 'lit';
import { big, formatted, rounded } from '#base/amount.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { idCat_controllaArticoloInDoc } from '#catalogue/add-article.ts';
import { setting } from '#core/company/company.ts';
import { showsLastPrices } from '#core/company/modules.ts';
import { idP_isDOCPR } from '#core/company/rights.ts';
import { db } from '#database/db.ts';
import type { Order } from '#documents/header.ts';
import { idOrd_getUltimiPrezziVendita, type SoldTo } from '#documents/last-sales/last-sales.ts';
import { idO_insCancRapido } from '#documents/rows/quick.ts';
import { listEntry } from '#documents/rules/list-entry.ts';
import { act, attempt } from '#ui/act.ts';
import { choose, menu } from '#ui/dialogs.ts';
import { typeNumber } from '#ui/fields/numpad-field.ts';
import { entry } from '#ui/pieces.ts';
import { packagingsFor, type OfferedPackaging } from '../packagings.ts';
import type { PricedArticle } from '../priced-article.ts';

/** The packagings that were last chosen, by document and article. They count as long as an article has no row. */
const chosen = shared<Readonly<Record<string, Pick<PricedArticle, 'cod_conf' | 'coeff_conf' | 'um_conf'>>>>({});
const keyOf = (order: Order, { id_articolo }: PricedArticle): string => `${order.value.id_app}/${id_articolo}`;

/** The quantity of an article in a document, which can be typed here. */
export function articleEntry(order: Order, listed: PricedArticle): TemplateResult {
  const article = listed.nr_righe ? listed : { ...listed, ...chosen.value[keyOf(order, listed)] };
  const { quantity, unit, decimals, pack, fixed } = listEntry(article, order.value);
  const save = (typed: number, packaging = article.cod_conf): Promise<void> => act(async () => {
    const isSaved = await idO_insCancRapido(db, order, article, { quantity: rounded(big(typed), 12), packaging });
    if (!isSaved) await idCat_controllaArticoloInDoc(db, order, { ...article, nr_righe: 2 }); // the list was older than the document
  });

  const type = async ({ currentTarget }: Event): Promise<void> => {
    const typed = await typeNumber({
      anchor: currentTarget as Element, label: `${text('mob.Doc_Quantita')} ${article.cod_art}`, value: Number(quantity), tipo: order.value.GERES === 'N' ? '' : 'SCO',
    });
    if (typed !== undefined && Number(typed) !== Number(quantity)) await save(Number(typed));
  };

  const choosePack = (): Promise<void> => attempt(async () => {
    const packagings = await packagingsFor(db, order.value, article);
    const entries = Object.fromEntries(packagings.map(({ cod_conf, des_conf }) => [cod_conf, `${cod_conf} - ${des_conf}`]));
    const code = await choose(text('mob.Doc_Confezione'), { '': unit || '-', ...entries }, article.cod_conf ?? '');
    if (code === undefined || code === (article.cod_conf ?? '')) return;
    chosen.value = { ...chosen.value, [keyOf(order, article)]: termsOf(packagings.find(({ cod_conf }) => cod_conf === code)) };
    if (Number(quantity)) await save(Number(quantity), code);
  });

  return entry({ quantity: formatted(quantity, Number(setting(decimals))), unit, pack, type: fixed ? undefined : (event) => attempt(() => type(event)), choosePack });
}

const termsOf = (packaging: OfferedPackaging | undefined) =>
  ({ cod_conf: packaging?.cod_conf ?? null, coeff_conf: packaging?.coefficiente ?? null, um_conf: packaging?.cod_um ?? null });

/** Whether an article can be added to a document. One without a price can be added only by users who may change prices. */
export const mayBeEdited = ({ prezzo }: PricedArticle): boolean => prezzo !== null || idP_isDOCPR();

interface Ways {
  /** Whose last prices are offered. */
  readonly buyer: SoldTo;
  edit(): unknown;
}

/** Lets the user edit an article or, if the company offers them, see its last prices for the customer. Without this choice the article is edited at once. */
export async function openMenuOf(article: PricedArticle, event: Event, { buyer, edit }: Ways): Promise<void> {
  const offersPrices = !['', 'N'].includes(setting('UPVRG')) && showsLastPrices();
  const chosen = offersPrices ? await menu(event, { edit: text('mob.Doc_Modifica'), last: text('mob.Doc_UltimiPrezziVenditaSigla') }) : 'edit';
  if (chosen === 'edit') await edit();
  if (chosen === 'last') await act(() => idOrd_getUltimiPrezziVendita(db, { ...article, cod_art: article.cod_art ?? '', description: article.descr_art ?? '' }, buyer));
}
