// The demo data is made from a seed number. It is the same at every start, and each record is made without the others, so that a small block is fast.
const SEED = 1871;

/** Values that look random: `new Random('customer', 7)` gives the same ones every time. */
export class Random {
  private state: number;

  constructor(...key: readonly (string | number)[]) {
    this.state = new TextEncoder().encode(key.join('/')).reduce((hash, byte) => Math.imul(hash ^ byte, 16777619), SEED);
  }

  /** A whole number from 0 up to, but not including, `end`. */
  below(end: number): number {
    this.state = (this.state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return Math.floor(((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32 * end);
  }

  of<T>(values: readonly T[]): T {
    return values[this.below(values.length)]!;
  }
}
