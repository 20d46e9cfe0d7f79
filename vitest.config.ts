import { defineConfig } from 'vitest/config';
import { pictures } from './src/ui/pictures/plugin/index.ts';

export default defineConfig({
  plugins: [pictures()],
  resolve: { tsconfigPaths: true },
  oxc: { jsx: { runtime: 'automatic', importSource: 'preact' } },
  test: {
    retry: process.env.CI ? 1 : 0,
    // Patient: the machine may have much else to do.
    testTimeout: 20_000,
    include: ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts', 'proto/*.test.ts'],
  },
});
