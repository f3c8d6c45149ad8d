// What the server says of its companies and the app keeps beside the database.
import { stored } from '#base/shared.ts';
import type { CaseLink } from './record.ts';

/** The version of the back office; empty when it is too old to say. */
export const serverVersion = stored('versionMrv', '');

/** The colours of the app: "MAR" is brown. */
export const colourScheme = stored('APPCS', '');

/** How the cases of a company can be linked. */
export const idPra_collRelaz = (company: number) => stored<readonly CaseLink[]>(`idPra_collRelaz_${company}`, []);

/** The codes, separated by commas, of the classes that the server has now: all, or those that the ERP keeps. Null once they were synchronised. */
export const listedClasses = (area: 'art' | 'sog', kept: 'all' | 'erp', company: number) => stored<string | null>(`cls${area}_${kept}_${company}`, null);

/** The language that the server sent last for the user. */
export const sentLanguage = stored('sentLanguage', '');
