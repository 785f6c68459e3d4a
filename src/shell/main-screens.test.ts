import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/** Where a sign-in on another page comes back to: it shows nothing and leads on. */
const OPEN_TO_ALL = ['auth'];

// The router also opens screens that the root layout doesn't name: without a title, and to anyone
// with a link, signed in or not.
test('every screen has its place in the root layout', () => {
  const layout = ['root-layout', 'main-screens']
    .map((file) => readFileSync(`src/shell/${file}.tsx`, 'utf8'))
    .join('');
  const screens = readdirSync('src/routes', { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.tsx') && !/^\(tabs\)\/|^\+|^_layout/.test(file))
    .map((file) => file.replace(/\.tsx$/, ''));
  expect(screens).toContain('receipt/new');
  const isNamed = (screen: string) =>
    layout.includes(`name="${screen}"`) || layout.includes(`['${screen}'`);
  expect(screens.filter((screen) => !isNamed(screen))).toEqual(OPEN_TO_ALL);
});
