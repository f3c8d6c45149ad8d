import { watch } from '@lit-labs/preact-signals';
import type { ReadonlySignal } from '@preact/signals-core';
import { addOutline, attachOutline, imagesOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { contentOf } from '#articles/parts/article-tile.ts';
import { mayBeEdited } from '#articles/parts/article-entry.ts';
import { mainPicture } from '#articles/pictures/files.ts';
import { formatted, plain } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { hasArticleAttachments, isAttivoIMCOL } from '#core/company/modules.ts';
import { db } from '#database/db.ts';
import type { ArtConvUmRow } from '#database/rows.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import type { Order } from '#documents/header.ts';
import { listEntry } from '#documents/rules/list-entry.ts';
import { act, attempt } from '#ui/act.ts';
import { panelHead } from '#ui/page-head.ts';
import { addressOf } from '#ui/picture-address.ts';
import { amount, icon, iconButton, picture, stock, value, type Content } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import type { ArticleColour, CompleteArticle } from '../../article-information.ts';
import { openGallery, type Medium } from '../../media/gallery.ts';
import { classLines, pictureOf } from '../parts/class-lines.ts';
import type { ShownValue } from '../rules/shown-values.ts';
import '../detail.css';

declare global {
  interface Elements { idArtDetail: ArticleDetail }
}

export interface PicturedColour extends ArticleColour { readonly url: ReadonlySignal<string> | undefined }

interface Params {
  readonly article: CompleteArticle;
  /** The document that it can be added to. */
  readonly order: Order | undefined;
  readonly colours: readonly PicturedColour[];
  readonly values: readonly ShownValue[];
}

/** An article in full. It answers with what the user wants next. */
@screen('idArtDetail')
export class ArticleDetail extends Screen<Params, 'add' | 'attachments'> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { article, order, values } = this.params;
    const hasPicture = article.catalogue?.withPictures !== false;
    return html`
      ${panelHead(article.descr_art ?? '', { end: hasArticleAttachments() ? iconButton(attachOutline, text('mob.G_Allegati'), this.showAttachments) : nothing })}
      <div class="panel-scroll columns">
        ${hasPicture ? html`
          <button type="button" class="cover" aria-label=${text('mob.G_Galleria')} @click=${() => act(() => openGallery(db, article))}>
            ${picture(watch(addressOf(mainPicture(article.id_az_mrv!, article.cod_art ?? ''))))}${icon(imagesOutline)}
          </button>` : nothing}
        <div class=${hasPicture ? '' : 'alone'}>
          ${termsOf(article)}
          <dl class="values card">
            ${value(text('mob.CT_DetCodArt'), article.cod_art)}
            ${value(text('mob.CT_DetUmv'), article.cod_um_prz || article.um_v)}
            ${value(text('mob.CT_DetSiz'), article.taglie.map(({ ctg }) => ctg).join(' '))}
            ${value(text('mob.CT_DetCol'), this.colours())}
            ${value(text('mob.CT_Confe'), belowEachOther(article.confezioni.map(({ coefficiente, cod_um }) => `x${plain(coefficiente)} ${cod_um || article.um_v || ''}`)))}
            ${value(text('mob.CT_DetUmv'), belowEachOther(article.art_conv_um.map(conversion)))}
            ${classLines(values, this.showValues)}
          </dl>
        </div>
      </div>
      ${order && mayBeEdited(article) ? html`
        <footer class="panel-foot">
          <button type="button" class="btn main" id="idArtDetailBuyButton" @click=${() => this.close('add')}>
            ${icon(addOutline)}${text('mob.G_Add')}<span class="count">${orderedOf(article, order)}</span>
          </button>
        </footer>` : nothing}`;
  }

  private colours(): Content {
    const { colours } = this.params;
    if (colours.length === 0 || !isAttivoIMCOL()) return colours.map(({ des_colore }) => des_colore).join(' - ');
    return html`<div class="choices">${colours.map(({ des_colore, url }) => html`
      <button type="button" aria-label=${des_colore} @click=${this.showColours}>${picture(url && watch(url), 'thumb')}</button>`)}</div>`;
  }

  private readonly showColours = (): void => this.show(this.params.colours
    .filter(({ url }) => url?.value).map(({ url, cod_colore, des_colore }) => ({ kind: 'picture', url: url!.value, caption: `${cod_colore} - ${des_colore}` })));

  private readonly showValues = (): void => this.show(this.params.values
    .filter(({ isPicture }) => isPicture).map((value) => ({ kind: 'picture', url: pictureOf(value).value, caption: `${value.codice} - ${value.text}` })));

  private show(media: readonly Medium[]): void {
    void open('idArtDetailGallery', { title: this.params.article.descr_art ?? '', media });
  }

  private readonly showAttachments = (): Promise<void> => attempt(async () => {
    if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
    this.close('attachments');
  });
}

const belowEachOther = (lines: readonly string[]): Content => (lines.length > 0 ? html`${lines.map((line) => html`<div>${line}</div>`)}` : nothing);

/** "50 PZ - 1 CT", "1.3 KG - 1 LT". */
const conversion = ({ um_da, um_a, moltiplicatore, divisore }: ArtConvUmRow): string => `${plain(divisore || 1)} ${um_da} - ${plain(moltiplicatore)} ${um_a}`;

/** What the document has of the article, never in packagings: there is no unit beside it. */
function orderedOf(article: CompleteArticle, order: Order): string {
  const { quantity, decimals } = listEntry({ ...article, cod_conf: null }, order.value);
  return formatted(quantity, Number(setting(decimals)));
}

/** The price with its discounts, and the stock. Prices are shown only if it is known whose they are. */
function termsOf(article: CompleteArticle): TemplateResult {
  const { stock: available, price } = contentOf(article);
  const { list, vatIncluded } = article.buyer;
  const isPriced = list || article.AHUPV === 'S';
  const discounts = [article.sco1, article.sco2, article.sco3, article.sco4, article.sco5, article.sco6].map(Number).filter(Boolean);
  const hasPrice = Number(article.prezzo_no_sco ?? article.prezzo_vis) !== 0;
  return html`
    <dl class="values facts">
      ${price && isPriced ? html`
        ${value(`${text('mob.CT_DetPrice')} (${text('mob.Doc_IVA')} ${text(vatIncluded ? 'mob.CT_DetIncS' : 'mob.CT_DetIncN')})`, price.net && hasPrice
          ? html`${price.before ? html`<s>${price.before}</s>` : nothing}${amount(price.net, price.unit, 'total')}`
          : text('mob.CT_DetNoPrice'))}
        ${value(text('mob.CT_DetDisc'), discounts.map((discount) => `${discount < 0 ? '+' : ''}${plain(-discount)}%`).join(' '))}` : nothing}
      ${available ? value(text('mob.CT_Disponibilita'), stock(...available.figure, available.available)) : nothing}
    </dl>`;
}
