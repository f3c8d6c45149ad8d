// How the company sells its articles.
import { setting } from './company.ts';

/** The stock is known by date: what is there now, and what will arrive on which day. This decides when the rows of a document are delivered. */
export const hasStockByDate = (): boolean => setting('GEADI') === 'S';
/** An article is sold in other colours each season. */
export const hasSeasonalColours = (): boolean => setting('ALTCO') === 'S';
/** The server is asked for the newest stock while the user works. */
export const asksForNewestStock = (): boolean => setting('CCONL') === 'S';
