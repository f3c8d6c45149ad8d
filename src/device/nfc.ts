// The reader of NFC tags. A desktop browser has none.
import { Capacitor } from '@capacitor/core';
import { CapacitorNfc, type NfcTag } from '@capgo/capacitor-nfc';

/** A tag as the reader gives it: its id and the records on it, in bytes. */
export type RawTag = Pick<NfcTag, 'id' | 'ndefMessage'>;

/** Whether the device has a reader, switched on or not. */
export const hasNfc = async (): Promise<boolean> => (await CapacitorNfc.getStatus()).status !== 'NO_NFC';

interface Reader { read(tag: RawTag): void; closed(): void }

/** The current reader of tags. */
let reader: Reader | undefined;

if (Capacitor.isNativePlatform()) { // these listeners stay: without one, the plugin would keep the end of a reading and report it to the next reader
  void CapacitorNfc.addListener('nfcEvent', ({ tag }) => reader?.read(tag));
  void CapacitorNfc.addListener('nfcSessionEnd', () => reader?.closed());
}

/**
 * Calls `read` for every tag that is held to the device, until the returned function is called. iOS shows a panel of its own for one tag, and `closed` is
 * called when the user closes it without a tag.
 */
export async function readTags(read: (tag: RawTag) => void, closed = () => {}): Promise<() => Promise<void>> {
  if (!Capacitor.isNativePlatform()) return async () => {};
  reader = { read, closed };
  await CapacitorNfc.startScanning();
  return async () => {
    reader = undefined;
    await CapacitorNfc.stopScanning();
  };
}
