import { existsSync } from 'node:fs';

const LEAST = [20, 19];

/** Ends the command with one plain sentence where this machine or folder isn't ready for it. */
export function assertReady() {
  const problem = firstProblem();
  if (!problem) return;
  console.error(problem);
  process.exit(1);
}

function firstProblem() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < LEAST[0] || (major === LEAST[0] && minor < LEAST[1])) {
    return `Velno needs Node.js ${LEAST.join('.')} or newer; this is ${process.versions.node}.`;
  }
  for (const file of ['app.config.ts', 'tsconfig.json', 'src/routes/_layout.tsx']) {
    if (!existsSync(file)) {
      return `The file ${file} is missing: git checkout ${file} brings it back.`;
    }
  }
  if (!existsSync('node_modules/expo')) return 'The packages are missing: run npm ci first.';
  return null;
}
