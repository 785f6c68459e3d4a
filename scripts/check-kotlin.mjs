// Checks the types of the app's own Kotlin, without Android's SDK: against the sources of Expo's
// modules, and stubs of what else the phone offers. It needs Java, and fetches the compiler once.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { assertReady } from './ready.mjs';

/** The one that React Native builds with. */
const VERSION = '2.1.20';
const STORE = `.cache/kotlin-${VERSION}`;
const COMPILER = `${STORE}/node_modules/kotlin-compiler/lib`;

const EXPO = 'node_modules/expo-modules-core/android/src';
const EXPO_KOTLIN = `${EXPO}/main/java/expo/modules/kotlin`;
const SOURCES = [
  ...readdirSync('modules').map((name) => `modules/${name}/android/src/main/java`),
  'tests/kotlin/stubs',
  `${EXPO}/withoutCompose`,
  ...['modules', 'objects', 'functions', 'exception', 'Promise.kt', 'AppContext.kt'].map(
    (name) => `${EXPO_KOTLIN}/${name}`,
  ),
];

const PROGRAM = [
  'kotlin-compiler',
  'kotlin-stdlib',
  'kotlin-reflect',
  'kotlinx-coroutines-core-jvm',
  'kotlin-script-runtime',
];
const LIBRARIES = ['kotlin-stdlib', 'kotlinx-coroutines-core-jvm', 'annotations-13.0'];
const OPTIONS = ['-no-stdlib', '-no-reflect', '-jvm-target', '17', '-Xreport-all-warnings'];

/** The compiler's own message, with the file that it is about, if any. */
const MESSAGE = /^(?:(\S.*?\.(?:kt|java)):\d+:\d+: )?(?:error|warning|exception): /;

assertReady();
assertVersion();
fetchCompiler();
const faults = compile();
if (faults) fail(faults);
console.log('The Kotlin of all modules has the right types.');

function fail(why) {
  console.error(why);
  process.exit(1);
}

function assertVersion() {
  const versions = readFileSync('node_modules/react-native/gradle/libs.versions.toml', 'utf8');
  const wanted = /^kotlin = "(.+)"/m.exec(versions)?.[1];
  if (wanted !== VERSION) fail(`React Native builds with Kotlin ${wanted}, not ${VERSION}.`);
}

/** It has 87 MB, which nobody needs who doesn't change the modules. */
function fetchCompiler() {
  // npm writes this file last.
  if (existsSync(`${STORE}/node_modules/.package-lock.json`)) return;
  const wanted = ['--prefix', STORE, '--no-save', '--ignore-scripts', `kotlin-compiler@${VERSION}`];
  const { status } = spawnSync('npm', ['install', ...wanted], { stdio: 'inherit' });
  if (status !== 0) fail('The Kotlin compiler could not be fetched.');
}

/** What is wrong, in the compiler's words. */
function compile() {
  const jars = (names) => names.map((name) => `${COMPILER}/${name}.jar`).join(delimiter);
  const output = mkdtempSync(join(tmpdir(), 'velno-kotlin-'));
  const program = ['-cp', jars(PROGRAM), 'org.jetbrains.kotlin.cli.jvm.K2JVMCompiler'];
  const task = [...OPTIONS, '-cp', jars(LIBRARIES), '-d', output, ...SOURCES];
  const { error, signal, status, stdout, stderr } = spawnSync('java', [...program, ...task], {
    encoding: 'utf8',
    // Without a language, Java finds no file in a folder whose name has more than ASCII in it.
    env: { ...process.env, LC_ALL: 'C.UTF-8' },
    maxBuffer: 2 ** 28,
  });
  rmSync(output, { recursive: true, force: true });
  if (error) return `Java could not be started: ${error.message}`;

  const said = stdout + stderr;
  const messages = messagesOf(said);
  // With errors, which Expo's sources always have here, it ends with 1.
  if (status !== 0 && (status !== 1 || messages.length === 0)) {
    return `${said}The compiler gave up: ${signal ?? `exit code ${status}`}.`;
  }
  return messages
    .filter(({ file }) => !file?.startsWith(EXPO))
    .map(({ text }) => text)
    .join('\n');
}

/** Expo's sources are checked as well, and lack classes of React Native and AndroidX. */
function messagesOf(said) {
  const messages = [];
  for (const line of said.split('\n')) {
    const begins = MESSAGE.exec(line);
    if (begins) messages.push({ file: begins[1], text: line });
    else if (messages.length > 0) messages.at(-1).text += `\n${line}`;
  }
  return messages;
}
