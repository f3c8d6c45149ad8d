/** Whoever asks for the work while it is under way waits for its end, and it is done once. */
export function joined<A extends unknown[], T>(work: (...args: A) => Promise<T>): (...args: A) => Promise<T> {
  let running: Promise<T> | undefined;
  return (...args) => (running ??= work(...args).finally(() => { running = undefined; }));
}
