// The tiles of the desktop. A module gets its tile with a line here.
import { barChartOutline, businessOutline, calendarOutline, cashOutline, clipboardOutline, cloudUploadOutline, cogOutline, cubeOutline, documentTextOutline, folderOpenOutline, idCardOutline, imagesOutline, libraryOutline, peopleOutline, pricetagsOutline, readerOutline, syncOutline, timerOutline, trendingUpOutline } from 'ionicons/icons';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { company, isUnaSolaDittaAbilitata, setting } from '#core/company/company.ts';
import { collectsPayments, hasBudgets, hasDocuments, isAttivoContrattiHlv, isAttivoGrafici, requireContractData } from '#core/company/modules.ts';
import { idExt_OpenBudget, idExt_OpenIncassiSogg, idGrafici_Open } from '#core/server/pages.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import { db } from '#database/db.ts';
import { open } from '#ui/stack.ts';
import { create_lista_aziende } from './company-choice.ts';

interface Tile {
  readonly icon: string;
  readonly label: TextKey;
  open(): Promise<unknown>;
  /** Whether the tile is shown. Without this function it is shown if the company uses the module with this code. */
  isActive?(): boolean;
}

/** Refuses to open a module while a synchronisation changes its data. */
const whenSynced = (open: () => Promise<unknown>) => async (): Promise<void> => {
  if (getSyncRunning()) throw new Failure(text('mob.G_SyncInCorso'));
  await open();
};

const withContractData = (open: () => Promise<unknown>) => whenSynced(async () => {
  requireContractData();
  await open();
});

/** The icon of the resources, which are machines in some companies. */
const Desk_scegliIconaRisorse = (kind: string): string => (/^(ind_machine|industrial_machine)/.test(kind) ? cogOutline : cubeOutline);

/** The tiles by code. New ones are added to the desktop in this order. */
export const tiles: Readonly<Record<string, Tile>> = {
  _RUBR: { icon: peopleOutline, label: 'mob.G_Rubrica', open: whenSynced(() => open('mainContacts')) },
  SYNCR: { icon: syncOutline, label: 'mob.G_Syncro', open: whenSynced(() => open('SyncGeneralePanel')), isActive: () => true },
  DITTE: { icon: businessOutline, label: 'mob.G_Companies', open: () => create_lista_aziende(db), isActive: () => !isUnaSolaDittaAbilitata() },
  _DOCU: { icon: documentTextOutline, label: 'mob.G_Documenti', open: whenSynced(() => open('documentDetail')), isActive: hasDocuments },
  _CATA: { icon: imagesOutline, label: 'mob.G_Cata', open: async () => (await import('./subsystems.ts')).Desk_openCatalogo(db) },
  _PRCR: { icon: folderOpenOutline, label: 'mob.G_Pratiche', open: whenSynced(() => open('pratichePanel', {})) },
  _GRAF: { icon: barChartOutline, label: 'mob.G_Grafici', open: () => idGrafici_Open(db), isActive: isAttivoGrafici },
  _DOCZ: { icon: libraryOutline, label: 'mob.G_Documentazione', open: () => open('idPanelDocz') },
  _PLAN: { icon: calendarOutline, label: 'mob.G_Planning', open: () => open('PlanningPanel') },
  _RISO: { get icon() { return Desk_scegliIconaRisorse(setting('RIIDK')); }, label: 'mob.G_Risorse', open: () => open('risorsePanel', {}) },
  _ACCO: { icon: idCardOutline, label: 'mob.Cohv_Accoglienza', open: () => open('idWebViewPage') },
  _COHV: { icon: readerOutline, label: 'mob.G_Contratti', open: withContractData(() => open('idContrattiHlvPanel', {})) },
  LISHV: {
    icon: pricetagsOutline, label: 'mob.Cohv_ListinoDisponibilita', open: withContractData(() => open('idListiniHlvPanel')), isActive: isAttivoContrattiHlv,
  },
  PELSO: { icon: trendingUpOutline, label: 'mob.G_Budget', open: () => idExt_OpenBudget(db), isActive: hasBudgets },
  _QUES: { icon: clipboardOutline, label: 'mob.G_Questionari', open: () => open('questionariMainPanel') },
  _CONS: { icon: timerOutline, label: 'mob.G_Consuntivo', open: () => open('attivitaList', {}) },
  _CAAL: { icon: cloudUploadOutline, label: 'mob.G_CaricaAllegati', open: () => open('caricaAllegati') },
  INCAS: { icon: cashOutline, label: 'mob.G_Incassi', open: () => idExt_OpenIncassiSogg(db), isActive: collectsPayments },
};

/** The codes of the current company's tiles. */
export const activeTiles = (): string[] =>
  Object.entries(tiles).filter(([code, { isActive }]) => (isActive ? isActive() : company.value.modules.includes(code))).map(([code]) => code);
