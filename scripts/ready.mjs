import { existsSync } from 'node:fs';

/** Ends the command with one plain sentence where this machine or folder isn't ready for it. */
export function assertReady() {
  const problem = firstProblem();
  if (!problem) return;
  console.error(problem);
  process.exit(1);
}

function firstProblem() {
  // Expo reads the configuration by require(), also from newer modules. Not all versions can.
  if (!process.features.require_module) {
    return `Velno needs Node.js 22.12 or newer, or 20.19; this is ${process.versions.node}.`;
  }
  for (const file of ['app.config.ts', 'tsconfig.json', 'src/routes/_layout.tsx']) {
    if (!existsSync(file)) {
      return `The file ${file} is missing: git checkout ${file} brings it back.`;
    }
  }
  if (!existsSync('node_modules/expo')) return 'The packages are missing: run npm ci first.';
  return null;
}
