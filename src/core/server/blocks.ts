import type { TextKey } from '#base/texts.ts';
import { counted } from '#ui/progress-bars.ts';

interface Blocks<T, Reply> {
  /** What the progress bar says. */
  readonly label: TextKey;
  readonly items: readonly T[];
  /** How many the server is asked for at once. */
  readonly size: number;
  ask(block: readonly T[]): Promise<Reply>;
  store(reply: Reply, block: readonly T[]): Promise<void>;
}

export const cut = <T>(items: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, i) => items.slice(i * size, (i + 1) * size));

/** Downloads block by block: the next one is on its way while the present one is being stored. */
export async function inBlocks<T, Reply>({ label, items, size, ask, store }: Blocks<T, Reply>): Promise<void> {
  const blocks = cut(items, size);
  const askFor = (block?: readonly T[]): Promise<Reply> | undefined => {
    const reply = block && ask(block);
    reply?.catch(() => {}); // nobody waits for it when the one before can't be stored
    return reply;
  };
  await counted(label, blocks.length, async (done) => {
    let next = askFor(blocks[0]);
    for (const [i, block] of blocks.entries()) {
      const reply = await next!;
      next = askFor(blocks[i + 1]);
      await store(reply, block);
      done();
    }
  });
}
