// How long the built web app takes to its first useful frame, as a multiple of the time of an empty
// app built the same way: node bench/first-frame.mjs
import { spawn, spawnSync } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from '@playwright/test';
import { browserOptions } from '../scripts/browser.mjs';

const ROUNDS = 25;
const PORTS = { empty: 4183, web: 4184 };

for (const name of Object.keys(PORTS)) {
  const build = spawnSync(process.execPath, ['scripts/build.mjs', name], { encoding: 'utf8' });
  if (build.status === 0) continue;
  console.error(build.stdout, build.stderr);
  process.exit(1);
}

const servers = Object.entries(PORTS).map(([name, port]) =>
  spawn(process.execPath, ['scripts/serve.mjs', `dist/${name}`, String(port)]),
);
const browser = await chromium.launch(await browserOptions());

/** Milliseconds until the page shows its first text; an app that still loads shows none. */
async function firstFrame(context, name) {
  const page = await context.newPage();
  await page.goto(`http://localhost:${PORTS[name]}`);
  const time = await page.evaluate(
    () =>
      new Promise((resolve) => {
        const observer = new PerformanceObserver((list) => {
          const paint = list.getEntriesByName('first-contentful-paint')[0];
          if (paint) resolve(paint.startTime);
        });
        observer.observe({ type: 'paint', buffered: true });
      }),
  );
  return { page, time };
}

async function round() {
  const nobody = await browser.newContext();
  const { time: empty } = await firstFrame(nobody, 'empty');
  await nobody.close();

  const user = await browser.newContext();
  const { page, time: first } = await firstFrame(user, 'web');
  await page.getByRole('button', { name: 'Continue without an account' }).click();
  await page.getByRole('button', { name: 'Skip setup' }).click();
  // What was entered is saved a moment later.
  await wait(1_000);
  await page.close();
  const { time: later } = await firstFrame(user, 'web');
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
}
