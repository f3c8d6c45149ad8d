import { text } from '#base/texts.ts';
import type { ListedWork } from '../list.ts';

/** What work is called wherever it is listed. Its own text replaces the name of the article, as it does in the document that is made of it. */
export const workName = ({ des_art_sost, descr_art, cod_art }: Pick<ListedWork, 'des_art_sost' | 'descr_art' | 'cod_art'>): string =>
  des_art_sost || descr_art || cod_art || `(${text('mob.Imp_ArtNonInAnagrafica')})`;
