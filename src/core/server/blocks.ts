import type { TextKey } from '#base/texts.ts';
import { counted } from '#ui/progress-bars.ts';

interface Blocks<T, Reply> {
  /** What the progress bar says. */
  readonly label: TextKey;
  readonly items: readonly T[];
  /** How many items the server is asked for at once. */
  readonly size: number;
  /** How many blocks are on their way at the same time: more than one where the server takes longer to answer than the answer to arrive. */
  readonly atOnce?: number;
  ask(block: readonly T[]): Promise<Reply>;
  store(reply: Reply, block: readonly T[]): Promise<void>;
}

export const cut = <T>(items: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, i) => items.slice(i * size, (i + 1) * size));

/** Downloads block by block and stores them in their order: the next one is on its way while the present one is being stored. */
export async function inBlocks<T, Reply>({ label, items, size, atOnce = 1, ask, store }: Blocks<T, Reply>): Promise<void> {
  const blocks = cut(items, size);
  const askFor = (block: readonly T[]): Promise<Reply> => {
    const reply = ask(block);
    reply.catch(() => {}); // nobody waits for it when one before can't be stored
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
