// The notifications that the server sends.
import { asNumber, asSent, asText, recordOf, type Read } from '#base/reading.ts';
import { shared } from '#base/shared.ts';
import { text, type TextKey } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { idDocumentazione_Open, openComTComR } from '#core/server/pages.ts';
import { readSent } from '#core/server/unreadable.ts';
import type { Sql } from '#database/database.ts';
import { db } from '#database/db.ts';
import { vibrate } from '#device/app.ts';
import { askForPush, registerPush, type PushMessage } from '#device/push.ts';
import { attempt } from '#ui/act.ts';
import { masked } from '#ui/mask.ts';

/** What a notification is about. */
const subject = recordOf({
  idDitta: asNumber,
  /** The place in the library that it leads to. */
  link: asText,
  id_eve: asNumber,
  idPraticaT: asNumber,
  idComunicazioniT: asNumber,
  idComunicazioniR: asNumber,
});

interface Area {
  readonly label?: TextKey;
  /** Whether it opens without a tap, even while the user is busy. */
  readonly atOnce?: true;
  open?(about: Read<typeof subject>): Promise<unknown> | undefined;
}

/** A module with notifications has a line here. */
const areas: Readonly<Record<string, Area>> = {
  ALL: { label: 'mob.Not_AreaGenerale' },
  DOCZ: { label: 'mob.Not_AreaDocumentaz', open: ({ link }) => (link ? idDocumentazione_Open(db, link) : undefined) },
  PLA: {
    atOnce: true,
    async open({ id_eve, idDitta }) {
      const { openNotifiedEvent } = await import('./subsystems.ts');
      if (id_eve) await openNotifiedEvent(db, id_eve, idDitta);
    },
  },
  PRA: {
    label: 'mob.Not_AreaPratiche',
    async open({ idDitta, idPraticaT }) {
      const { openNotifiedCase } = await import('./subsystems.ts');
      if (idDitta && idPraticaT) await openNotifiedCase(db, idPraticaT, idDitta);
    },
  },
  CMNZ: { atOnce: true, open: ({ idComunicazioniT: id, idComunicazioniR: row }) => (id ? openComTComR(db, id, row) : undefined) },
};

export const areaOf = ({ additionalData: { area } }: PushMessage): Area => areas[String(area).toUpperCase()] ?? {};

/** The notification at the top of the screen. */
export const banner = shared<PushMessage | null>(null);

/** Registers the device if the user allows notifications. This must happen after the start, because a notification may open a screen. */
export async function permessiPush(db: Sql): Promise<void> {
  const tellServer = (regid: string): Promise<unknown> => callServer(db, 'res/mobile/RestMobile/getRegId', { regid }, 'resregid', asSent)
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
  void attempt(() => masked(text('mob.Load_Loading'), async () => areaOf(message).open?.(readSent(subject, message.additionalData, 'notification') ?? {})));
}
