import { defineConfig } from '@playwright/test';

export default defineConfig({
  testMatch: '*.spec.ts',
  globalSetup: './build-app.ts',
  outputDir: '../../test-results/phone',
  fullyParallel: true,
  forbidOnly: true,
  // A busy machine may hold up a browser. What passes only then is listed as flaky.
  retries: process.env.CI ? 1 : 0,
  // Ends what hangs. No test waits for a time to pass.
  timeout: 120_000,
  expect: { timeout: 30_000 },
  reporter: process.env.VELNO_REPORT
    ? [['line'], ['json', { outputFile: process.env.VELNO_REPORT }]]
    : 'line',
});
