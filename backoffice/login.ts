// Who may ask: user "demo", password "demo".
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

/** A new pair of tokens. It ends the one before when it is used: until then its answer may have been lost. */
export function newTokens(uuid: string, origin: Origin) {
  const pair = ++accounts(uuid).issued;
  const token = (use: Use) => `${use}+${origin}+${pair}/${uuid}=`; // signs that an address must encode
  return { accessToken: token('access'), refreshToken: token('refresh') };
}

/** The device and origin of a token, unless it has ended. Those from before a restart of the server are still good. */
export function readToken(token: string, wanted: Use): { uuid: string; origin: Origin } | undefined {
  const [, use, origin, number, uuid = ''] = /^(\w+)\+(\w+)\+(\d+)\/(.*)=$/.exec(token) ?? [];
  const [account, pair] = [accounts(uuid), Number(number)];
  if (use !== wanted || pair < account.used) return undefined;
  account.used = pair;
  account.issued = Math.max(account.issued, pair);
  return { uuid, origin: origin as Origin };
}
