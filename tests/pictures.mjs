/*
 * Builds a target of the app, serves it from a child process and saves a PNG of each path in each
 * look. `takePictures` runs the whole course, and `finishedPicture` decides when a page has come
 * to rest. The scripts are named by relative paths, so it has to be started from the folder that
 * holds `scripts`.
 */
import { spawn, spawnSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from '@playwright/test';
import { browserOptions } from '../scripts/browser.mjs';

/**
 * The names end up in the file names. 24 px is one and a half times the usual 16.
 */
const LOOKS = [
  { name: 'light', colorScheme: 'light', rootPx: 16 },
  { name: 'dark', colorScheme: 'dark', rootPx: 16 },
  { name: 'light-large', colorScheme: 'light', rootPx: 24 },
  { name: 'dark-large', colorScheme: 'dark', rootPx: 24 },
];

/** Takes "--name value" out of the words and gives the value. */
export function option(words, name, usually) {
  // ['a', '--out', 'x', 'b'] gives "x" for "out" and is left as ['a', 'b'].
  const at = words.indexOf(`--${name}`);
  return at < 0 ? usually : words.splice(at, 2)[1];
}

const READY_LIMIT_MS = 20_000;

/**
 * The picture of a page on which nothing loads any more and nothing moves. What loads says no value:
 * a ring that shows how much is done stays.
 */
async function finishedPicture(tab, path) {
  const limit = Date.now() + READY_LIMIT_MS;
  let before;
  for (;;) {
    const isDrawn = await tab.evaluate(
      () =>
        document.body.innerText.trim() !== '' &&
        !document.querySelector('[role=progressbar]:not([aria-valuenow]), [aria-busy=true]'),
    );
    const picture = await tab.screenshot();
    // Two equal pictures in a row, at least 200 ms apart, count as rest.
    if (isDrawn && before?.equals(picture)) return picture;
    if (Date.now() > limit) {
      console.error(`${path} isn't ready after ${READY_LIMIT_MS / 1000} seconds`);
      // A page that never rests still gives its last picture, so the others get their turn.
      return picture;
    }
    // A picture of a page that still loads is no measure for the next one.
    before = isDrawn ? picture : undefined;
    await wait(200);
  }
}

/**
 * Builds the target and takes pictures of its paths: light and dark, at standard and at large text.
 * `prepare` sees each browser context before its first page.
 */
export async function takePictures(
  target,
  paths,
  { out, width = 390, height = 844, prepare = async () => undefined, context: contextOptions = {} },
) {
  const build = spawnSync(process.execPath, ['scripts/build.mjs', target], { encoding: 'utf8' });
  if (build.status !== 0) {
    console.error(build.stdout, build.stderr);
    process.exit(1);
  }

  // Between 20,000 and 39,999, by process, so that runs beside each other seldom meet: process
  // 4321 takes 24,321.
  const port = 20_000 + (process.pid % 20_000);
  const address = `http://127.0.0.1:${port}`;
  const server = spawn(process.execPath, ['scripts/serve.mjs', `dist/${target}`, String(port)]);
  const browser = await chromium.launch(browserOptions());
  mkdirSync(out, { recursive: true });
  try {
    await wait(500);
    for (const look of LOOKS) {
      const context = await browser.newContext({
        ...contextOptions,
        baseURL: address,
        viewport: { width: Number(width), height: Number(height) },
        colorScheme: look.colorScheme,
      });
      await prepare(context);
      for (const path of paths) {
        const tab = await context.newPage();
        tab.on('pageerror', (error) => console.error(`${path}: ${error.message}`));
        tab.on('console', (line) => {
          if (line.type() === 'error') console.error(`${path}: ${line.text()}`);
        });
        // Runs before the page's own scripts, when the root element may not exist yet.
        await tab.addInitScript((px) => {
          const enlarge = () => (document.documentElement.style.fontSize = `${px}px`);
          if (document.documentElement) enlarge();
          else document.addEventListener('readystatechange', enlarge, { once: true });
        }, look.rootPx);
        await tab.goto(path);
        // "/share-link/abc" becomes "share-link-abc", and "/" becomes "start".
        const name = path.replace(/^\//, '').replace(/[^\w.-]+/g, '-') || 'start';
        const file = join(out, `${name}-${look.name}.png`);
        writeFileSync(file, await finishedPicture(tab, path));
        console.log(file);
        await tab.close();
      }
      await context.close();
    }
  } finally {
    // Also after an error, or the server would outlive the run.
    await browser.close();
    server.kill();
  }
}
