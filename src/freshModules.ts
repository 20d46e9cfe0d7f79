import { vi } from 'vitest';

// Test files that share a process find the app as it starts, whatever the file before them did to its modules.
vi.resetModules();
