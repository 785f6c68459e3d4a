import { defineConfig } from '@playwright/test';
import { browserOptions } from './scripts/browser.mjs';
import { TEST_PORTS } from './scripts/test-ports.mjs';

/** A gallery that is served already: its pages are tested without building and serving the rest. */
const servedGallery = process.env.VELNO_GALLERY_URL;

/** The app's tests take the browser for a phone, whose own calendar holds nothing at first. */
const phoneWithCalendar = {
  cookies: [],
  origins: [
    {
      origin: `http://localhost:${TEST_PORTS.app}`,
      localStorage: [{ name: 'velno.device-calendar', value: '{}' }],
    },
  ],
};

const serve = (folder: string, port: number) => ({
  command: `node scripts/serve.mjs ${folder} ${port}`,
  port,
  reuseExistingServer: false,
});

export default defineConfig({
  testDir: 'tests',
  testMatch: '**/*.spec.ts',
  fullyParallel: true,
  forbidOnly: true,
  // A busy machine may hold up a browser. What passes only then is listed as flaky.
  retries: process.env.CI ? 1 : 0,
  timeout: 30_000,
  reporter: process.env.VELNO_REPORT
    ? [['line'], ['json', { outputFile: process.env.VELNO_REPORT }]]
    : 'line',
  use: {
    viewport: { width: 390, height: 844 },
    locale: 'en-US',
    timezoneId: 'America/Chicago',
    screenshot: 'only-on-failure',
    launchOptions: browserOptions(),
  },
  projects: [
    {
      name: 'app',
      testDir: 'tests/e2e',
      use: { baseURL: `http://localhost:${TEST_PORTS.app}`, storageState: phoneWithCalendar },
    },
    {
      name: 'published',
      testDir: 'tests/published',
      use: { baseURL: `http://localhost:${TEST_PORTS.published}` },
    },
    {
      name: 'gallery',
      testDir: 'tests/gallery',
      use: { baseURL: servedGallery ?? `http://localhost:${TEST_PORTS.gallery}` },
    },
  ],
  webServer: servedGallery
    ? []
    : [
        serve('dist/all-features', TEST_PORTS.app),
        serve('dist/gallery', TEST_PORTS.gallery),
        serve('dist/web', TEST_PORTS.published),
      ],
});
