// All tests: types, lint, unit tests, the built app and the gallery in a real browser, and the
// Android app on a stand-in of a phone. package.json starts this by `exec`: a shell in between would
// keep it to itself when npm is told to end.
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { assertReady } from './ready.mjs';
import { runCommand } from './run-command.mjs';
import { assertFreePorts } from './test-ports.mjs';

assertReady();
await assertFreePorts();

const reports = mkdtempSync(join(tmpdir(), 'velno-tests-'));
const unitReport = join(reports, 'unit.json');
const browserReport = join(reports, 'browser.json');
const phoneReport = join(reports, 'phone.json');
process.on('exit', () => rmSync(reports, { recursive: true, force: true }));

/** The unit tests take five minutes where there is one core for them. */
const UNIT_TESTS_LIMIT_MS = 900_000;

const failed = [];

/** Runs a command and tells whether it went well. A quiet one is heard only when it fails. */
async function step(name, command, args, { limitMs, quiet, report } = {}) {
  console.log(`\n== ${name}`);
  const env = { ...process.env, ...(report && { VELNO_REPORT: report }) };
  const run = () => runCommand(command, args, { env, limitMs, quiet });
  let result = await run();
  if (result.isTooLong) {
    console.log(`\n== ${name}, once more: they did not come to an end`);
    result = await run();
  }
  if (result.status === 0) return true;
  if (quiet) console.log(result.output);
  failed.push(name);
  return false;
}

const build = (name, target) =>
  step(name, process.execPath, ['scripts/build.mjs', target], { quiet: true });

/** Without npx, which ends before Playwright has stopped its servers. */
const playwright = (name, options, report) =>
  step(name, process.execPath, ['node_modules/@playwright/test/cli.js', 'test', ...options], {
    report,
  });

await step('Types', 'npx', ['tsc', '--noEmit']);
await step('Lint', 'npx', ['oxlint', '--deny-warnings']);
await step('Layout of the code', 'npm', ['run', 'check:format'], { quiet: true });
// Once in a long while a worker of Vitest never starts, and the run waits for it for ever.
await step(
  'Unit tests',
  'npx',
  ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${unitReport}`],
  { limitMs: UNIT_TESTS_LIMIT_MS },
);
const built = [
  await build('Build of the web app', 'web'),
  await build('Build of the web app with all features', 'all-features'),
  await build('Build of the gallery', 'gallery'),
];
if (built.every(Boolean)) {
  await playwright('Browser tests', [], browserReport);
} else {
  failed.push('Browser tests (not run)');
}
await playwright('Phone tests', ['-c', 'tests/phone'], phoneReport);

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

console.log(failed.length > 0 ? `\nFAILED: ${failed.join(', ')}` : '\nEverything passed.');
console.log(`${count.passed} passed, ${count.failed} failed, ${count.skipped} skipped`);
process.exit(failed.length > 0 ? 1 : 0);
