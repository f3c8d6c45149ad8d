import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { elaboraTagNfcLetto, getNfc, type NfcTag } from './nfc.ts';
import './screens/nfc-panel.ts';

const record = (content: string) => [{ tnf: 1, type: [84], id: [], payload: [...new TextEncoder().encode(content)] }];

test.each([
  ['its id and its text', 'Android', { id: [4, 162], ndefMessage: record('\u0002itA1') }, { udid: '04a2', payload: 'A1' }],
  ['its id, when nothing is written on it', 'Android', { id: [4, 162] }, { udid: '04a2', payload: '' }],
  ['its text as its id', 'IOS', { id: [4, 162], ndefMessage: record('\u0002itA1') }, { udid: 'A1', payload: 'A1' }],
] as const)('a tag gives %s on %s', (_, system, raw, tag) => {
  expect(elaboraTagNfcLetto({ ...raw, id: [...raw.id] }, system)).toEqual(tag);
});

test('a user who cancels the reading gets no tag', async () => {
  const told = vi.fn<(tag?: NfcTag) => void>();
  void getNfc().then(told);
  await page.getByRole('button', { name: text('mob.G_Annulla') }).click();
  await expect.poll(() => told.mock.calls).toEqual([[undefined]]);
});
