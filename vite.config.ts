import preact from '@preact/preset-vite';
import tailwindcss from '@tailwindcss/vite';
import { defineConfig } from 'vite';
import { compression } from 'vite-plugin-compression2';
import { pictures } from './src/ui/pictures/plugin/index.ts';

export default defineConfig({
  plugins: [pictures(), preact(), tailwindcss(), compression({ algorithms: ['brotliCompress'] })],
  resolve: { tsconfigPaths: true },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  build: { manifest: true, target: 'es2022', chunkSizeWarningLimit: 400 },
  worker: { format: 'es' },
});
