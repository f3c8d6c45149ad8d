// What is synchronised for the articles: the articles themselves, their pictures, the catalogues and the prices. One button starts all four.
import { idS_GetCatalogs } from '#catalogue/download.ts';
import type { Area, AreaButton, SyncCompany } from '#core/area.ts';
import { idArt_syncArticoli } from './download/articles.ts';
import { forgetPictures, syncPictures } from './pictures/download.ts';
import { syncPriceLists } from './prices/download.ts';

const some = (companies: readonly SyncCompany[], ...codes: readonly string[]): boolean =>
  companies.some(({ modules }) => codes.some((code) => modules.includes(code)));

const button: AreaButton = {
  id: 'idImpCataloghi', done: 'mob.G_SyncArtiTerminata',
  label: (companies) => (some(companies, '_CATA') ? 'mob.G_Cata' : 'mob.G_Arti'),
};

const common = {
  tag: 'CataSync', button, modules: ['_CATA', '_DOCU', '_COHV', '_APPC'],
  isAutomatic: (companies: readonly SyncCompany[]) => some(companies, '_CATA', '_DOCU'),
};

export const articleAreas: readonly Area[] = [
  { ...common, code: '_ARTI', label: 'mob.G_Arti', section: 'art', run: idArt_syncArticoli },
  { ...common, code: '_IMAG', label: 'mob.G_Immagini', run: syncPictures, forget: forgetPictures },
  { ...common, code: '_CATA', label: 'mob.G_Cata', run: idS_GetCatalogs },
  {
    ...common, code: '_LIST', label: 'mob.G_Listini', run: syncPriceLists,
    modules: ['_CATA', '_DOCU', '_APPC'], // contracts have prices of their own
    section: 'doc', // these settings say which list is that of spare parts
  },
];
