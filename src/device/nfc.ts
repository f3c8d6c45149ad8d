// The reader of NFC tags. A desktop browser has none.
import { Capacitor } from '@capacitor/core';
import { CapacitorNfc, type NfcTag } from '@capgo/capacitor-nfc';

/** A tag as the reader gives it: its id and the records on it, in bytes. */
export type RawTag = Pick<NfcTag, 'id' | 'ndefMessage'>;

/** Whether the device has a reader, switched on or not. */
export const hasNfc = async (): Promise<boolean> => (await CapacitorNfc.getStatus()).status !== 'NO_NFC';

/**
 * Hands over every tag that is held to the device, until the answer is called. On iOS the system shows its own sheet for one tag; `closed` is called when
 * the user closes it without one.
 */
export async function readTags(read: (tag: RawTag) => void, closed = () => {}): Promise<() => Promise<void>> {
  if (!Capacitor.isNativePlatform()) return async () => {};
  const listeners = await Promise.all([
    CapacitorNfc.addListener('nfcEvent', ({ tag }) => read(tag)),
    CapacitorNfc.addListener('nfcSessionEnd', closed),
  ]);
  const stop = async (): Promise<void> => {
    await Promise.all(listeners.map((listener) => listener.remove()));
    await CapacitorNfc.stopScanning();
  };
  await CapacitorNfc.startScanning().catch(async (error) => { await stop(); throw error; });
  return stop;
}
