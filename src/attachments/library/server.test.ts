import { expect, test, vi } from 'vitest';
import { memoryDatabase } from '#database/memory.ts';
import { logInTo } from '../../../test/log-in.ts';
import { caricaDocz, openEntry } from './server.ts';

test('a document opens in the language that the user taps, and a message without a document in any case', async () => {
  const open = vi.fn<(url: string) => void>();
  vi.stubGlobal('open', open);
  const db = await memoryDatabase();
  await logInTo(db, 1);
  const { entries } = await caricaDocz(db);
  for (const [title, language] of [['Listino ricambi'], ['Listino ricambi', 'EN'], ['Nuovi orari del centralino'], ['Nuovi orari del centralino', 'IT']] as const) {
    await openEntry(db, entries.find(({ titolo }) => titolo === title)!, language);
  }
  const opened = open.mock.calls.map(([url]) => new URL(url).searchParams);
  expect(opened.map((page) => [page.get('extId'), page.get('idLingua')])).toEqual([
    ['appDocumentazione', 'IT'], ['appDocumentazione', 'EN'], ['appComunicazioni', null], ['appComunicazioni', null],
  ]);
});
