import { spawnSync } from 'node:child_process';

/** Builds the app as the phone runs it, but as a script that Node.js can read. */
export default function buildApp(): void {
  const command = ['scripts/build.mjs', 'phone'];
  const { status, stdout, stderr } = spawnSync(process.execPath, command, { encoding: 'utf8' });
  if (status !== 0) throw new Error(`The app could not be built.\n${stdout}${stderr}`);
}
