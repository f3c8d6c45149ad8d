// The reader of NFC tags. A desktop browser has none.
import { Capacitor } from '@capacitor/core';
import { CapacitorNfc, type NfcTag } from '@capgo/capacitor-nfc';

/** A tag as the reader gives it: its id and the records on it, in bytes. */
export type RawTag = Pick<NfcTag, 'id' | 'ndefMessage'>;

/** The app that is served with the stand-in server has a reader at the address `/?nfc`: `dispatchEvent(new CustomEvent('tag', { detail: '04A2' }))` holds a tag to it. */
const isDemo = (): boolean => Boolean(import.meta.env.DEMO) && !Capacitor.isNativePlatform() && new URLSearchParams(location.search).has('nfc');

/** Whether the device has a reader, switched on or not. */
export const hasNfc = async (): Promise<boolean> => isDemo() || (await CapacitorNfc.getStatus()).status !== 'NO_NFC';

/** Whether tags are read all the time. iOS reads one at a time, when a screen asks for it. */
export const readsAlways = (): boolean => isDemo() || Capacitor.getPlatform() === 'android';

interface Reader { read(tag: RawTag): void; closed(): void }

/** Who waits for tags. Only the latest gets them, and when it stops, the one before goes on. */
let readers: readonly Reader[] = [];

const hear = (tag: RawTag): void => readers.at(-1)?.read(tag);
const hearDemo = (event: Event): void =>
  hear({ id: ((event as CustomEvent<string>).detail.match(/../g) ?? []).map((byte) => Number.parseInt(byte, 16)) });

if (Capacitor.isNativePlatform()) { // these listeners stay: without one, the plugin would keep the end of a reading and report it to the next reader
  void CapacitorNfc.addListener('nfcEvent', ({ tag }) => hear(tag));
  void CapacitorNfc.addListener('nfcSessionEnd', () => readers.at(-1)?.closed());
  void CapacitorNfc.addListener('nfcStateChange', ({ enabled }) => { if (enabled && readers.length > 0) void scan(); });
}

/** Starts the reader. If it is switched off, it starts when the user switches it on. */
const scan = (): Promise<void> => CapacitorNfc.startScanning().catch(() => readers.at(-1)?.closed());

/**
 * Calls `read` for every tag that is held to the device, until the returned function is called. iOS shows a panel of its own for one tag, and `closed` is
 * called when the user closes it without a tag.
 */
export async function readTags(read: (tag: RawTag) => void, closed = () => {}): Promise<() => Promise<void>> {
  const reader = { read, closed };
  readers = [...readers, reader];
  if (isDemo()) addEventListener('tag', hearDemo);
  if (Capacitor.isNativePlatform()) await scan();
  return async () => {
    readers = readers.filter((other) => other !== reader);
    if (Capacitor.isNativePlatform() && readers.length === 0) await CapacitorNfc.stopScanning();
  };
}
