import preact from '@preact/preset-vite';
import tailwindcss from '@tailwindcss/vite';
import { defineConfig } from 'vite';
import { compression } from 'vite-plugin-compression2';
import { pictures } from './src/ui/pictures/plugin/index.ts';

/** What the first screen needs comes in one file: forty small ones take a slow phone a third of a second longer. */
function withStart(
  id: string,
  { getModuleInfo }: { getModuleInfo(id: string): { isEntry: boolean; importers: readonly string[] } | null },
) {
  return isAtStart(id, new Set()) ? 'start' : undefined;

  function isAtStart(module: string, seen: Set<string>): boolean {
    if (seen.has(module)) return false;
    seen.add(module);
    const info = getModuleInfo(module);
    return info ? info.isEntry || info.importers.some((importer) => isAtStart(importer, seen)) : false;
  }
}

export default defineConfig({
  plugins: [pictures(), preact(), tailwindcss(), compression({ algorithms: ['brotliCompress'] })],
  resolve: { tsconfigPaths: true },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  build: { manifest: true, target: 'es2022', chunkSizeWarningLimit: 400, rolldownOptions: { output: { manualChunks: withStart } } },
  worker: { format: 'es' },
});
