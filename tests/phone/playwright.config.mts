import { defineConfig } from '@playwright/test';

export default defineConfig({
  testMatch: '*.spec.ts',
  globalSetup: './build-app.ts',
  outputDir: '../../test-results/phone',
  fullyParallel: true,
  forbidOnly: true,
  // Ends what hangs. No test waits for a time to pass.
  timeout: 120_000,
  expect: { timeout: 30_000 },
  reporter: process.env.VELNO_REPORT
    ? [['line'], ['json', { outputFile: process.env.VELNO_REPORT }]]
    : 'line',
});
