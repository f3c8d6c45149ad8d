// The tiles of the desktop. A module gets its tile with a line here.
import { barChartOutline, businessOutline, cashOutline, trendingUpOutline } from 'ionicons/icons';
import type { TextKey } from '#base/texts.ts';
import { company, isUnaSolaDittaAbilitata, setting } from '#core/company.ts';
import { getWhoami, isAttivoGrafici } from '#core/modules.ts';
import { idExt_OpenBudget, idExt_OpenIncassiSogg, idGrafici_Open } from '#core/server-pages.ts';
import { db } from '#database/db.ts';
import { create_lista_aziende } from './company-choice.ts';

interface Tile {
  readonly icon: string;
  readonly label: TextKey;
  open(): Promise<unknown>;
  /** When the tile is there; else it is when the company uses the module of its code. */
  isActive?(): boolean;
}

/** By code, in the order in which new ones are placed. */
export const tiles: Readonly<Record<string, Tile>> = {
  DITTE: { icon: businessOutline, label: 'mob.G_Companies', open: () => create_lista_aziende(db), isActive: () => !isUnaSolaDittaAbilitata() },
  _GRAF: { icon: barChartOutline, label: 'mob.G_Grafici', open: () => idGrafici_Open(db), isActive: isAttivoGrafici },
  PELSO: { icon: trendingUpOutline, label: 'mob.G_Budget', open: () => idExt_OpenBudget(db), isActive: () => getWhoami() === 'PELSO' },
  INCAS: { icon: cashOutline, label: 'mob.G_Incassi', open: () => idExt_OpenIncassiSogg(db), isActive: () => !['', 'N'].includes(setting('GINCA')) },
};

/** The codes of the current company's tiles. */
export const activeTiles = (): string[] =>
  Object.entries(tiles).filter(([code, { isActive }]) => (isActive ? isActive() : company.value.modules.includes(code))).map(([code]) => code);
