// The login and the tokens. The user is "demo", with the password "demo".
import { createHash } from 'node:crypto';
import { perDevice } from './call.ts';

export const digest = (password: string): string => createHash('md5').update(password).digest('hex');

const accounts = perDevice(() => ({ user: 'demo', digest: digest('demo'), issued: 0, used: 0 }));

export function isPassword(uuid: string, user: string, given: string): boolean {
  const account = accounts(uuid);
  return user === account.user && given === account.digest;
}

export function changePassword(uuid: string, password: string): void {
  accounts(uuid).digest = digest(password);
}

type Use = 'access' | 'refresh';
type Origin = 'login' | 'renewal';

/** Creates a new pair of tokens. The old pair is valid until the new one is used for the first time, because the answer may get lost. */
export function newTokens(uuid: string, origin: Origin) {
  const pair = ++accounts(uuid).issued;
  const token = (use: Use) => `${use}+${origin}+${pair}/${uuid}=`; // with characters that must be encoded in an address
  return { accessToken: token('access'), refreshToken: token('refresh') };
}

/** The device and origin of a token, if it is valid. Tokens from before a restart of the server stay valid. */
export function readToken(token: string, wanted: Use): { uuid: string; origin: Origin } | undefined {
  const [, use, origin, number, uuid = ''] = /^(\w+)\+(\w+)\+(\d+)\/(.*)=$/.exec(token) ?? [];
  const [account, pair] = [accounts(uuid), Number(number)];
  if (use !== wanted || pair < account.used) return undefined;
  account.used = pair;
  account.issued = Math.max(account.issued, pair);
  return { uuid, origin: origin as Origin };
}
