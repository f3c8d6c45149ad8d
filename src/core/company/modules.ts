// The parts of the app that the current company uses.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getAppVersion } from '#device/identity.ts';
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

/** The edition of the app; "KOPLU", "PELSO" and "QUORTENEL" differ from the others. */
export const getWhoami = (): string => setting('INST');
/** Pictures of articles are shown. */
export const isAttivoIMART = (): boolean => setting('IMART') !== 'N';
/** Pictures of colours are shown. */
export const isAttivoIMCOL = (): boolean => setting('IMCOL') !== 'N';
/** The seller for this company, whoever the user is: kind, code and name, joined by "_". The kind "AGE" is an agent. */
export const getUTEFI = (): string | null => setting('UTEFI') || null;
