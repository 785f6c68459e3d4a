// Starts the app for development, in the browser unless told otherwise: npm start [-- --android]
import { spawn } from 'node:child_process';
import { assertConfiguration } from './configuration.mjs';
import { assertReady } from './ready.mjs';
import { gatherWebFiles } from './web-files.mjs';

assertReady();

const env = { ...process.env, EXPO_NO_TELEMETRY: '1', ...gatherWebFiles() };
assertConfiguration(env);

const wanted = process.argv.slice(2);
const command = ['node_modules/expo/bin/cli', 'start', ...(wanted.length > 0 ? wanted : ['--web'])];
const app = spawn(process.execPath, command, { env, stdio: 'inherit' });
// Ctrl+C reaches both; whoever ends this one by its id means the app too.
process.on('SIGTERM', () => app.kill());
app.on('exit', (code) => process.exit(code ?? 0));
