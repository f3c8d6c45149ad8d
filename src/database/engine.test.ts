import { expect, test } from 'vitest';
import { memoryDatabase } from './memory.ts';
import { sql } from './sql.ts';

test('a second statement in one text is refused, and so is another number of values than the statement has', async () => {
  const db = await memoryDatabase(0);
  await expect(db.run(sql`SELECT 1; SELECT 2`)).rejects.toThrow(/One statement/);
  await expect(db.runMany('SELECT ?', [[1], [1, 2]])).rejects.toThrow(/2 parameters expected, 3 given/);
});
