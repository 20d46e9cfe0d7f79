import { afterAll, vi } from 'vitest';

// What is still being fetched when a file ends would be refused, and nobody is left to catch that.
afterAll(() => vi.dynamicImportSettled());
