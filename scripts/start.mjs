// Starts the app for development, in the browser unless told otherwise: npm start [-- --android]
import { spawn, spawnSync } from 'node:child_process';
import { assertReady } from './ready.mjs';

assertReady();

const EXPO = 'node_modules/expo/bin/cli';
const env = { ...process.env, EXPO_NO_TELEMETRY: '1' };

// Expo answers a bad setting with a stack of frames; the setting's own sentence is enough.
const config = spawnSync(process.execPath, [EXPO, 'config', '--json'], { env, encoding: 'utf8' });
if (config.status !== 0) {
  const said = `${config.stderr}${config.stdout}`.split('\n').map((line) => line.trim());
  const reason = said.find((line) => line && !/^at |Error reading Expo config/.test(line));
  console.error(`app.config.ts: ${reason ?? 'it could not be read.'}`);
  process.exit(1);
}

const wanted = process.argv.slice(2);
const app = spawn(process.execPath, [EXPO, 'start', ...(wanted.length > 0 ? wanted : ['--web'])], {
  env,
  stdio: 'inherit',
});
app.on('exit', (code) => process.exit(code ?? 0));
