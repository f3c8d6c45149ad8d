// The tiles of a person in the address book, one for each module that shows something about it. A module joins with a line here.
import { barChartOutline, cashOutline, documentTextOutline, folderOpenOutline, homeOutline, idCardOutline, imagesOutline, mapOutline, readerOutline, syncOutline, trendingUpOutline, walletOutline } from 'ionicons/icons';
import type { TextKey } from '#base/texts.ts';
import { openForSubject } from '#catalogue/open.ts';
import { collectsPayments, hasBudgets, hasDocuments, isAttivoCatalogo, isAttivoContrattiHlv, isAttivoGiriVisite, isAttivoGrafici, isAttivoPratiche, requireContractData } from '#core/company/modules.ts';
import { idExt_OpenBudget, idExt_OpenGraficiSogg, idExt_OpenIncassiSogg } from '#core/server/pages.ts';
import { db } from '#database/db.ts';
import { open } from '#ui/stack.ts';
import { infoComm } from '../../opened.ts';
import { idOf } from '../../person.ts';
import { isHuman, isNew, nameLines } from '../../rules/person-text.ts';
import { hasDeadlines } from '../../stored-deadlines.ts';
import type { SubjectData } from '../../subject.ts';

/**
 * The panel calls open only for a tile whose isFor has said yes, and open relies on that where it
 * asserts an id or a type. Both are taken out of the object before they are called, so neither may
 * use this.
 */
interface SubjectTile {
  readonly icon: string;
  /**
   * A key and not the text itself: it is looked up when the tile is drawn, so this table, which is
   * built once, fits whatever language is set.
   */
  readonly label: TextKey;
  /** Whether a subject has the tile. Contact persons and users have only the card. */
  isFor(subject: SubjectData): boolean;
  open(subject: SubjectData): Promise<unknown>;
}

/**
 * Type S alone is not enough, since suppliers have it too, with F in tp_sog. Payments and visit
 * rounds are for customers only, while a budget needs no more than type S.
 */
const isCustomer = ({ tipo, tp_sog }: SubjectData): boolean => tipo === 'S' && tp_sog === 'C';

/** By their codes, in the order in which they are shown. */
const tiles: Readonly<Record<string, SubjectTile>> = {
  scheda: { icon: idCardOutline, label: 'mob.CD_Title', isFor: () => true, open: () => open('idCardDetail') },
  cataloghi: { icon: imagesOutline, label: 'mob.G_Cata', isFor: isAttivoCatalogo, open: (subject) => openForSubject(db, { subject, terms: infoComm.value! }) },
  pratiche: {
    icon: folderOpenOutline, label: 'mob.G_Pratiche', isFor: isAttivoPratiche,
    // The cast holds because contact persons and users never get this tile. The panel receives
    // only the first of the name lines.
    open: (who) => open('pratichePanel', { subject: { tipo: who.tipo as 'S' | 'P', id: idOf(who), name: nameLines(who)[0] } }),
  },
  documenti: { icon: documentTextOutline, label: 'mob.G_Documenti', isFor: hasDocuments, open: (who) => open('documentDetail', who) },
  scadenze: { icon: walletOutline, label: 'mob.DL_Title', isFor: hasDeadlines, open: (who) => open('idDeadLinesDetail', who) },
  incassi: { icon: cashOutline, label: 'mob.G_Incassi', isFor: (who) => isCustomer(who) && collectsPayments(), open: (who) => idExt_OpenIncassiSogg(db, who.id_sogg!) },
  budget: { icon: trendingUpOutline, label: 'mob.G_Budget', isFor: (who) => who.tipo === 'S' && hasBudgets(), open: (who) => idExt_OpenBudget(db, who.id_sogg!) },
  grafici: {
    icon: barChartOutline, label: 'mob.G_Grafici', isFor: ({ tp_sog }) => Boolean(tp_sog) && isAttivoGrafici(),
    // isFor has made sure of tp_sog, and id_sogg is taken to come with it. A prospect without
    // tp_sog has no charts.
    open: ({ id_sogg, tp_sog }) => idExt_OpenGraficiSogg(db, id_sogg!, tp_sog!),
  },
  girovisite: {
    icon: mapOutline, label: 'mob.G_GiroVisite', isFor: (who) => isCustomer(who) && isAttivoGiriVisite(), open: (who) => open('giroVisiteSoggettoPanel', who),
  },
  contrattiHlv: {
    icon: readerOutline, label: 'mob.G_Contratti', isFor: isAttivoContrattiHlv,
    async open(who) {
      // Stands before open, so that the panel stays closed if this throws. The method is async, so
      // the error reaches the caller as a rejected promise, like the failures of the other tiles
      // that open a screen.
      requireContractData();
      await open('idContrattiHlvPanel', { holder: { tipo: who.tipo as 'S' | 'P', id: idOf(who), name: nameLines(who)[0] } });
    },
  },
  proprietaHlv: {
    icon: homeOutline, label: 'mob.G_Proprieta', isFor: ({ tipo }) => tipo === 'S' && isAttivoContrattiHlv(),
    // Opens with the whole subject, while the contracts above take a holder made of type, id and
    // name. No cast is needed here, and isFor admits only type S, so prospects have the contracts
    // but not this tile.
    async open(who) {
      requireContractData();
      await open('idProprietaContrHlv', who);
    },
  },
  sincronizza: { icon: syncOutline, label: 'mob.G_Syncro', isFor: (who) => !isNew(who), open: () => open('idSyncPerSogPanel') },
};

/** The tiles of a person. */
export const tilesOf = (subject: SubjectData): [code: string, SubjectTile][] =>
  Object.entries(tiles).filter(([code, { isFor }]) => (code === 'scheda' || !isHuman(subject)) && isFor(subject));
