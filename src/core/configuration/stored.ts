// Parts of the server's configuration that are kept outside the database.
import { shared, stored } from '#base/shared.ts';
import type { CaseLink } from './record.ts';

/** The version of the back office. It is empty when the server is too old to send it. */
export const serverVersion = stored('versionMrv', '');

/** The colours of the app: "MAR" is brown. */
export const colourScheme = stored('APPCS', '');

/** The ways to link cases of a company. */
export const idPra_collRelaz = (company: number) => stored<readonly CaseLink[]>(`idPra_collRelaz_${company}`, []);

/** The codes, separated by commas, of the classes that the server has now: all, or those that the ERP keeps. It is null once they are synchronised. */
export const listedClasses = (area: 'art' | 'sog', kept: 'all' | 'erp', company: number) => stored<string | null>(`cls${area}_${kept}_${company}`, null);

/** The ids, separated by commas, of the articles that the user may see in each company. The server sends them with the settings for articles. */
export const visibleArticles = shared<Readonly<Record<number, string>>>({});

/** The language that the server last sent for the user. */
export const sentLanguage = stored('sentLanguage', '');

/** The paths on the server of the catalogue of quotas, and of the names of their owners and holders. */
export const quotaCatalogue = stored('vsg_hlv_holval_link', '');
export const quotaPeople = stored('ana_rid_link', '');
