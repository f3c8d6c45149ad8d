// Work that is done one after the other.
export type Queue = <T>(work: () => Promise<T>) => Promise<T>;

/** Makes a queue: `const inTurn = queue(); await inTurn(() => send(notes));` */
export function queue(): Queue {
  const inTurn = queues();
  return (work) => inTurn('', work);
}

export type Queues = <T>(key: string, work: () => Promise<T>) => Promise<T>;

/** Makes a queue for each key: `const inTurn = queues(); await inTurn(path, () => read(path));` */
export function queues(): Queues {
  const last = new Map<string, Promise<unknown>>();
  return (key, work) => {
    const result = Promise.resolve(last.get(key)).then(work);
    const end: Promise<unknown> = result.catch(() => {}).then(() => {
      if (last.get(key) === end) last.delete(key);
    });
    last.set(key, end);
    return result;
  };
}

/** Makes queues that belong to a database, so that nobody waits for work on another one: `const inTurn = ownQueues(); await inTurn(db, path, () => read(path));` */
export function ownQueues(): <T>(owner: object, key: string | number, work: () => Promise<T>) => Promise<T> {
  const all = new WeakMap<object, Queues>();
  return (owner, key, work) => {
    const inTurn = all.get(owner) ?? queues();
    all.set(owner, inTurn);
    return inTurn(String(key), work);
  };
}
