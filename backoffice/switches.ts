// Switches in the address change what the server does: /server/cut-off/… for every call, /server/cut-off=getDitteUtente/… for one.
// A call with an area can be named by it: /server/cut-off=classog/…
const switches = [
  'large', // the demo companies are large
  'slow', // a second passes before the answer, or a minute before that of a single call: /server/slow=getMagDisp/…
  'missing', // an older server, which doesn't know the call: 404
  'refused', // an error text instead of the answer
  'refused-again', // the same from the second request with this switch on
  'refused-later', // an error text in the second record
  'expired', // the access token of the login has expired, but a renewed one is valid
  'lost', // the call is carried out, but the answer gets lost
  'lost-once', // the answer gets lost the first time, and arrives the second time; then this begins anew
  'cut-off', // half an answer
  'behind', // its clock is an hour behind that of the device
  'fewer', // every tenth customer has left the address book, also 105; without the switch they come back
  'stricter', // from the second synchronisation of the contracts on they have lower discounts, and a payment code is missing
  'incremental', // from the second one on the catalogue of quotas contains changes only
  'smaller', // from the second one on the first room of each hotel is no longer in it
  'bare', // what is empty, 0 or "N" is left out of the records
  'zeros', // 0 stands for whatever is not set
  'otherwise', // numbers come as texts, and texts as numbers; codes end with a blank
  'talkative', // each record has members that the app does not know, and each list begins with a broken record and one that comes twice
  'without', // always with a name: this list, member or root is missing in the answers: /server/without=fineInfo/…
] as const;
type Name = (typeof switches)[number];
export type Switch = Exclude<Name, 'without'> | `${Name}=${string}`;

/** The address of the server with these switches on: `serverAddress(['slow', 'lost=putDoc'])`. */
export const serverAddress = (on: readonly Switch[] = [], origin = globalThis.location?.origin ?? 'http://localhost'): string =>
  new URL(['/server', ...on, ''].join('/'), origin).href;

export type Switches = ReturnType<typeof readAddress>;

/** Splits the address of a call into its path and the switches that are on for this call or its area. */
export function readAddress(address: string, area?: string) {
  const parts = new URL(address).pathname.split('/').slice(2);
  const start = parts.findIndex((part) => !switches.includes(part.split('=')[0] as Name));
  const [on, path] = [parts.slice(0, start), parts.slice(start)];
  const isOn = (name: Name): boolean => [name, `${name}=${path.at(-1)}`, `${name}=${area}`].some((part) => on.includes(part));
  return {
    path: path.join('/'), isOn,
    /** The address under which the device reaches the server. */
    address: address.slice(0, address.indexOf(path.join('/'), address.indexOf('/server/'))),
    without: on.filter((part) => part.startsWith('without=')).map((part) => part.slice('without='.length)),
    /** The milliseconds before the answer. */
    pause: isOn('slow') ? on.includes('slow') ? 1000 : 60_000 : 0,
    /** The milliseconds by which the server's clock is behind. */
    lag: isOn('behind') ? 3_600_000 : 0,
  };
}
