import preact from '@preact/preset-vite';
import tailwindcss from '@tailwindcss/vite';
import { defineConfig } from 'vite';
import { compression } from 'vite-plugin-compression2';
import { partTexts } from './src/l10n/plugin.ts';
import { pictures } from './src/ui/pictures/plugin/index.ts';

export default defineConfig({
  plugins: [
    pictures(),
    partTexts(['/src/main.ts', '/src/features/account/signIn/WelcomePage.tsx']),
    preact(),
    tailwindcss(),
    compression({ algorithms: ['brotliCompress'] }),
  ],
  resolve: { tsconfigPaths: true },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  build: {
    manifest: true,
    target: 'es2022',
    chunkSizeWarningLimit: 400,
    rolldownOptions: {
      output: {
        codeSplitting: {
          // On a slow phone a hundred small files take far longer than three: what every start needs, what whoever is signed
          // in needs besides, and home.
          groups: [
            { name: 'start', tags: ['$initial'], priority: 3 },
            { name: 'session', test: /account\/session\/login\.ts$/, priority: 2 },
            { name: 'home', test: /app\/MainPage\.tsx$|home\/HomeTab\.tsx$/, priority: 1 },
          ],
        },
      },
    },
  },
  worker: { format: 'es' },
});
