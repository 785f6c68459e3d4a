import { defineConfig } from '@playwright/test';
import { browserOptions } from './scripts/browser.mjs';

/** Another first port lets two checkouts run their tests side by side. */
const APP = Number(process.env.VELNO_TEST_PORT ?? 4173);
const GALLERY = APP + 1;
const PUBLISHED = APP + 2;
/** A gallery that is served already: its pages are tested without building and serving the rest. */
const servedGallery = process.env.VELNO_GALLERY_URL;

/** The app's tests take the browser for a phone, whose own calendar holds nothing at first. */
const phoneWithCalendar = {
  cookies: [],
  origins: [
    {
      origin: `http://localhost:${APP}`,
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
      use: { baseURL: `http://localhost:${APP}`, storageState: phoneWithCalendar },
    },
    {
      name: 'published',
      testDir: 'tests/published',
      use: { baseURL: `http://localhost:${PUBLISHED}` },
    },
    {
      name: 'gallery',
      testDir: 'tests/gallery',
      use: { baseURL: servedGallery ?? `http://localhost:${GALLERY}` },
    },
  ],
  webServer: servedGallery
    ? []
    : [
        serve('dist/all-features', APP),
        serve('dist/gallery', GALLERY),
        serve('dist/web', PUBLISHED),
      ],
});
