// What the user may do for the current company.
import type { SettingCode } from '../setting-codes.ts';
import { setting } from './company.ts';

const has = (right: Extract<SettingCode, `-${string}`>): boolean => setting(right) === 'S';

/** Change prices in documents, and sell articles that have none. */
export const idP_isDOCPR = (): boolean => has('-DOCPR');
/** Change the discounts of rows, and give articles away. */
export const idP_isDOCSC = (): boolean => has('-DOCSC');
/** Change the discounts of a whole document. */
export const idP_isDOCST = (): boolean => has('-DOCST');
/** Change the VAT of documents and rows. */
export const idP_isMODIVA = (): boolean => has('-MODIVA');
/** Choose any payment terms. */
export const idP_isPAGAM = (): boolean => has('-PAGAM');
/** Sell at promotional prices. */
export const idP_isLPROM = (): boolean => has('-LPROM');
/** Open new cases. */
export const idP_isAPNPR = (): boolean => has('-APNPR');
/** Edit cases. */
export const idP_isAPEPR = (): boolean => has('-APEPR');
/** See how much of a spare part is available. */
export const idP_isDISPO = (): boolean => has('-DISPO');
/** See the questionnaires of a case, with their work dates and notes. */
export const idP_isAMMQU = (): boolean => has('-AMMQU');
// Each of these two rights is enough to see the questionnaires of a case, too.
export const idP_isQCONA = (): boolean => has('-QCONA');
export const idP_isQVCOM = (): boolean => has('-QVCOM');
