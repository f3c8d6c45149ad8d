// Runs before each test file of the phone's database.
import { afterAll, vi } from 'vitest';

vi.mock('#database/memory.ts', () => import('./memory.ts'));

afterAll(async () => {
  const { removePhones } = await import('./memory.ts');
  await removePhones();
});
