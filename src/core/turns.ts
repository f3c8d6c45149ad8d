export type Queue = <T>(work: () => Promise<T>) => Promise<T>;

/** Makes a queue, in which work is done one after the other: `const inTurn = queue(); await inTurn(() => send(notes));` */
export function queue(): Queue {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  };
}
