// What the server is to do otherwise stands in its address: /server/cut-off/… for every call, /server/cut-off=getDitteUtente/… for one.
const switches = [
  'large', // a company as large as they come
  'slow', // a second passes before the answer
  'missing', // an older server, which doesn't know the call: 404
  'refused', // an error text in the place of the answer
  'refused-later', // an error text in the second record
  'expired', // the access token of the login has expired; that of a renewal is good
  'lost', // the work is done, but the answer never arrives
  'cut-off', // half an answer
] as const;
type Name = (typeof switches)[number];
export type Switch = Name | `${Name}=${string}`;

/** The address of the server with these switches on: `serverAddress(['slow', 'lost=putDoc'])`. */
export const serverAddress = (on: readonly Switch[] = [], origin = globalThis.location?.origin ?? 'http://localhost'): string =>
  new URL(['/server', ...on, ''].join('/'), origin).href;

/** Takes an address apart: the path of the call, and which switches are on for it. */
export function readAddress(address: string): { path: string; isOn: (name: Name) => boolean } {
  const parts = new URL(address).pathname.split('/').slice(2);
  const start = parts.findIndex((part) => !switches.includes(part.split('=')[0] as Name));
  const [on, path] = [parts.slice(0, start), parts.slice(start)];
  return { path: path.join('/'), isOn: (name) => on.includes(name) || on.includes(`${name}=${path.at(-1)}`) };
}
