import preact from '@preact/preset-vite';
import tailwindcss from '@tailwindcss/vite';
import { defineConfig } from 'vite';
import { compression } from 'vite-plugin-compression2';
import { fetchCodeSafely, keepFormerFiles } from './build/code.ts';
import { tellLicences } from './build/licences.ts';
import { partTexts } from './build/texts.ts';
import { pictures } from './src/ui/pictures/plugin/index.ts';

export default defineConfig({
  plugins: [
    fetchCodeSafely(),
    keepFormerFiles(),
    pictures(),
    partTexts(['/src/main.ts', '/src/features/account/signIn/WelcomePage.tsx']),
    preact(),
    tailwindcss(),
    tellLicences([
      '@dicebear/avataaars',
      '@fontsource/poppins',
      '@iconify-json/fluent-emoji',
      '@phosphor-icons/core',
      '@sqlite.org/sqlite-wasm',
    ]),
    compression({ algorithms: ['brotliCompress'] }),
  ],
  resolve: { tsconfigPaths: true },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  build: {
    manifest: true,
    target: 'es2022',
    chunkSizeWarningLimit: 900,
    rolldownOptions: {
      // The linter takes code that is fetched later for a circle as well, so those of the app are found here.
      checks: { circularDependency: true },
      onLog(level, log, handle) {
        if (log.code !== 'CIRCULAR_DEPENDENCY') handle(level, log);
        else if (!log.message.includes('node_modules')) throw new Error(log.message);
      },
      output: {
        // The start knows the names of all files, so each letter counts.
        chunkFileNames: 'assets/[name]-[hash:7].js',
        assetFileNames: 'assets/[name]-[hash:7][extname]',
        codeSplitting: {
          // On a slow phone a hundred small files take far longer than a few: what every start needs, the welcome page, what
          // whoever is signed in needs besides, and the pages that are opened most. What two of them share comes with the first.
          groups: [
            { name: 'start', tags: ['$initial'], priority: 9 },
            { name: 'welcome', test: /signIn\/WelcomePage\.tsx$/, priority: 8 },
            { name: 'session', test: /account\/session\/login\.ts$|home\/lastVisit\.ts$/, priority: 7 },
            { name: 'home', test: /app\/(MainPage|connections|stores)\.tsx?$|home\/HomeTab\.tsx$|session\/startAccount\.ts$/, priority: 6 },
            { name: 'account', test: /account\/(signIn|register|session|countries)\/\w+\.tsx?$/, priority: 5 },
            { name: 'room', test: /room\/RoomPage\.tsx$/, priority: 4 },
            { name: 'conversation', test: /conversation\/ConversationPage\.tsx$/, priority: 3 },
          ],
        },
      },
    },
  },
  worker: { format: 'es' },
});
