import { readdirSync, readFileSync } from 'node:fs';
import { defineConfig } from 'vitest/config';
import type { Reporter } from 'vitest/node';
import { pictures } from './src/ui/pictures/plugin/index.ts';

const include = ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts', '{proto,build}/*.test.ts'];

/** Starting a process for each file takes longer than most tests. Only files that replace modules need one of their own. */
const alone = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .map((file) => `src/${file}`)
  .filter((file) => /\.test\.tsx?$/.test(file) && /\bvi\.(mock|doMock|resetModules)\(/.test(readFileSync(file, 'utf8')));

/** What failed and then passed is worth a look: the machine was busy, or a fault shows itself now and then. */
const tellRepeated: Reporter = {
  onTestRunEnd(modules) {
    const repeated = modules.flatMap((module) => [...module.children.allTests('passed')].filter((test) => test.diagnostic()?.flaky));
    if (repeated.length)
      console.error(
        `\nPassed only when repeated:\n${repeated.map((test) => `  ${test.module.relativeModuleId}: ${test.name}`).join('\n')}`,
      );
  },
};

export default defineConfig({
  plugins: [pictures()],
  resolve: { tsconfigPaths: true },
  oxc: { jsx: { runtime: 'automatic', importSource: 'preact' } },
  test: {
    retry: process.env.CI ? 1 : 0,
    reporters: ['default', tellRepeated],
    // Patient: the machine may have much else to do.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    unstubGlobals: true,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      {
        extends: true,
        test: { name: 'together', include, exclude: alone, isolate: false, setupFiles: ['src/freshModules.ts', 'src/awaitImports.ts'] },
      },
      { extends: true, test: { name: 'alone', include: alone, setupFiles: 'src/awaitImports.ts' } },
    ],
  },
});
