/*
 * Checks which dates a repeat rule yields, from its text to the visited times. The helper parses
 * the rule, walks it from a start to a last time, and collects what the visitor receives as short
 * text. The table compares those lists for rules with a COUNT, and the later tests cover missing
 * days and the ways a walk ends.
 */
import { expect, test } from 'vitest';
import { visitOccurrences } from './recurrence';
import { parseRecurrenceRule } from './recurrence-rule';

/** The dates of a rule, with the time where it is not that of the start. */
function occurrences(rule: string, start = '1997-09-02T09:00', last = '2100-01-01T00:00') {
  const parsed = parseRecurrenceRule(rule);
  if (!parsed) throw new Error(`Unreadable: ${rule}`);
  const found: string[] = [];
  // Made anew for each call, since the walk subtracts its costs from this object.
  const budget = { steps: 100_000 };
  visitOccurrences(parsed, Date.parse(`${start}Z`), Date.parse(`${last}Z`), budget, (wall) => {
    // With a start at 09:00, "1997-09-03T09:00" becomes "1997-09-03", while "1997-09-02T21:00"
    // keeps its time.
    found.push(new Date(wall).toISOString().slice(0, 16).replace(start.slice(10), ''));
    // False at the seventh time stops the walk, so a rule without COUNT can't fill the list
    // endlessly.
    return found.length < 7;
  });
  return found;
}

// The second of September 1997 was a Tuesday.
test.each([
  ['FREQ=DAILY;COUNT=3', '1997-09-02 1997-09-03 1997-09-04'],
  ['FREQ=DAILY;INTERVAL=10;COUNT=3', '1997-09-02 1997-09-12 1997-09-22'],
  ['FREQ=DAILY;BYDAY=MO,TU;COUNT=4', '1997-09-02 1997-09-08 1997-09-09 1997-09-15'],
  ['FREQ=DAILY;INTERVAL=2;BYDAY=TU,TH;COUNT=4', '1997-09-02 1997-09-04 1997-09-16 1997-09-18'],
  ['FREQ=DAILY;BYMONTH=1;COUNT=3', '1997-09-02 1998-01-01 1998-01-02'],
  ['FREQ=WEEKLY;COUNT=3', '1997-09-02 1997-09-09 1997-09-16'],
  [
    'FREQ=WEEKLY;INTERVAL=2;WKST=SU;BYDAY=TU,SU;COUNT=4',
    '1997-09-02 1997-09-14 1997-09-16 1997-09-28',
  ],
  [
    'FREQ=WEEKLY;INTERVAL=2;WKST=MO;BYDAY=TU,SU;COUNT=4',
    '1997-09-02 1997-09-07 1997-09-16 1997-09-21',
  ],
  ['FREQ=MONTHLY;BYDAY=1TU,-1TU;COUNT=4', '1997-09-02 1997-09-30 1997-10-07 1997-10-28'],
  ['FREQ=MONTHLY;BYDAY=MO,+1MO,MO;COUNT=3', '1997-09-02 1997-09-08 1997-09-15'],
  ['FREQ=MONTHLY;BYMONTHDAY=2,-1;COUNT=4', '1997-09-02 1997-09-30 1997-10-02 1997-10-31'],
  ['FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-2;COUNT=3', '1997-09-02 1997-09-29 1997-10-30'],
  ['FREQ=MONTHLY;INTERVAL=18;BYMONTHDAY=2;COUNT=2', '1997-09-02 1999-03-02'],
  ['FREQ=YEARLY;COUNT=3', '1997-09-02 1998-09-02 1999-09-02'],
  ['FREQ=YEARLY;BYMONTH=11;BYDAY=4TH;COUNT=3', '1997-09-02 1997-11-27 1998-11-26'],
  ['FREQ=YEARLY;BYDAY=20MO;COUNT=3', '1997-09-02 1998-05-18 1999-05-17'],
  ['FREQ=YEARLY;BYWEEKNO=20;BYDAY=MO;COUNT=3', '1997-09-02 1998-05-11 1999-05-17'],
  ['FREQ=YEARLY;BYYEARDAY=1,-1;COUNT=4', '1997-09-02 1997-12-31 1998-01-01 1998-12-31'],
  ['FREQ=YEARLY;BYMONTH=1,3;COUNT=3', '1997-09-02 1998-01-02 1998-03-02'],
  ['FREQ=DAILY;BYHOUR=9,21;COUNT=3', '1997-09-02 1997-09-02T21:00 1997-09-03'],
  ['FREQ=HOURLY;INTERVAL=8;COUNT=3', '1997-09-02 1997-09-02T17:00 1997-09-03T01:00'],
  ['FREQ=HOURLY;BYHOUR=9;COUNT=3', '1997-09-02 1997-09-03 1997-09-04'],
])('%s', (rule, dates) => {
  // The start comes first and uses up one of COUNT even where the rule doesn't pick it: COUNT=3
  // with Mondays gives Tuesday the 2nd, then two Mondays.
  expect(occurrences(rule)).toEqual(dates.split(' '));
});

test('days that a month or a year lacks are left out', () => {
  // Months without a 31st yield nothing and use up none of COUNT, so three occurrences reach May.
  expect(occurrences('FREQ=MONTHLY;COUNT=3', '2025-01-31T09:00')).toEqual([
    '2025-01-31',
    '2025-03-31',
    '2025-05-31',
  ]);
  expect(occurrences('FREQ=YEARLY;COUNT=2', '2024-02-29T09:00')).toEqual([
    '2024-02-29',
    '2028-02-29',
  ]);
});

test('a rule that never finds a day ends, and so does an endless one', () => {
  // Each year costs its 28 or 29 February days, so this ends by passing `last`, well within the
  // budget.
  expect(occurrences('FREQ=YEARLY;BYMONTH=2;BYMONTHDAY=30')).toEqual(['1997-09-02']);
  // Each hour costs one step, so the 100,000 steps run out after some eleven years, long before
  // 9999.
  expect(occurrences('FREQ=HOURLY;BYMONTH=2;BYMONTHDAY=30', undefined, '9999-01-01T00:00')).toEqual(
    ['1997-09-02'],
  );
  // `last` is inclusive: the occurrence exactly on it still counts.
  expect(occurrences('FREQ=DAILY', undefined, '1997-09-03T09:00')).toHaveLength(2);
});
