// Runs every bench/*.bench.ts on the script engine that phones use, whose costs are not those of
// Node.js: it compiles nothing at run time. `npm run bench -- base64` runs the files so named.
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { transformAsync } from '@babel/core';
import { build } from 'esbuild';

const here = fileURLToPath(new URL('.', import.meta.url));
const binaries = {
  linux: 'linux64-bin/hermes',
  darwin: 'osx-bin/hermes',
  win32: 'win64-bin/hermes.exe',
};
const hermes = join(here, '../node_modules/hermes-engine-cli', binaries[process.platform]);

async function bundle(file) {
  const bundled = await build({
    stdin: { contents: `import './stand-ins';\nimport './${file}';`, resolveDir: here },
    bundle: true,
    write: false,
    format: 'iife',
    charset: 'utf8',
  });
  // The engine's last release for computers knows no classes and no block scopes.
  const lowered = await transformAsync(bundled.outputFiles[0].text, {
    babelrc: false,
    configFile: false,
    compact: true,
    sourceType: 'script',
    presets: [['@babel/preset-env', { targets: { ie: '11' }, modules: false }]],
  });
  return lowered.code;
}

const wanted = process.argv.slice(2);
const files = readdirSync(here)
  .filter((file) => file.endsWith('.bench.ts'))
  .filter((file) => wanted.length === 0 || wanted.some((name) => file.startsWith(name)));

const directory = mkdtempSync(join(tmpdir(), 'bench-'));
try {
  for (const file of files) {
    const script = join(directory, file.replace(/\.ts$/, '.js'));
    writeFileSync(script, await bundle(file));
    const { status, error } = spawnSync(hermes, ['-O', script], { stdio: 'inherit' });
    if (error) throw error;
    if (status !== 0) process.exitCode = 1;
  }
} finally {
  rmSync(directory, { recursive: true });
}
