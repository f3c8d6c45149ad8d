import { Capacitor } from '@capacitor/core';
import { beforeEach, expect, test, vi } from 'vitest';

type Hear = (event: object) => void;

/** A phone that keeps an event until there is a listener, and reports the end of each reading. */
const phone = vi.hoisted(() => {
  const listeners = new Map<string, Hear>();
  const kept = new Map<string, object>();
  const tell = (name: string, event: object): void => {
    const hear = listeners.get(name);
    if (hear) hear(event);
    else kept.set(name, event);
  };
  return {
    tell,
    startScanning: async () => {},
    stopScanning: async () => tell('nfcSessionEnd', {}),
    addListener: async (name: string, hear: Hear) => {
      listeners.set(name, hear);
      if (kept.has(name)) hear(kept.get(name)!);
      return { remove: async () => listeners.delete(name) };
    },
  };
});
vi.mock('@capgo/capacitor-nfc', () => ({ CapacitorNfc: phone }));

beforeEach(() => { vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true); });

test('tags are read all the time on Android only, because iOS shows a panel for each', async () => {
  const { readsAlways } = await import('./nfc.ts');
  const platform = vi.spyOn(Capacitor, 'getPlatform');
  expect(['android', 'ios', 'web'].filter((name) => { platform.mockReturnValue(name); return readsAlways(); })).toEqual(['android']);
});

test('the end of one reading does not end the next', async () => {
  const { readTags } = await import('./nfc.ts');
  const [read, closed] = [vi.fn<() => void>(), vi.fn<() => void>()];
  for (const id of [1, 2]) {
    const stop = await readTags(read, closed);
    phone.tell('nfcEvent', { tag: { id: [id] } });
    await stop();
  }
  expect([read.mock.calls, closed.mock.calls]).toEqual([[[{ id: [1] }], [{ id: [2] }]], []]);
});

test('a screen that asks for a tag gets it before those who wait for any tag, and these go on afterwards', async () => {
  const { readTags } = await import('./nfc.ts');
  const heard: string[] = [];
  await readTags(({ id }) => heard.push(`any ${id![0]}`));
  const stop = await readTags(({ id }) => heard.push(`screen ${id![0]}`));
  phone.tell('nfcEvent', { tag: { id: [1] } });
  await stop();
  phone.tell('nfcEvent', { tag: { id: [2] } });
  expect(heard).toEqual(['screen 1', 'any 2']);
});
