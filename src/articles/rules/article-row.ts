// How an article of the server is stored.
import type { NewRow } from '#database/insert.ts';
import type { ArticleRecord } from '../record.ts';

export const articleRow = (company: number, article: ArticleRecord): NewRow<'articoli'> => ({
  id_articolo: article.ida, id_az_mrv: company, cod_art: article.cda ?? '', descr_art: article.dar ?? '',
  um_v: article.uve ?? '', um2_v: article.uv2 ?? '', um_a: article.uaq ?? '', um2_a: article.ua2 ?? '', um_i: article.uin ?? '', um2_i: article.ui2 ?? '',
  tp_qta: article.tpq ?? '', cod_iva: article.iva, ctsc: article.ctsc, cod_tp_taglia: article.ctpg ?? '',
  sn_colore: article.car?.length ? 'S' : 'N', sn_magazzino: article.sn_magazzino ?? '', sn_lotti: article.sn_lotti ?? 'N', sn_matricole: article.sn_matricole ?? 'N',
  visibile_sn: article.vsn ?? 'S',
});

/** The colours of an article in each season or, if it has none, its seasons alone. It is undefined if the server has sent neither. */
export function articleColours(company: number, { ida, car = [], artord, vcol = '' }: ArticleRecord): NewRow<'art_colori'>[] | undefined {
  const own = { id_articolo: ida, id_az_mrv: company };
  if (car.length > 0) return car.map(({ idc, ese, ordsn = 'S' }) => ({ ...own, id_colore: idc, var_col: vcol, cod_esercizio: ese, sn_sempre_ord: ordsn }));
  return artord?.map(({ ese, ordsn = 'S' }) => ({ ...own, cod_esercizio: ese, sn_sempre_ord: ordsn }));
}
