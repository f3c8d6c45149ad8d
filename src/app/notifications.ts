// The notifications that the server sends.
import { shared } from '#base/shared.ts';
import { text, type TextKey } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { idDocumentazione_Open, openComTComR } from '#core/server/pages.ts';
import type { Sql } from '#database/database.ts';
import { db } from '#database/db.ts';
import { vibrate } from '#device/app.ts';
import { askForPush, registerPush, type PushMessage } from '#device/push.ts';
import { attempt } from '#ui/act.ts';
import { masked } from '#ui/mask.ts';

/** The data of a notification, with the server's names. */
type Data = Readonly<Record<string, any>>;

interface Area {
  readonly label?: TextKey;
  /** Whether it opens without a tap, even while the user is busy. */
  readonly atOnce?: true;
  open?(data: Data): Promise<unknown> | undefined;
}

/** A module with notifications has a line here. */
const areas: Readonly<Record<string, Area>> = {
  ALL: { label: 'mob.Not_AreaGenerale' },
  DOCZ: { label: 'mob.Not_AreaDocumentaz', open: ({ link }) => link && idDocumentazione_Open(db, link) },
  PLA: {
    atOnce: true,
    async open({ id_eve, idDitta }) {
      const { apriDettaglioEvento } = await import('./subsystems.ts');
      await apriDettaglioEvento(db, { idEve: id_eve, visual: 2, ditta: idDitta });
    },
  },
  PRA: {
    label: 'mob.Not_AreaPratiche',
    async open({ idDitta, idPraticaT }) {
      const { openNotifiedCase } = await import('./subsystems.ts');
      if (idDitta && idPraticaT) await openNotifiedCase(db, Number(idPraticaT), Number(idDitta));
    },
  },
  CMNZ: { atOnce: true, open: ({ idComunicazioniT, idComunicazioniR }) => openComTComR(db, idComunicazioniT, idComunicazioniR) },
};

export const areaOf = ({ additionalData: { area } }: PushMessage): Area => areas[String(area).toUpperCase()] ?? {};

/** The notification at the top of the screen. */
export const banner = shared<PushMessage | null>(null);

/** Registers the device if the user allows notifications. This must happen after the start, because a notification may open a screen. */
export async function permessiPush(db: Sql): Promise<void> {
  const tellServer = (regid: string): Promise<unknown> => callServer(db, 'res/mobile/RestMobile/getRegId', { regid }, 'resregid')
    .catch((error: Error) => console.warn(`ERRORE -  CHIAMATA REGISTRAZIONE - ${error.message}`));
  if (await askForPush()) await registerPush(tellServer, arrived);
}

function arrived(message: PushMessage): void {
  const { foreground } = message.additionalData;
  if (foreground) announce(message);
  if (!foreground || areaOf(message).atOnce) openNotified(message);
}

function announce(message: PushMessage): void {
  banner.value = message;
  vibrate(2000);
  setTimeout(() => { if (banner.value === message) banner.value = null; }, 7000);
}

/** Opens what a notification is about. This doesn't wait for other work, because the user taps a notification only once. */
export function openNotified(message: PushMessage): void {
  void attempt(() => masked(text('mob.Load_Loading'), async () => areaOf(message).open?.(message.additionalData)));
}
