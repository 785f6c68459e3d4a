import { expect, it } from 'vitest';
import { collapseRepeatedWords, syncHoldTitle } from './held-calendars';

it.each([
  ['google', 'Work Calendar', 'Work calendar'],
  ['google', 'Calendar calendar', 'Google calendar'],
  ['device', undefined, 'phone calendar'],
  ['device', 'Your shifts', 'shifts calendar'],
  ['ics', 'Anything', 'schedule feed'],
] as const)('calls the %s calendar %s "Your %s"', (provider, name, expected) => {
  expect(syncHoldTitle(provider, name)).toBe(
    `Your ${expected} returned far fewer events than usual`,
  );
});

it('drops repeated words, whatever their case and marks', () => {
  expect(collapseRepeatedWords(' Work  work, – WORK plan — plan')).toBe('Work – plan —');
});
