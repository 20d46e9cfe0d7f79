import { vi } from 'vitest';

// Test files that share a process find the app and the clock as they are at the start, whatever the file before them did.
vi.resetModules();
vi.useRealTimers();
