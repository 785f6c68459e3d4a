// Runs every bench/*.bench.ts on the script engine that phones use, whose costs are not those of
// Node.js: it compiles nothing at run time. `npm run bench -- base64` runs the files so named.
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { transformAsync } from '@babel/core';
import { build, transform } from 'esbuild';

const here = fileURLToPath(new URL('.', import.meta.url));
const binaries = {
  linux: 'linux64-bin/hermes',
  darwin: 'osx-bin/hermes',
  win32: 'win64-bin/hermes.exe',
};
const hermes = join(here, '../node_modules/hermes-engine-cli', binaries[process.platform]);

// The engine's last release for computers knows no classes and no block scopes. What it knows is
// left as it is, as the phone's own build does. Each module is lowered by itself: Babel takes
// minutes for a bundle that is one large scope.
const lowered = new Map();

const include = [
  'transform-classes',
  'transform-class-properties',
  'transform-private-methods',
  'transform-private-property-in-object',
  'transform-class-static-block',
  'transform-block-scoping',
  'transform-async-to-generator',
  'transform-async-generator-functions',
  'transform-named-capturing-groups-regex',
  'transform-unicode-regex',
  'transform-destructuring',
];

async function lower(path) {
  const loader = extname(path) === '.ts' ? 'ts' : 'js';
  const { code } = await transform(await readFile(path, 'utf8'), { loader, charset: 'utf8' });
  const result = await transformAsync(code, {
    babelrc: false,
    configFile: false,
    compact: true,
    presets: [['@babel/preset-env', { targets: { node: '22' }, modules: false, include }]],
  });
  return { contents: result.code, loader: 'js' };
}

const lowerModules = {
  name: 'lower-modules',
  setup({ onLoad }) {
    onLoad({ filter: /\.(ts|[cm]?js)$/ }, ({ path }) => {
      if (!lowered.has(path)) lowered.set(path, lower(path));
      return lowered.get(path);
    });
  },
};

async function bundle(file) {
  const { outputFiles } = await build({
    stdin: { contents: `import './stand-ins';\nimport './${file}';`, resolveDir: here },
    bundle: true,
    write: false,
    format: 'iife',
    charset: 'utf8',
    // The engine has no phone around it, so what the device offers comes in its browser form.
    resolveExtensions: ['.web.ts', '.ts', '.mjs', '.js'],
    plugins: [lowerModules],
  });
  return outputFiles[0].text;
}

function run(code) {
  const directory = mkdtempSync(join(tmpdir(), 'velno-bench-'));
  try {
    const script = join(directory, 'bench.js');
    writeFileSync(script, code);
    // With no zone named, Linux reads a file for each local date; phones know theirs.
    const env = { ...process.env, TZ: 'America/Chicago' };
    const { status, error } = spawnSync(hermes, ['-O', script], { stdio: 'inherit', env });
    if (error) throw error;
    if (status !== 0) process.exitCode = 1;
  } finally {
    rmSync(directory, { recursive: true, force: true });
  }
}

const wanted = process.argv.slice(2);
const files = readdirSync(here)
  .filter((file) => file.endsWith('.bench.ts'))
  .filter((file) => wanted.length === 0 || wanted.some((name) => file.startsWith(name)));

for (const file of files) run(await bundle(file));
