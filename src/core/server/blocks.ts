import type { TextKey } from '#base/texts.ts';
import { counted } from '#ui/progress-bars.ts';

interface Blocks<T, Reply> {
  /** The text of the progress bar. */
  readonly label: TextKey;
  readonly items: readonly T[];
  /** The number of items in one request. */
  readonly size: number;
  /** The number of requests that run at the same time. More than one helps if the server needs longer for an answer than its transfer takes. */
  readonly atOnce?: number;
  ask(block: readonly T[]): Promise<Reply>;
  store(reply: Reply, block: readonly T[]): Promise<void>;
}

export const cut = <T>(items: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, i) => items.slice(i * size, (i + 1) * size));

/** Downloads items in blocks and stores these in their order. While one block is being stored, the next one is already requested. */
export async function inBlocks<T, Reply>({ label, items, size, atOnce = 1, ask, store }: Blocks<T, Reply>): Promise<void> {
  const blocks = cut(items, size);
  const askFor = (block: readonly T[]): Promise<Reply> => {
    const reply = ask(block);
    reply.catch(() => {}); // nobody waits for it if an earlier block can't be stored
    return reply;
  };
  await counted(label, blocks.length, async (done) => {
    const replies = blocks.slice(0, atOnce).map(askFor);
    for (const [i, block] of blocks.entries()) {
      const reply = await replies.shift()!;
      const next = blocks[i + atOnce];
      if (next) replies.push(askFor(next));
      await store(reply, block);
      done();
    }
  });
}
