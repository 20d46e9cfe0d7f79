import { availableParallelism } from 'node:os';
import { defineConfig, devices } from '@playwright/test';
import { findChromium } from './e2e/chromium.ts';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.journey.ts',
  fullyParallel: true,
  // Two browsers on a busy machine can miss a moment; a real fault fails again.
  retries: process.env.CI ? 2 : 0,
  workers: Number(process.env.E2E_WORKERS) || Math.max(4, Math.floor(availableParallelism() * 0.75)),
  // Patient: the machine may have much else to do.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  reporter: [['list']],
  use: {
    ...devices['Pixel 7'],
    actionTimeout: 30_000,
    viewport: { width: 390, height: 844 },
    locale: 'en-US',
    permissions: ['microphone', 'camera'],
    // Keeping the app for a start without a network takes a fifth of a journey's time: those that need it allow it.
    serviceWorkers: 'block',
    // Without a graphics card, whatever moves takes the processor from what is tested.
    contextOptions: { reducedMotion: 'reduce' },
    screenshot: 'only-on-failure',
    trace: 'on-first-retry',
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
});
