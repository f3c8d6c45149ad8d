import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { logIn } from '../../../test/log-in.ts';
import { sendForm } from './forms.ts';
import { accessToken, legacyToken } from './tokens.ts';

let db: Database;
beforeEach(async () => { db = await memoryDatabase(); });

const send = () => sendForm(db, 'res/mobile/DocumentiApp/uploadDocumentoFirmato', {
  aziende: 1, file: new Blob(['signed'], { type: 'application/pdf' }), fields: { filename: 'perché.pdf', desc: '', area_allegato: 3, id_testa: 901 },
});

/** Answers with these texts or statuses, one after the other, and notes the forms that are sent. */
function answering(...answers: readonly (string | number)[]): { forms: FormData[]; tokens: (string | null)[] } {
  const [forms, tokens, real]: [FormData[], (string | null)[], typeof fetch] = [[], [], fetch];
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (!(init.body instanceof FormData)) return real(url, init);
    tokens.push(new Headers(init.headers).get('authorization'));
    const answer = answers[forms.push(init.body) - 1]!;
    return typeof answer === 'string' ? new Response(answer) : new Response(null, { status: answer });
  });
  return { forms, tokens };
}

test.each(['LOGIN_ERROR', 401])('a file is sent again with a new token after the answer %s, but only once', async (refusal) => {
  await logIn(db);
  const before = accessToken.value;
  const { forms, tokens } = answering(refusal, 'Too large', refusal, refusal);
  expect(await send()).toBe('Too large');
  expect(tokens).toEqual([`Bearer ${before}`, `Bearer ${accessToken.value}`]);
  expect([...forms[1]!.keys()]).toEqual(['file', 'filename', 'desc', 'area_allegato', 'id_testa', 'docIn']);
  expect([forms[1]!.get('filename'), (forms[1]!.get('file') as File).type]).toEqual(['perché.pdf', 'application/pdf']);
  expect(await send()).toBe('LOGIN_ERROR');
});

test('without a token the form contains the name and the digest of the user; when the password has changed, the user is asked for it', async () => {
  await logIn(db);
  [accessToken.value, legacyToken.value] = ['', 'demo|||digest'];
  const { forms, tokens } = answering('OK', 'LOGIN_ERROR');
  expect([await send(), tokens]).toEqual(['OK', [null]]);
  expect(JSON.parse(forms[0]!.get('docIn') as string).docIn[0]).toMatchObject({ aziende: 1, mytoken: 'demo|||digest' });
  await expect(send()).rejects.toThrow(text('mob.G_PasswordAgain'));
});

test.each(['', 'O', '[{"id_allegato":7'])('the beginning of an answer, "%s", is no refusal', async (answer) => {
  await logIn(db);
  answering(answer);
  await expect(send()).rejects.toMatchObject({ status: 0 });
});

test.each([['lost', 0], ['missing', 404]] as const)('with the switch %s it is a failure', async (trouble, status) => {
  await logIn(db, trouble);
  await expect(send()).rejects.toMatchObject({ status });
});
