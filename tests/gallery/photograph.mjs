// Pictures of gallery pages, light and dark, at standard and at large text:
//   node tests/gallery/photograph.mjs PAGE [PAGE ...] [--out FOLDER]
import { spawn, spawnSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from '@playwright/test';
import { browserOptions } from '../../scripts/browser.mjs';

const LOOKS = [
  { name: 'light', colorScheme: 'light', rootPx: 16 },
  { name: 'dark', colorScheme: 'dark', rootPx: 16 },
  { name: 'light-large', colorScheme: 'light', rootPx: 24 },
  { name: 'dark-large', colorScheme: 'dark', rootPx: 24 },
];

const words = process.argv.slice(2);
const at = words.indexOf('--out');
const out = at < 0 ? '.cache/pictures' : words.splice(at, 2)[1];
if (words.length === 0) {
  console.error('Name at least one page of tests/gallery/pages.');
  process.exit(2);
}

const build = spawnSync(process.execPath, ['scripts/build.mjs', 'gallery'], { encoding: 'utf8' });
if (build.status !== 0) {
  console.error(build.stdout, build.stderr);
  process.exit(1);
}

const port = 20_000 + (process.pid % 20_000);
const server = spawn(process.execPath, ['scripts/serve.mjs', 'dist/gallery', String(port)]);
const browser = await chromium.launch(await browserOptions());
mkdirSync(out, { recursive: true });
try {
  await wait(500);
  for (const page of words) {
    for (const look of LOOKS) {
      const tab = await browser.newPage({
        viewport: { width: 390, height: 844 },
        colorScheme: look.colorScheme,
      });
      tab.on('pageerror', (error) => console.error(`${page}: ${error.message}`));
      tab.on('console', (line) => line.type() === 'error' && console.error(`${page}: ${line.text()}`));
      await tab.addInitScript((px) => {
        const enlarge = () => (document.documentElement.style.fontSize = `${px}px`);
        if (document.documentElement) enlarge();
        else document.addEventListener('readystatechange', enlarge, { once: true });
      }, look.rootPx);
      await tab.goto(`http://127.0.0.1:${port}/${page}`);
      await tab.waitForTimeout(600);
      const file = join(out, `${page}-${look.name}.png`);
      await tab.screenshot({ path: file });
      console.log(file);
      await tab.close();
    }
  }
} finally {
  await browser.close();
  server.kill();
}
