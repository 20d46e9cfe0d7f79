import { appendFileSync, readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Plugin } from 'vite';

const file = 'licences.md';

/** One package's licence, as its authors ask for it to go with copies of their work. */
function licenceOf(root: string, name: string) {
  const folder = join(root, 'node_modules', name);
  const { version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as { version: string; license: string };
  const text = readdirSync(folder).find((entry) => /^licen[cs]e/i.test(entry));
  return `\n## ${name} - ${version} (${license})\n\n${text ? readFileSync(join(folder, text), 'utf8').trim() : `${license}, see the package.`}\n`;
}

/**
 * The licences of all that the build holds, in one file beside it. Vite lists the packages whose code it bundles; fonts,
 * pictures and what runs in workers it doesn't see, so these are named here.
 */
export function tellLicences(others: readonly string[]): Plugin {
  let root = '';
  let folder = '';
  return {
    name: 'tell-licences',
    apply: 'build',
    config: () => ({ build: { license: { fileName: file } } }),
    configResolved(config) {
      root = config.root;
      folder = resolve(root, config.build.outDir);
    },
    closeBundle: () => appendFileSync(join(folder, file), others.map((name) => licenceOf(root, name)).join('')),
  };
}
