/** Makes sure that work is not done twice at the same time: a second caller waits for the running work and gets its result. */
export function joined<A extends unknown[], T>(work: (...args: A) => Promise<T>): (...args: A) => Promise<T> {
  let running: Promise<T> | undefined;
  return (...args) => (running ??= work(...args).finally(() => { running = undefined; }));
}
