// All tests: types, lint, unit tests, the built app and the gallery in a real browser, and the
// Android app on a stand-in of a phone.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { assertReady } from './ready.mjs';

assertReady();

const reports = mkdtempSync(join(tmpdir(), 'velno-tests-'));
const unitReport = join(reports, 'unit.json');
const browserReport = join(reports, 'browser.json');
const phoneReport = join(reports, 'phone.json');

/** The unit tests take five minutes where there is one core for them. */
const UNIT_TESTS_LIMIT_MS = 900_000;

const failed = [];

/** Runs a command and tells whether it went well. A quiet one is heard only when it fails. */
function step(name, command, args, { quiet = false, timeout, report } = {}) {
  console.log(`\n== ${name}`);
  const run = () =>
    spawnSync(command, args, {
      stdio: quiet ? 'pipe' : 'inherit',
      encoding: 'utf8',
      env: { ...process.env, ...(report && { VELNO_REPORT: report }) },
      timeout,
      killSignal: 'SIGKILL',
    });
  let result = run();
  if (result.error?.code === 'ETIMEDOUT') {
    console.log(`\n== ${name}, once more: they did not come to an end`);
    result = run();
  }
  const { status, stdout, stderr } = result;
  if (status === 0) return true;
  if (quiet) console.log(`${stdout}${stderr}`);
  failed.push(name);
  return false;
}

const build = (name, target) =>
  step(name, process.execPath, ['scripts/build.mjs', target], { quiet: true });

step('Types', 'npx', ['tsc', '--noEmit']);
step('Lint', 'npx', ['oxlint', '--deny-warnings']);
step('Layout of the code', 'npm', ['run', 'check:format'], { quiet: true });
// Once in a long while a worker of Vitest never starts, and the run waits for it for ever. Vitest
// is started without npx here, so that the limit ends the runner itself.
step(
  'Unit tests',
  process.execPath,
  [
    'node_modules/vitest/vitest.mjs',
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${unitReport}`,
  ],
  { timeout: UNIT_TESTS_LIMIT_MS },
);
const built = [
  build('Build of the web app', 'web'),
  build('Build of the web app with all features', 'all-features'),
  build('Build of the gallery', 'gallery'),
];
if (built.every(Boolean)) {
  step('Browser tests', 'npx', ['playwright', 'test'], { report: browserReport });
} else {
  failed.push('Browser tests (not run)');
}
step('Phone tests', 'npx', ['playwright', 'test', '-c', 'tests/phone'], { report: phoneReport });

const count = { passed: 0, failed: 0, skipped: 0 };
const read = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : null);
const unit = read(unitReport);
if (unit) {
  count.passed += unit.numPassedTests;
  count.failed += unit.numFailedTests;
  count.skipped += unit.numPendingTests;
}
for (const { stats } of [read(browserReport), read(phoneReport)].filter(Boolean)) {
  count.passed += stats.expected + stats.flaky;
  count.failed += stats.unexpected;
  count.skipped += stats.skipped;
}
rmSync(reports, { recursive: true, force: true });

console.log(failed.length > 0 ? `\nFAILED: ${failed.join(', ')}` : '\nEverything passed.');
console.log(`${count.passed} passed, ${count.failed} failed, ${count.skipped} skipped`);
process.exit(failed.length > 0 ? 1 : 0);
