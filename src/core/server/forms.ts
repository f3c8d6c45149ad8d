// Sends files. Their forms are answered with a plain text, which is mostly "OK" or the reason for a refusal.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { getOsType } from '#device/identity.ts';
import { awake } from '#device/screen.ts';
import { withDevice } from './calls.ts';
import { idLogin_checkNewTokenOnServer } from './login.ts';
import { address, postForm, unanswered, type ServerError } from './request.ts';
import { accessToken, legacyToken, renew } from './tokens.ts';

interface Form {
  /** The company that the file is for. */
  readonly aziende: number;
  readonly file?: Blob;
  readonly fields: Readonly<Record<string, string | number>>;
}

const REFUSED = 'LOGIN_ERROR';

/** The largest file in KB that can be sent. A phone takes five times its size of memory, and would end the app. */
export const largestFile = (): number => (getOsType() ? 100_000 : Infinity);

/** Whether a text is only the beginning of an answer: nothing, "O", or half a list in JSON. It must not be taken for a refusal. */
function isBrokenOff(answer: string): boolean {
  if (!answer.startsWith('[')) return answer !== 'OK' && 'OK'.startsWith(answer);
  try {
    JSON.parse(answer);
    return false;
  } catch {
    return true;
  }
}

/** Sends some fields, mostly with a file, and returns the answer. A token that the server refuses is renewed once. */
export const sendForm = (db: Sql, path: string, form: Form): Promise<string> => awake(async () => {
  if (form.file && form.file.size > largestFile() * 1024) throw new Failure(text('mob.G_FileTroppoGrande'));
  await idLogin_checkNewTokenOnServer(db);
  const token = accessToken.value;
  const answer = await sendFormOnce(path, form);
  if (answer !== REFUSED) return answer;
  await renew(db, token);
  return sendFormOnce(path, form);
});

async function sendFormOnce(path: string, { aziende, file, fields }: Form): Promise<string> {
  const token = accessToken.value;
  const payload = withDevice({ aziende, ...!token && legacyToken.value && { mytoken: legacyToken.value } });
  const texts = Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value)]));
  try {
    const response = await postForm(address.value + path, { ...file && { file }, ...texts }, payload, token);
    const answer = await response.text().catch((error) => { throw unanswered(error); });
    if (isBrokenOff(answer)) throw unanswered();
    return answer;
  } catch (error) {
    if ((error as ServerError).status === 401) return REFUSED;
    throw error;
  }
}
