import { readFileSync } from 'node:fs';
import type { Plugin, Rollup } from 'vite';

/**
 * Parts the texts of each language for the build: a language's file holds what the first screen says, which is all whose
 * key stands in these modules or in what they import, and the same file with "?others.json" the rest.
 */
export function partTexts(firstScreen: readonly string[]): Plugin {
  let words: Promise<Set<string>> | undefined;
  return {
    name: 'part-texts',
    apply: 'build',
    enforce: 'pre',
    async load(id) {
      const [, file, others] = /^(.*\/l10n\/languages\/\w+\.json)(\?others\.json)?$/.exec(id) ?? [];
      if (!file) return;
      words ??= wordsIn(this, firstScreen);
      const isFirst = await words;
      const texts = Object.entries(JSON.parse(readFileSync(file, 'utf8')) as Record<string, string>);
      return JSON.stringify(Object.fromEntries(texts.filter(([key]) => isFirst.has(key) === !others)));
    },
  };
}

/** All words in quotes in the code of some modules and of what they import. */
async function wordsIn(build: Rollup.PluginContext, names: readonly string[]): Promise<Set<string>> {
  const words = new Set<string>();
  const seen = new Set<string>();
  const read = async (id: string): Promise<unknown> => {
    if (seen.has(id)) return undefined;
    seen.add(id);
    const { code, importedIds } = await build.load({ id, resolveDependencies: true });
    for (const [, word = ''] of code?.matchAll(/["'`](\w+)["'`]/g) ?? []) words.add(word);
    return Promise.all(importedIds.map(read));
  };
  const modules = await Promise.all(names.map((name) => build.resolve(name)));
  await Promise.all(modules.map((module) => module && read(module.id)));
  return words;
}
