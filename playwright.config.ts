/*
 * Runs the browser tests in a phone-sized viewport against two built web apps. Each project opens
 * the port at which Playwright serves its folder, so dist/web and dist/gallery must be built
 * first: scripts/serve.mjs exits where index.html is missing.
 */
import { defineConfig } from '@playwright/test';
// @ts-expect-error A script of ours without types.
import { findBrowser } from './scripts/browser.mjs';

const APP = 4173;
const GALLERY = 4174;

/**
 * A port that is already in use ends the run, so no test opens a server left from an earlier
 * build.
 */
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
  timeout: 30_000,
  reporter: process.env.VELNO_REPORT
    ? [['line'], ['json', { outputFile: process.env.VELNO_REPORT }]]
    : 'line',
  use: {
    viewport: { width: 390, height: 844 },
    locale: 'en-US',
    timezoneId: 'America/Chicago',
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: await findBrowser(),
      args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
  },
  projects: [
    { name: 'app', testDir: 'tests/e2e', use: { baseURL: `http://localhost:${APP}` } },
    { name: 'gallery', testDir: 'tests/gallery', use: { baseURL: `http://localhost:${GALLERY}` } },
  ],
  webServer: [serve('dist/web', APP), serve('dist/gallery', GALLERY)],
});
