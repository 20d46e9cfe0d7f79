import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import type { Report } from './main.ts';

interface Chunk {
  file: string;
  name?: string;
  isEntry?: boolean;
  isDynamicEntry?: boolean;
  imports?: string[];
}

/** Compressed script of the first screen, and what each page adds to it. */
export async function run(report: Report) {
  execFileSync('npx', ['vite', 'build', '--logLevel', 'error'], { stdio: 'inherit' });
  const manifestPath = 'dist/.vite/manifest.json';
  if (!existsSync(manifestPath)) throw new Error('the build wrote no manifest');
  const manifest = JSON.parse(readFileSync(manifestPath, 'utf8')) as Record<string, Chunk>;

  const withImports = (key: string, found = new Set<string>()): Set<string> => {
    if (found.has(key)) return found;
    found.add(key);
    for (const next of manifest[key]?.imports ?? []) withImports(next, found);
    return found;
  };
  const kilobytes = (keys: Iterable<string>) => {
    const files = new Set([...keys].map((key) => manifest[key]?.file).filter((file): file is string => Boolean(file?.endsWith('.js'))));
    return [...files].reduce((sum, file) => sum + gzipSync(readFileSync(`dist/${file}`)).length, 0) / 1000;
  };

  const entry = Object.keys(manifest).find((key) => manifest[key]?.isEntry);
  if (!entry) throw new Error('the build has no entry');
  const first = withImports(entry);
  report('first screen, script', kilobytes(first), 'KB');
  const pages = Object.entries(manifest).filter(([, chunk]) => chunk.isDynamicEntry);
  const added = pages.map(
    ([key, chunk]) => [chunk.name ?? key, kilobytes([...withImports(key)].filter((part) => !first.has(part)))] as const,
  );
  for (const [name, size] of added.sort((a, b) => b[1] - a[1])) report(`+ ${name}`, size, 'KB');
}
