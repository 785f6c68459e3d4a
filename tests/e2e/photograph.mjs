// Pictures of the app's screens with a physician's data, light and dark, at standard and large
// text:
//   node tests/e2e/photograph.mjs PATH [PATH ...]
//     [--today 2026-03-10] [--months 6] [--width 360] [--height 844] [--out FOLDER]
import { mkdtempSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import { option, takePictures } from '../pictures.mjs';

const words = process.argv.slice(2);
const out = option(words, 'out', '.cache/pictures');
const today = option(words, 'today', '2026-03-10');
const months = Number(option(words, 'months', '6'));
const width = option(words, 'width', '360');
const height = option(words, 'height', '844');
if (words.length === 0) {
  console.error('Name at least one path of the app, as "/settings".');
  process.exit(2);
}

/** The tests' own modules are TypeScript, which Node.js reads only when it is bundled. */
async function load(file) {
  const folder = mkdtempSync(resolve('node_modules/.velno-'));
  const outfile = join(folder, 'module.mjs');
  await build({ entryPoints: [file], outfile, bundle: true, format: 'esm', platform: 'node' });
  try {
    return await import(pathToFileURL(outfile).href);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

const { physician } = await load('tests/physician.ts');
const { storeState } = await load('tests/e2e/stored-state.ts');
await takePictures('web', words, {
  out,
  width,
  height,
  context: { timezoneId: 'America/Chicago', locale: 'en-US' },
  prepare: async (context) => {
    // The clock stands at ten in the morning of that day, and goes on from there.
    await context.clock.install({ time: new Date(`${today}T16:00:00Z`) });
    // As on a phone, which has a calendar of its own.
    await context.addInitScript(() => localStorage.setItem('velno.device-calendar', '{}'));
    await storeState(context, physician(today, months));
  },
});
