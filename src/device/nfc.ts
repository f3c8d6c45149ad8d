// The reader of NFC tags. A desktop browser has none.
import { Capacitor } from '@capacitor/core';
import { CapacitorNfc, type NfcTag } from '@capgo/capacitor-nfc';

/** A tag as the reader gives it: its id and the records on it, in bytes. */
export type RawTag = Pick<NfcTag, 'id' | 'ndefMessage'>;

/** Whether the device has a reader, switched on or not. */
export const hasNfc = async (): Promise<boolean> => (await CapacitorNfc.getStatus()).status !== 'NO_NFC';

interface Reader { read(tag: RawTag): void; closed(): void }

/** Who reads at the moment. */
let reader: Reader | undefined;

if (Capacitor.isNativePlatform()) { // for good: what nobody hears, as the end of a reading, would be told to the next one who listens
  void CapacitorNfc.addListener('nfcEvent', ({ tag }) => reader?.read(tag));
  void CapacitorNfc.addListener('nfcSessionEnd', () => reader?.closed());
}

/**
 * Hands over every tag that is held to the device, until the answer is called. On iOS the system shows its own sheet for one tag; `closed` is called when
 * the user closes it without one.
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
