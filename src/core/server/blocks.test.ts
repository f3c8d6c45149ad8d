import { expect, test } from 'vitest';
import { inBlocks } from './blocks.ts';

const download = async (store: (block: string) => Promise<void>): Promise<string[]> => {
  const events: string[] = [];
  await inBlocks({
    label: 'mob.Load_Loading', items: [1, 2, 3, 4, 5], size: 2,
    async ask(block) { events.push(`ask ${block.join()}`); return block.join('+'); },
    async store(reply) { events.push(`store ${reply}`); await store(reply); events.push(`stored ${reply}`); },
  }).catch((error: Error) => events.push(error.message));
  return events;
};

test('the next block is requested while the current one is being stored', async () => {
  expect(await download(async () => {})).toEqual(['ask 1,2', 'ask 3,4', 'store 1+2', 'stored 1+2', 'ask 5', 'store 3+4', 'stored 3+4', 'store 5', 'stored 5']);
});

test('a block that cannot be stored ends the download', async () => {
  expect(await download(async () => { throw new Error('full'); })).toEqual(['ask 1,2', 'ask 3,4', 'store 1+2', 'full']);
});
