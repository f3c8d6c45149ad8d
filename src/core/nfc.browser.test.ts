import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from './company/company.ts';
import { elaboraTagNfcLetto, followTags, getNfc, type NfcTag } from './nfc.ts';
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

test('a tag is handled when the app has started, unless a screen asks for it or must not be interrupted', async () => {
  const address = location.href;
  history.replaceState(null, '', '?nfc');
  const hold = async (detail: string): Promise<void> => {
    dispatchEvent(new CustomEvent('tag', { detail }));
    await new Promise((resolve) => { setTimeout(resolve, 50); });
  };
  company.value = { ...company.value, modules: ['_CONS', '_PLAN'], settings: { RFIDB: 'S' } };
  const handled: string[] = [];
  let start!: (value?: unknown) => void;
  await followTags(new Promise((resolve) => { start = resolve; }), async ({ udid }) => handled.push(udid));
  await hold('01');
  await hold('02');
  expect(handled).toEqual([]);
  start();
  const asked = getNfc();
  await expect.element(page.getByText(text('mob.Att_ProntoScansione'))).toBeVisible();
  await hold('03');
  expect((await asked)?.udid).toBe('03');
  const settings = document.body.appendChild(document.createElement('div'));
  settings.id = 'mainSettings';
  await hold('04');
  settings.remove();
  await hold('05');
  expect(handled).toEqual(['02', '05']);
  history.replaceState(null, '', address);
});
