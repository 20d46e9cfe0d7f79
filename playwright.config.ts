import { defineConfig, devices } from '@playwright/test';
import { findChromium } from './e2e/chromium.ts';

const port = Number(process.env.E2E_PORT ?? 4199);

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.journey.ts',
  fullyParallel: true,
  workers: process.env.E2E_WORKERS ? Number(process.env.E2E_WORKERS) : 4,
  timeout: 60_000,
  expect: { timeout: 10_000 },
  reporter: [['list']],
  use: {
    ...devices['Pixel 7'],
    viewport: { width: 390, height: 844 },
    baseURL: `http://127.0.0.1:${port}`,
    locale: 'en-US',
    permissions: ['microphone', 'camera'],
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
    launchOptions: {
      executablePath: findChromium(),
      args: [
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        '--autoplay-policy=no-user-gesture-required',
        '--disable-background-networking',
        '--disable-component-update',
      ],
    },
  },
  webServer: {
    // A world that stands still, in a folder of its own: journeys meet the same people each time.
    // Its log holds the codes that would go to phones and mailboxes; `codeSentTo` reads them.
    command: 'mkdir -p test-results && npx tsx server/main.ts > test-results/service.log',
    url: `http://127.0.0.1:${port}/`,
    env: { PORT: String(port), DATA_DIR: `test-results/data-${process.pid}`, WORLD: 'still' },
    reuseExistingServer: false,
    timeout: 60_000,
  },
});
