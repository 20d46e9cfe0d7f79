import { vi } from 'vitest';

// Test files that share a process find the app, the clock and the browser's own functions as they are at the start, whatever the file before them did.
vi.resetModules();
vi.useRealTimers();
vi.unstubAllGlobals();
Reflect.deleteProperty(globalThis, 'indexedDB');
