import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { laterModules } from './later-modules';

// Keeps the hand-written table equal to the `import()` calls in the sources, leaving out tests and
// packages.
it('has what the app asks for later, and nothing else', () => {
  const asked = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test)\.tsx?$/.test(file))
    .flatMap((file) => [
      ...readFileSync(join('src', file), 'utf8').matchAll(/import\('((?:@|\.+)\/.+?)'\)/g),
    ])
    .map(([, name]) => name)
    // These are the later routes themselves.
    .filter((name) => name !== './later-routes');
  // Names compare as written: two files asking for one module count once, but another spelling
  // needs its own key.
  expect([...new Set(asked)].sort()).toEqual(Object.keys(laterModules).sort());
});
