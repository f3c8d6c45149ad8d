// Runs before each test of the phone's database.
import { vi } from 'vitest';

vi.mock('#database/memory.ts', () => import('./memory.ts'));
