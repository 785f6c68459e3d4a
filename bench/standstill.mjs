// The longest moment in which the page of the built web app doesn't answer, in multiples of other
// work that the same page does: node bench/standstill.mjs
import { spawn, spawnSync } from 'node:child_process';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { chromium } from '@playwright/test';
import { build } from 'esbuild';
import { browserOptions } from '../scripts/browser.mjs';

const ROUNDS = 5;
const PORT = 4185;
const ROOT = fileURLToPath(new URL('..', import.meta.url));
const DAY_MS = 86_400_000;
/** Long enough for ten years to be saved. */
const SAVED_MS = 8_000;

const built = mkdtempSync(join(tmpdir(), 'velno-standstill-'));

function buildApp() {
  const command = [join(ROOT, 'scripts/build.mjs'), 'web'];
  const { status, stdout, stderr } = spawnSync(process.execPath, command, {
    cwd: ROOT,
    encoding: 'utf8',
  });
  if (status !== 0) throw new Error(stdout + stderr);
  // A build that someone starts meanwhile would change what is measured.
  cpSync(join(ROOT, 'dist/web'), join(built, 'app'), { recursive: true });
}

/** What the app finds stored is written in TypeScript. */
async function loadData() {
  const outfile = join(built, 'data.mjs');
  const contents = `
    export { tenYearStore } from './bench/ten-year-store';
    export { physician } from './tests/physician';
    export { storeState } from './tests/e2e/stored-state';`;
  const stdin = { contents, resolveDir: ROOT };
  await build({ stdin, bundle: true, platform: 'node', format: 'esm', outfile });
  return import(pathToFileURL(outfile));
}

buildApp();
const { tenYearStore, physician, storeState } = await loadData();
const server = spawn(process.execPath, [
  join(ROOT, 'scripts/serve.mjs'),
  join(built, 'app'),
  String(PORT),
]);
const browser = await chromium.launch(browserOptions());

/** Runs `act` with a page of the app that has these data. */
async function withPage(state, path, act) {
  const context = await browser.newContext({
    baseURL: `http://localhost:${PORT}`,
    viewport: { width: 390, height: 844 },
  });
  await storeState(context, state);
  const page = await context.newPage();
  await page.goto(path);
  const result = await act(page);
  await context.close();
  return result;
}

/** Milliseconds that the page stands still at most while `act` runs. */
async function longestStandstill(page, act) {
  await page.evaluate(() => {
    let last = performance.now();
    globalThis.longest = 0;
    const beat = () => {
      const now = performance.now();
      globalThis.longest = Math.max(globalThis.longest, now - last);
      last = now;
      setTimeout(beat);
    };
    beat();
  });
  await act();
  return page.evaluate(() => globalThis.longest);
}

/** The review opens, and so many found shifts wait in it, each on a card of its own. */
function openReview(count) {
  const state = physician('2026-03-10');
  const [call] = state.candidates;
  const candidates = Array.from({ length: count }, (_, day) => {
    const at = (days) => new Date(Date.now() + days * DAY_MS).toISOString();
    const event = {
      externalId: `found${day}`,
      title: `Call ${day}`,
      start: at(day + 1),
      end: at(day + 1.5),
    };
    return { ...call, id: event.externalId, event: { ...call.event, ...event } };
  });
  return withPage({ ...state, candidates }, '/', async (page) => {
    const row = page.getByRole('button', { name: /^\d+ possible shifts/ });
    await row.waitFor();
    await wait(1_000);
    return longestStandstill(page, async () => {
      await row.click();
      await page.getByRole('checkbox', { name: `Call ${count - 1},` }).waitFor();
    });
  });
}

/** One receipt among ten years is changed, and all is saved. */
function saveReceipt() {
  const state = { ...physician('2025-12-30'), ...tenYearStore() };
  return withPage(state, `/receipt/${state.receipts.at(-1).id}`, async (page) => {
    const choose = (name) => page.getByRole('radio', { name }).click({ timeout: 60_000 });
    // The first save after a start writes out every record, and the others only what is new.
    await choose('Personal');
    await wait(SAVED_MS);
    await choose('Tax-deductible');
    const saving = await longestStandstill(page, () => wait(SAVED_MS));
    const reading = await page.evaluate((text) => {
      const start = performance.now();
      JSON.parse(text);
      return performance.now() - start;
    }, JSON.stringify({ state }));
    return saving / reading;
  });
}

const median = (values) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];

async function print(name, measure) {
  const ratios = [];
  for (let count = 0; count < ROUNDS; count += 1) ratios.push(await measure());
  console.log(`  ${median(ratios).toFixed(1)} × ${name}`);
}

try {
  await wait(500);
  console.log('The longest standstill of the page');
  await print(
    'the review with 150 found shifts, against one with 4',
    async () => (await openReview(150)) / (await openReview(4)),
  );
  await print('a save after a change in ten years, against JSON.parse of their text', saveReceipt);
} finally {
  await browser.close();
  server.kill();
  rmSync(built, { recursive: true, force: true });
}
