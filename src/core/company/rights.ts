// What the user may do. This is for the current company, unless the settings of another one are given.
import type { SettingCode, Settings } from '../setting-codes.ts';
import { company } from './company.ts';

const has = (right: Extract<SettingCode, `-${string}`>, settings: Settings = company.value.settings): boolean => settings[right] === 'S';

/** Change prices in documents, and sell articles that have none. */
export const idP_isDOCPR = (): boolean => has('-DOCPR');
/** Change the discounts of rows, and give articles away. */
export const idP_isDOCSC = (): boolean => has('-DOCSC');
/** Change the discounts of a whole document. */
export const idP_isDOCST = (): boolean => has('-DOCST');
/** Change the VAT of documents and rows. */
export const idP_isMODIVA = (): boolean => has('-MODIVA');
/** Choose any payment terms. */
export const idP_isPAGAM = (settings?: Settings): boolean => has('-PAGAM', settings);
/** Sell at promotional prices. */
export const idP_isLPROM = (): boolean => has('-LPROM');
/** Open new cases. */
export const idP_isAPNPR = (): boolean => has('-APNPR');
/** Edit cases. */
export const idP_isAPEPR = (settings?: Settings): boolean => has('-APEPR', settings);
/** See how much of a spare part is available. */
export const idP_isDISPO = (): boolean => has('-DISPO');
/** See the questionnaires of a case, with their work dates and notes. */
export const idP_isAMMQU = (settings?: Settings): boolean => has('-AMMQU', settings);
// Each of these two rights is enough to see the questionnaires of a case, too.
export const idP_isQCONA = (settings?: Settings): boolean => has('-QCONA', settings);
export const idP_isQVCOM = (settings?: Settings): boolean => has('-QVCOM', settings);
