import type { Plugin } from 'vite';

const helper = '\0vite/preload-helper.js';
const ownHelper = `
  import { fetchCode } from '/src/core/code/fetchCode.ts';
  export const __vitePreload = fetchCode;
  export const __vitePreloadThunk = (load, files) => fetchCode(load, files).then((next) => next());
`;

/** Lets `fetchCode` bring what an `import()` asks for, in place of the bundler's own function. */
export function fetchCodeSafely(): Plugin {
  return {
    name: 'fetch-code-safely',
    apply: 'build',
    enforce: 'pre',
    config: () => ({
      build: {
        modulePreload: {
          polyfill: false,
          // A chunk that imports no other would go without a list of its files.
          resolveDependencies: (file, files, { hostType }) => (hostType === 'js' ? [...new Set([file, ...files])] : files),
        },
      },
    }),
    load: (id) => (id === helper ? ownHelper : undefined),
  };
}
