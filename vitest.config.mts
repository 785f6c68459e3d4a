import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  resolve: {
    alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) },
    // The browser forms of the device layer run in Node.js as they are; the phone forms can't.
    extensions: ['.web.ts', '.web.tsx', '.ts', '.tsx', '.mjs', '.js', '.json'],
  },
  test: {
    include: ['src/**/*.test.ts'],
    setupFiles: ['tests/setup.ts'],
    // No test takes long, but a busy machine may.
    testTimeout: 30_000,
    hookTimeout: 30_000,
    // Physicians travel, and so must the tests: dates are checked in a zone with clock changes.
    env: { TZ: 'America/Chicago' },
  },
});
