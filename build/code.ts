import { readdirSync, rmSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Plugin, Rollup } from 'vite';
import { DAY_MS } from '../src/core/clock.ts';
import { languages } from '../src/l10n/languageNames.ts';

const helper = '\0vite/preload-helper.js';
const ownHelper = `
  import { fetchCode } from '/src/core/code/fetchCode.ts';
  export const __vitePreload = fetchCode;
  export const __vitePreloadThunk = (load, files) => fetchCode(load, files).then((next) => next());
`;

const signedIn = ['session', 'home'];
const preload = `(home, texts) => {
  let isSignedIn;
  let language;
  try {
    isSignedIn = localStorage.getItem('user_info/refresh_token');
    language = JSON.parse(localStorage.getItem('_locale_code_key'));
  } catch {
    // Where cookies are blocked, merely touching the browser's store throws.
  }
  const [first, others] = texts[language ?? navigator.language.split('-')[0]] ?? [];
  for (const href of isSignedIn ? [...home, first, others] : [first]) {
    const link = href?.endsWith('.css') ? { rel: 'stylesheet' } : { rel: 'modulepreload' };
    if (href) document.head.append(Object.assign(document.createElement('link'), link, { href }));
  }
}`;

/** These chunks with all that they import, but for the one that the page itself asks for. */
function withImports(chunks: readonly Rollup.OutputChunk[], names: readonly string[]): Set<Rollup.OutputChunk> {
  const found = new Set<Rollup.OutputChunk>();
  const add = (chunk: Rollup.OutputChunk | undefined) => {
    if (!chunk || chunk.isEntry || found.has(chunk)) return;
    found.add(chunk);
    for (const file of chunk.imports) add(chunks.find(({ fileName }) => fileName === file));
  };
  for (const chunk of chunks) if (names.includes(chunk.name)) add(chunk);
  return found;
}

/** Lets `fetchCode` bring what an `import()` asks for, in place of the bundler's own function. */
export function fetchCodeSafely(): Plugin {
  const scripts = new Set<string>();
  return {
    name: 'fetch-code-safely',
    apply: 'build',
    enforce: 'pre',
    config: () => ({
      build: {
        modulePreload: {
          polyfill: false,
          // A chunk that imports no other would go without a list of its files.
          resolveDependencies: (file, files, { hostType }) =>
            hostType === 'js' && scripts.has(file) ? [...new Set([file, ...files])] : files,
        },
      },
    }),
    // Styles alone leave no script behind.
    generateBundle(_options, bundle) {
      for (const part of Object.values(bundle))
        if (part.type === 'chunk' && part.moduleIds.some((id) => !id.endsWith('.css'))) scripts.add(part.fileName);
    },
    // The first texts, and what whoever is signed in needs besides, come beside the app's own script, not after it.
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((part) => part.type === 'chunk');
        const home = [...withImports(chunks, signedIn)].flatMap(({ fileName, viteMetadata }) => [
          fileName,
          ...(viteMetadata?.importedCss ?? []),
        ]);
        if (!home.length) return [];
        const textsOf = (file: string) =>
          chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(`/l10n/languages/${file}`))?.fileName;
        const texts = Object.keys(languages).map((code) => [
          code,
          [`/${textsOf(`${code}.json`)}`, `/${textsOf(`${code}.json?others.json`)}`],
        ]);
        const names = JSON.stringify(home.map((fileName) => `/${fileName}`));
        return [
          { tag: 'script', injectTo: 'head-prepend', children: `(${preload})(${names}, ${JSON.stringify(Object.fromEntries(texts))})` },
        ];
      },
    },
    load: (id) => (id === helper ? ownHelper : undefined),
  };
}

const KEPT_MS = 2 * DAY_MS;

/** Who has the app open while a new version comes goes on with the one they have: its files stay beside the new ones for two days. */
export function keepFormerFiles(): Plugin {
  let folder = '';
  return {
    name: 'keep-former-files',
    apply: 'build',
    config: () => ({ build: { emptyOutDir: false } }),
    configResolved({ root, build }) {
      folder = resolve(root, build.outDir, build.assetsDir);
    },
    // Each build writes all of its own files anew, so their age tells when one has last needed them.
    closeBundle() {
      for (const name of readdirSync(folder)) {
        const file = join(folder, name);
        if (Date.now() - statSync(file).mtimeMs > KEPT_MS) rmSync(file);
      }
    },
  };
}
