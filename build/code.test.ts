/*
 * Runs a real Vite build in a temporary folder that already holds two former files, and checks
 * which of them the plugin leaves beside the new script.
 */
import { mkdirSync, mkdtempSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { expect, test } from 'vitest';
import { keepFormerFiles } from './code';

test('a new version leaves the files of the one before for two days', async () => {
  const root = mkdtempSync(join(tmpdir(), 'vemo-build-'));
  const assets = join(root, 'dist/assets');
  mkdirSync(assets, { recursive: true });
  // Ages on either side of the limit of 48 hours.
  const hoursAgo = { 'yesterday.js': 30, 'long-ago.js': 50 };
  for (const [name, hours] of Object.entries(hoursAgo)) {
    writeFileSync(join(assets, name), '');
    // `utimesSync` counts in seconds, not milliseconds.
    utimesSync(join(assets, name), new Date(), Date.now() / 1000 - hours * 3600);
  }
  writeFileSync(join(root, 'index.html'), '<script type="module" src="/main.js"></script>');
  writeFileSync(join(root, 'main.js'), 'document.title = "new"');
  await build({ root, configFile: false, logLevel: 'silent', plugins: [keepFormerFiles()] });
  // The whole list is compared, so a leftover `long-ago.js` would fail the test.
  expect(readdirSync(assets)).toEqual([expect.stringMatching(/^index-/), 'yesterday.js']);
});
