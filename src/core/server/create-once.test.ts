import { expect, test } from 'vitest';
import { createOnce, type Attempts } from './create-once.ts';
import { ServerError, unanswered } from './request.ts';

test.each([
  ['lost', unanswered(), 1],
  ['a refusal', new ServerError('No', { status: 200, refused: true }), undefined],
])('after %s an equal record of a colleague is taken for the own one only if this may have arrived', async (_, failure, taken) => {
  const onServer: number[] = [];
  const attempts: Attempts<{ readonly title: string }> = {};
  const save = (answer: () => Promise<number | undefined>) => createOnce({ title: 'Fitting', attempts }, {
    present: async () => [...onServer], find: async (_, isNew) => onServer.find(isNew), send: (id) => answer().then(() => id),
  });
  await expect(save(() => Promise.reject(failure))).rejects.toThrow(failure.message);
  onServer.push(1);
  expect(await save(async () => undefined)).toBe(taken);
});
