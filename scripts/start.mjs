// Starts the app for development: in the browser, or with `-- --android` on a phone.
import { spawn } from 'node:child_process';
import { assertConfiguration } from './configuration.mjs';
import { installedProgram } from './programs.mjs';
import { assertReady } from './ready.mjs';
import { gatherWebFiles } from './web-files.mjs';

assertReady();

const env = {
  ...process.env,
  EXPO_NO_TELEMETRY: '1',
  // It leads to Expo Go.
  EXPO_NO_QR_CODE: '1',
  // It would ask whoever has just installed the packages to install others.
  EXPO_NO_DEPENDENCY_VALIDATION: '1',
  ...gatherWebFiles(),
};
// Expo ends when it can't open a browser. So it only says the address, as over SSH.
if (!canOpenBrowser()) env.BROWSER = 'none';
assertConfiguration(env);

const wanted = process.argv.slice(2);
const app = spawn(process.execPath, ['node_modules/expo/bin/cli', ...expoCommand()], {
  env,
  stdio: 'inherit',
});
// Ctrl+C reaches both; whoever ends this one by its id means the app too.
process.on('SIGTERM', () => app.kill());
app.on('exit', (code) => process.exit(code ?? 0));

function canOpenBrowser() {
  const { BROWSER, DISPLAY, WAYLAND_DISPLAY, WSL_DISTRO_NAME } = process.env;
  if (process.platform !== 'linux' || BROWSER || WSL_DISTRO_NAME) return true;
  return Boolean((DISPLAY || WAYLAND_DISPLAY) && installedProgram('xdg-open'));
}

function expoCommand() {
  // `expo start --android` would open Expo Go, which has none of the app's own native code.
  if (wanted.includes('--android')) {
    return ['run:android', ...wanted.filter((argument) => argument !== '--android')];
  }
  return ['start', ...(wanted.length > 0 ? wanted : ['--web'])];
}
