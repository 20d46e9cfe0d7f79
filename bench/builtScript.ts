import { existsSync, readFileSync, statSync } from 'node:fs';

interface Chunk {
  file: string;
  name?: string;
  isDynamicEntry?: boolean;
  imports?: string[];
}

/** The script of the built app, in kilobytes as they travel: that of the first screen, and what each other part adds. */
export function measureScript() {
  const manifest = JSON.parse(readFileSync('dist/.vite/manifest.json', 'utf8')) as Record<string, Chunk>;
  const withImports = (key: string, found = new Set<string>()): Set<string> => {
    if (found.has(key)) return found;
    found.add(key);
    for (const next of manifest[key]?.imports ?? []) withImports(next, found);
    return found;
  };
  // Files that grow by compression stay as they are.
  const travels = (file: string) => statSync(existsSync(`${file}.br`) ? `${file}.br` : file).size;
  const kilobytes = (keys: Iterable<string>) => {
    const files = new Set([...keys].map((key) => manifest[key]!.file).filter((file) => file.endsWith('.js')));
    return [...files].reduce((sum, file) => sum + travels(`dist/${file}`), 0) / 1000;
  };

  // The app itself, its texts in one language, and the page of whoever isn't signed in.
  const welcome = Object.keys(manifest).find((key) => manifest[key]!.name === 'welcome')!; // a group of `vite.config.ts`
  const parts = ['index.html', 'src/l10n/languages/en.json', welcome];
  const first = new Set(parts.flatMap((part) => [...withImports(part)]));
  const added = Object.entries(manifest)
    .filter(([, chunk]) => chunk.isDynamicEntry)
    .map(([key, chunk]) => [chunk.name ?? key, kilobytes([...withImports(key)].filter((part) => !first.has(part)))] as const);
  return { firstScreen: kilobytes(first), added };
}
