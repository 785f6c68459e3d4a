/*
 * Checks the wording of the notice about a calendar that returned too few events: its title, and
 * the days of the missing shifts in its text.
 */
import { expect, it } from 'vitest';
import { eventKey } from '../../records/calendar-event';
import { daysLater, eventOf, NOW, shiftOf } from '../test-world/records';
import { collapseRepeatedWords, syncHoldText, syncHoldTitle } from './held-calendars';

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
  // Words are compared by their letters and digits. A lone dash is kept and doesn't end a run, so
  // `WORK` after it still repeats `work,` and is dropped.
  expect(collapseRepeatedWords(' Work  work, – WORK plan — plan')).toBe('Work – plan —');
});

it.each([
  [0, undefined],
  [1, 'Your shift on Mar 10 is missing.'],
  [2, 'Your shifts on Mar 10 and Mar 11 are missing.'],
  [5, 'Your shifts on Mar 10, Mar 11, Mar 12, Mar 13 and Mar 14 are missing.'],
  [6, 'Your shifts on Mar 10, Mar 11, Mar 12, Mar 13 and 2 other days are missing.'],
])('names the days of %i missing shifts', (count, expected) => {
  const events = Array.from({ length: 9 }, (_, day) => daysLater(eventOf(), day));
  const listed = events.map((event, day) => ({ ...event, externalId: `g${day}` }));
  const hold = { at: NOW, missing: 9, mirrored: 9, events: listed.slice(0, count).map(eventKey) };
  // The shifts come in reverse, so the order of the days must come from sorting. Nine are passed,
  // but only those whose events the hold lists may be named.
  const text = syncHoldText(hold, listed.map((event) => shiftOf(event)).reverse());
  const [first = ''] = text
    .replaceAll('\u00a0', ' ')
    .split(" We didn't change anything, and offer no new shifts from there");
  // Without missing shifts the text begins with "We" and has no space before it to split at.
  expect(first.startsWith('We') ? undefined : first).toBe(expected);
});
