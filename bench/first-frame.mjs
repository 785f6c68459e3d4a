// How long the built web app takes to its first useful frame, as a multiple of the time of an empty
// Expo app built the same way: node bench/first-frame.mjs
import { spawn, spawnSync } from 'node:child_process';
import { cpSync, mkdtempSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
import { browserOptions } from '../scripts/browser.mjs';

const ROUNDS = 25;
const ROOT = fileURLToPath(new URL('..', import.meta.url));
const EXPO = join(ROOT, 'node_modules/expo/bin/cli');

function run(script, args, options) {
  const { status, stdout, stderr } = spawnSync(process.execPath, [script, ...args], {
    ...options,
    encoding: 'utf8',
  });
  if (status === 0) return;
  console.error(stdout, stderr);
  process.exit(1);
}

/** Builds the empty app as a project of its own, with nothing but Expo's usual settings. */
function buildEmptyApp(folder) {
  cpSync(join(ROOT, 'bench/empty-app'), folder, { recursive: true });
  symlinkSync(join(ROOT, 'node_modules'), join(folder, 'node_modules'), 'dir');
  const env = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' };
  // The cache of an earlier run would look for the routes in that run's folder.
  run(EXPO, ['export', '-p', 'web', '--clear'], { cwd: folder, env });
}

const built = mkdtempSync(join(tmpdir(), 'velno-first-frame-'));
buildEmptyApp(join(built, 'project'));
renameSync(join(built, 'project/dist'), join(built, 'empty'));
run(join(ROOT, 'scripts/build.mjs'), ['web'], { cwd: ROOT });
// A build that someone starts meanwhile would change what is measured.
cpSync(join(ROOT, 'dist/web'), join(built, 'app'), { recursive: true });

const PORTS = { empty: 4183, app: 4184 };
const servers = Object.entries(PORTS).map(([name, port]) =>
  spawn(process.execPath, [join(ROOT, 'scripts/serve.mjs'), join(built, name), String(port)]),
);
const browser = await chromium.launch(browserOptions());

/** Milliseconds until the page shows its first text; an app that still loads shows none. */
async function firstFrame(context, name) {
  const page = await context.newPage();
  await page.goto(`http://localhost:${PORTS[name]}`);
  const paint = await page.waitForFunction(
    () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime,
  );
  const time = await paint.jsonValue();
  return { page, time };
}

async function round() {
  const nobody = await browser.newContext();
  const { time: empty } = await firstFrame(nobody, 'empty');
  await nobody.close();

  const user = await browser.newContext();
  const { page, time: first } = await firstFrame(user, 'app');
  await page.getByRole('button', { name: 'Continue without an account' }).click();
  await page.getByRole('button', { name: 'Skip setup' }).click();
  // What was entered is saved a moment later.
  await wait(1_000);
  await page.close();
  const { time: later } = await firstFrame(user, 'app');
  await user.close();
  return { first: first / empty, later: later / empty };
}

const median = (values) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];

try {
  await wait(500);
  await round();
  const ratios = [];
  for (let count = 0; count < ROUNDS; count += 1) ratios.push(await round());
  console.log('The first useful frame, against an empty app');
  console.log(`  ${median(ratios.map(({ first }) => first)).toFixed(2)} × on the first day`);
  console.log(`  ${median(ratios.map(({ later }) => later)).toFixed(2)} × with stored data`);
} finally {
  await browser.close();
  for (const server of servers) server.kill();
  rmSync(built, { recursive: true, force: true });
}
