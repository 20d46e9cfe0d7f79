import { defineConfig } from 'vitest/config';
import { pictures } from './src/ui/pictures/plugin/index.ts';

export default defineConfig({
  plugins: [pictures()],
  resolve: { tsconfigPaths: true },
  oxc: { jsx: { runtime: 'automatic', importSource: 'preact' } },
  test: { include: ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts', 'proto/*.test.ts'] },
});
