import { cut } from '#core/server/blocks.ts';
import { concernsOnlyThis } from '#core/server/refusal.ts';

interface Batches<T> {
  readonly items: readonly T[];
  readonly size: number;
  send(batch: readonly T[]): Promise<void>;
  /** What the user calls an item. */
  nameOf(item: T): string;
}

/** Sends items in batches, and returns the reason for each one that the server refuses. */
export async function sendBatches<T>({ items, size, send, nameOf }: Batches<T>): Promise<string[]> {
  const refused: string[] = [];
  for (const batch of cut(items, size)) {
    await send(batch).catch(async (error: Error) => {
      if (!concernsOnlyThis(error)) throw error;
      if (batch.length === 1) refused.push(`${nameOf(batch[0]!)}: ${error.message}`);
      else refused.push(...await sendBatches({ items: batch, size: 1, send, nameOf })); // a single one may be the reason
    });
  }
  return refused;
}
