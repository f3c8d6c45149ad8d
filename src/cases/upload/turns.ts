/** The last upload that was asked for. */
let last: Promise<unknown> = Promise.resolve();

/** Uploads one after the other: a synchronisation and a case that is being opened would send the same notes twice. */
export function inTurn<T>(upload: () => Promise<T>): Promise<T> {
  const result = last.then(upload);
  last = result.catch(() => {});
  return result;
}
