// The parts of the app that the current company uses, and what is different for some companies.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getAppVersion } from '#device/identity.ts';
import { serverVersion } from '../configuration/stored.ts';
import { company, idExt_getAmbiente, setting } from './company.ts';

const uses = (...codes: readonly string[]): boolean => codes.some((code) => company.value.modules.includes(code));

/** Documents may be looked at. */
export const isAttivoDocumenti = (): boolean => uses('_SURF');
/** Payment deadlines; a company that runs on the back-office server itself has none. */
export const isAttivoScadenze = (): boolean => uses('_SURF') && !['', 'QEL'].includes(idExt_getAmbiente());
/** Orders may be taken. */
export const getAttivaPresaOrdini = (): boolean => uses('_DOCU');
/** Documents of any kind are on the device. */
export const hasDocuments = (): boolean => isAttivoDocumenti() || getAttivaPresaOrdini();
/** Catalogues. */
export const isAttivoCatalogo = (): boolean => uses('_CATA');
/** Charts, of any kind. */
export const isAttivoGrafici = (): boolean => uses('_GRAF', '_4GRA', '_8GRA', '_XGRA');
/** Contracts. */
export const isAttivoContrattiHlv = (): boolean => uses('_COHV');
/** Fails until this version of the app has synchronised the data for contracts. */
export function requireContractData(): void {
  if (setting('DBVER_CONTHLV') !== String(getAppVersion())) throw new Failure(text('mob.Cohv_SincronizzareDatiPerProseguire'));
}
/** The calendar. */
export const isAttivoPlanning = (): boolean => uses('_PLAN');
/** Visit rounds. */
export const isAttivoGiriVisite = (): boolean => uses('_GIRI');
/** Time and travel are reported. */
export const isAttivoConsuntiv = (): boolean => uses('_CONS');
/** Cases. */
export const isAttivoPratiche = (): boolean => uses('_PRCR');

/** Payments are collected, on a page of the server. */
export const collectsPayments = (): boolean => !['', 'N'].includes(setting('GINCA'));

/** The user has nothing but the cases of one company: they are his home screen. */
export const isAttivaSoloWorkOrder = (): boolean => company.value.only && company.value.modules.join() === '_PRCR';

/** Pictures of articles are shown. */
export const isAttivoIMART = (): boolean => setting('IMART') !== 'N';
/** Pictures of colours are shown. */
export const isAttivoIMCOL = (): boolean => setting('IMCOL') !== 'N';
/** The seller for this company, whoever the user is: kind, code and name, joined by "_". The kind "AGE" is an agent. */
export const getUTEFI = (): string | null => setting('UTEFI') || null;

// These depend on the edition of the app.
const getWhoami = (): string => setting('INST');
/** Documents are sent by mail. */
export const sendsMails = (): boolean => getWhoami() !== 'QUORTENEL';
/** The last prices of an article can be looked up. */
export const showsLastPrices = (): boolean => getWhoami() !== 'QUORTENEL';
/** Budgets, on a page of the server. */
export const hasBudgets = (): boolean => getWhoami() === 'PELSO';
/** The settings have a page with the news of each release. */
export const hasNews = (): boolean => getWhoami() !== 'KOPLU' && !isAttivoContrattiHlv();
/** The card of a customer has its commercial terms. */
export const showsTerms = (): boolean => getWhoami() !== 'KOPLU';
/** The name of the company stands below the list of cases. */
export const showsCompanyName = (): boolean => getWhoami() === 'KOPLU';
/** Closed cases have a mark in lists. */
export const marksClosedCases = (): boolean => getWhoami() !== 'KOPLU';
/** The ways to the next step of a case are shown with their names. */
export const namesWays = (): boolean => getWhoami() !== 'KOPLU';

// These depend on the back office of the company.
/** A document has several notes, each of a type, and its rows have none. */
export const hasTypedNotes = ({ ambiente }: { readonly ambiente: string }): boolean => ambiente === 'Q9';
/** A new document has the VAT of its customer, whatever its type says. */
export const takesVatOfCustomer = (): boolean => idExt_getAmbiente() === 'Q9';
/** The VAT is always added to the prices of work on cases, and never included in them. */
export const addsVatToWork = (): boolean => idExt_getAmbiente() === 'VRK';
/** Prices are asked for in smaller blocks. */
export const asksForFewPrices = (): boolean => idExt_getAmbiente() === 'VRK';

// These depend on the version of the server.
const hasRecentServer = (): boolean => Number.parseInt(serverVersion.value) >= 37700;
/** The server shows the attachments of articles. */
export const hasArticleAttachments = (): boolean => hasRecentServer();
/** The server lets the user change the password in the app. */
export const mayChangePassword = (): boolean => hasRecentServer();
