import { spawnSync } from 'node:child_process';

/** Ends the command with one plain sentence where a setting of the build is wrong. */
export function assertConfiguration(env) {
  // Expo answers a bad setting with a stack of frames; the setting's own sentence is enough.
  const command = ['node_modules/expo/bin/cli', 'config', '--json'];
  const config = spawnSync(process.execPath, command, { env, encoding: 'utf8' });
  if (config.status === 0) return;
  const said = `${config.stderr}${config.stdout}`.split('\n').map((line) => line.trim());
  const reason = said.find((line) => line && !/^at |Error reading Expo config/.test(line));
  console.error(`app.config.ts: ${reason ?? 'it could not be read.'}`);
  process.exit(1);
}
