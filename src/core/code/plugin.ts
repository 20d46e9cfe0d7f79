import type { Plugin } from 'vite';

const helper = '\0vite/preload-helper.js';
const ownHelper = `
  import { fetchCode } from '/src/core/code/fetchCode.ts';
  export const __vitePreload = fetchCode;
  export const __vitePreloadThunk = (load, files) => fetchCode(load, files).then((next) => next());
`;

const signedIn = ['rolldown-runtime', 'session', 'home'];
const preload = `(files) => {
  try {
    if (!localStorage.getItem('user_info/refresh_token')) return;
  } catch {
    return;
  }
  for (const href of files) document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href }));
}`;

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
    // Who is signed in needs these at once: they come beside the app's own script, not after it, nor after its styles.
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle = {} }) {
        const files = Object.values(bundle).filter(({ type, name }) => type === 'chunk' && signedIn.includes(name ?? ''));
        if (!files.length) return [];
        const names = JSON.stringify(files.map(({ fileName }) => `/${fileName}`));
        return [{ tag: 'script', injectTo: 'head-prepend', children: `(${preload})(${names})` }];
      },
    },
    load: (id) => (id === helper ? ownHelper : undefined),
  };
}
