// NFC tags that the user reads with the device.
import { getOsType } from '#device/identity.ts';
import { readsAlways, readTags, type RawTag } from '#device/nfc.ts';
import { find, open } from '#ui/stack.ts';
import { setting } from './company/company.ts';
import { isAttivoConsuntiv, isAttivoPlanning } from './company/modules.ts';
import { getSyncRunning } from './synchronising.ts';

export interface NfcTag {
  /** The tag's own id in hexadecimal digits. iOS doesn't provide it: there it is the payload. */
  readonly udid: string;
  /** The text that was written on the tag. */
  readonly payload: string;
}

/** Reads the content of a tag. Its text follows three bytes about the language. */
export function elaboraTagNfcLetto({ id = [], ndefMessage }: RawTag, system = getOsType()): NfcTag {
  const payload = new TextDecoder().decode(new Uint8Array(ndefMessage?.[0]?.payload.slice(3) ?? []));
  const hex = id.map((byte) => byte.toString(16).padStart(2, '0')).join('');
  return { udid: system === 'IOS' ? payload : hex, payload };
}

/** Waits for one tag. The result is undefined when the user cancels. iOS shows a panel of its own. */
export const getNfc = (): Promise<NfcTag | undefined> => (getOsType() === 'IOS' ? scan() : open('NfcPanel'));

async function scan(): Promise<NfcTag | undefined> {
  let tell!: (tag?: RawTag) => void;
  const read = new Promise<RawTag | undefined>((resolve) => { tell = resolve; });
  const stop = await readTags(tell, () => tell());
  const tag = await read;
  await stop();
  return tag && elaboraTagNfcLetto(tag);
}

/** Whether the current company uses tags to start and stop activities. */
const idDev_isAutoNfcAbilitato = (): boolean => isAttivoConsuntiv() && isAttivoPlanning() && setting('RFIDB') === 'S' && readsAlways();

/** Screens that a tag doesn't interrupt. */
const busy = [
  'mainSettings', 'SyncGeneralePanel', 'idSyncDetail', 'idSyncPerSogPanel', 'attivitaPanel', 'attivitaInsT', 'attivitaInsR', 'PlanningDetailPanel',
] as const;

/** Hands over the tags that no screen asks for. One that is read while the app starts is handed over when it has started. */
export async function followTags(started: Promise<unknown>, handle: (tag: NfcTag) => Promise<unknown>): Promise<void> {
  if (!readsAlways()) return; // iOS would show its panel
  let latest: RawTag | undefined;
  await readTags(async (tag) => {
    latest = tag;
    await started;
    const isFree = !getSyncRunning() && !busy.some((id) => find(id));
    if (tag === latest && isFree && idDev_isAutoNfcAbilitato()) await handle(elaboraTagNfcLetto(tag));
  });
}
