import { execFileSync } from 'node:child_process';
import { measureScript } from './builtScript.ts';
import type { Report } from './main.ts';

/** Compressed script of the first screen, and what each page adds to it. */
export async function run(report: Report) {
  execFileSync('npx', ['vite', 'build', '--logLevel', 'error'], { stdio: 'inherit' });
  const { firstScreen, added } = measureScript();
  report('first screen, script (at most 55)', firstScreen, 'KB');
  for (const [name, size] of added.sort((a, b) => b[1] - a[1])) report(`+ ${name}`, size, 'KB');
}
