import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { SCREENS, TABS } from '@/domain/paths';
import { SCREEN_ROUTES } from '../../tests/screen-routes';

/** Where a sign-in on another page comes back to: it shows nothing and leads on. */
const OPEN_TO_ALL = ['auth'];

// The router also opens screens that the root layout doesn't name: without a title, and to anyone
// with a link, signed in or not.
test('every screen has its place in the root layout', () => {
  const layout = ['root-layout', 'main-screens']
    .map((file) => readFileSync(`src/shell/${file}.tsx`, 'utf8'))
    .join('');
  const screens = SCREEN_ROUTES.filter((route) => !route.startsWith('(tabs)/'));
  expect(screens).toContain('receipt/new');
  const isNamed = (screen: string) =>
    layout.includes(`name="${screen}"`) || layout.includes(`['${screen}'`);
  expect(screens.filter((screen) => !isNamed(screen))).toEqual(OPEN_TO_ALL);
});

test('paths are made to the screens that there are, and to all of them', () => {
  const names = SCREEN_ROUTES.map((route) => route.replace('(tabs)/', '').split('/')[0]!);
  const opened = new Set(names.filter((name) => name !== 'index' && !OPEN_TO_ALL.includes(name)));
  expect([...SCREENS]).toEqual([...opened].sort());
});

test('the tabs are told from the screens that open above them', () => {
  const tabs = SCREEN_ROUTES.filter((route) => route.startsWith('(tabs)/'));
  const names = tabs.map((route) => route.replace(/^\(tabs\)\/(index$)?/, ''));
  expect(names.sort()).toEqual([...TABS].sort());
});
