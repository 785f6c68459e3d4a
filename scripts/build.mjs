// Builds into dist/: node scripts/build.mjs web|all-features|gallery|android|phone
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { assertConfiguration } from './configuration.mjs';
import { gatherWebFiles } from './web-files.mjs';

const FEATURES = JSON.parse(readFileSync('src/services/config/features.json', 'utf8'));

/**
 * Each key is also the output folder, so `gallery` lands in dist/gallery, where scripts/serve.mjs
 * is pointed by that name.
 */
const TARGETS = {
  web: { platform: 'web', routes: 'app' },
  // The web app as tests/e2e uses it: with what is switched off for users.
  'all-features': {
    platform: 'web',
    routes: 'app',
    settings: {
      VELNO_FEATURES: Object.keys(FEATURES).join(','),
      VELNO_REVIEW_DEMO_EMAIL: 'review@velno.example',
      VELNO_REVIEW_DEMO_PASSWORD: 'Open up',
    },
  },
  gallery: { platform: 'web', routes: 'gallery' },
  android: { platform: 'android', routes: 'app' },
  // The app as tests/phone runs it.
  phone: {
    platform: 'android',
    routes: 'app',
    options: ['--no-bytecode', '--no-minify'],
    settings: { EXPO_OVERRIDE_METRO_CONFIG: 'tests/phone/metro.config.js' },
  },
};

const name = process.argv[2];
const target = TARGETS[name];
if (!target) {
  console.error(`Say what to build: ${Object.keys(TARGETS).join(', ')}.`);
  process.exit(2);
}

/**
 * Later entries win: a target's settings replace the caller's variables of the same name.
 * Spreading `false` adds nothing, so gallery, android and phone neither copy the web files nor get
 * EXPO_PUBLIC_FOLDER from them.
 */
const env = {
  ...process.env,
  EXPO_OFFLINE: '1',
  EXPO_NO_TELEMETRY: '1',
  VELNO_ROUTES: target.routes,
  ...target.settings,
  ...(target.platform === 'web' && target.routes === 'app' && gatherWebFiles()),
};
// Checks the very environment that the export gets, and exits with 1 before the slow part starts.
assertConfiguration(env);

const { platform, options = [] } = target;
const { status } = spawnSync(
  process.execPath,
  [
    'node_modules/expo/bin/cli',
    'export',
    '-p',
    platform,
    '--output-dir',
    `dist/${name}`,
    ...options,
  ],
  { env, stdio: 'inherit' },
);
// The status is null when a signal ended the export or it never started; callers then see 1, not
// success.
process.exit(status ?? 1);
