/*
 * Runs shifts and candidate events through deriveCalendarEntries and checks what the schedule
 * makes of the resulting entries: month totals, agenda, runs, bars and the next shift. Most tests
 * build their records with night or shiftOf and pass them through entriesOf, so they also rely on
 * the order in which entries come out. Times are local, and one group of tests changes the time
 * zone, which is put back after each test. The place tests at the end use plain objects instead of
 * derived entries.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { agendaByDay, collapseFreeDays } from './agenda';
import {
  countByCalendarFilter,
  deriveCalendarEntries,
  pressingChanges,
  type CalendarEntry,
} from './calendar-entries';
import { bucketSpansByDay, layoutCalendarSpans, monthBarShowsGlyph } from './calendar-spans';
import { monthSections, monthSummary, monthSummaryParts } from './month-summary';
import { nextRunLabel, nextShift, startsInLabel, upcomingGlance } from './next-shift';
import { placeBadges, placeCode } from './place-badges';
import { runLabel, runPositions } from './schedule-runs';
import {
  allDayShiftOf,
  assignmentOf,
  candidateOf,
  hospitalOf,
  local,
  shiftOf,
} from './test-records';

// The all-day tests stub TZ. Left in place, the last zone would also apply to the tests that
// follow.
afterEach(() => {
  vi.unstubAllEnvs();
});

/**
 * Taken from the function's own parameter, so a new kind of record can be used here without a
 * second list of fields.
 */
type Records = Partial<Parameters<typeof deriveCalendarEntries>[0]>;

/**
 * The two empty lists let a test name just the records it is about; what it passes replaces them.
 */
function entriesOf(records: Records): CalendarEntry[] {
  return deriveCalendarEntries({ shifts: [], candidates: [], ...records });
}

/**
 * Takes days 1 to 8 only: both dates put a 0 before the number, and from day 9 the end would read
 * "010".
 */
const night = (id: string, day: number, fields = {}) =>
  shiftOf(id, `2026-03-0${day} 19:00`, `2026-03-0${day + 1} 07:00`, fields);

describe('entries', () => {
  // "gone" and "deleted" are both deleted, but "deleted" has an event id and is among the changed
  // ids, and it alone is listed. "kept" was called off too, yet keptAt makes it verified and not
  // cancelled.
  test('are the shifts, and the events that may become some', () => {
    const entries = entriesOf({
      shifts: [
        night('gone', 1, { deletedAt: local('2026-03-01 08:00') }),
        night('deleted', 2, { deletedAt: local('2026-03-01 08:00'), externalId: 'event-known' }),
        night('called-off', 3, { sourceState: 'cancelled' }),
        night('kept', 4, {
          sourceState: 'cancelled',
          keptAt: local('2026-03-01 08:00'),
          assignmentId: 'block',
        }),
      ],
      candidates: [
        candidateOf('known', '2026-03-02 19:00', '2026-03-03 07:00'),
        candidateOf('new', '2026-03-04 19:00', '2026-03-05 07:00'),
        { ...candidateOf('no', '2026-03-05 07:00', '2026-03-05 19:00'), status: 'ignored' },
      ],
      assignments: [assignmentOf('block')],
      changedShiftIds: new Set(['deleted']),
      includeIgnored: true,
    });

    expect(entries.map((e) => [e.id, e.verification, e.cancelled, e.shiftType])).toEqual([
      ['deleted', 'changed', true, 'night'],
      ['called-off', 'changed', true, 'night'],
      ['kept', 'verified', false, 'night'],
      ['new', 'detected', false, 'night'],
      ['no', 'ignored', false, 'day'],
    ]);
    // The shift names no hospital itself, so "alder" has to come through its assignment. It ends
    // on the 5th but counts for the 4th alone, the day it starts.
    expect(entries[2]).toMatchObject({
      hospitalId: 'alder',
      from: '2026-03-04',
      to: '2026-03-04',
    });
    // Review holds the two changed entries and the detected one. The ignored entry counts under
    // "all" only, which is why 3 and 1 do not add up to 5.
    expect(countByCalendarFilter(entries)).toEqual({ all: 5, review: 3, verified: 1 });
  });
});

describe('months', () => {
  // In cents: 180_000 shows as $1,800.00. A pay of 0 is still shown, while an id that is missing
  // here gives undefined and adds no pay to the line.
  const pay: Record<string, number> = { day: 180_000, long: 0 };
  const payFor = ({ id }: CalendarEntry) => pay[id];

  // A night belongs wholly to the month it starts in: the one from 31 March brings all 12 hours,
  // the one from 28 February none. Hours are real time, so the night of 7 March has 11, as the
  // clocks skip one. 12.25 and 12 make 24.25, shown as 24.3.
  test.each<[string, Records, string]>([
    [
      'a day of 12.25 h and a night of 12 h',
      {
        shifts: [shiftOf('day', '2026-03-02 07:00', '2026-03-02 19:15'), night('n', 3)],
      },
      '2 shifts · 1 night · 24.3 h · $1,800.00 expected',
    ],
    [
      'a night into the next month, with all its hours',
      { shifts: [shiftOf('last', '2026-03-31 19:00', '2026-04-01 07:00')] },
      '1 shift · 1 night · 12 h',
    ],
    [
      'a night into this month',
      { shifts: [shiftOf('first', '2026-02-28 19:00', '2026-03-01 07:00')] },
      'No shifts this month',
    ],
    [
      'the night in which the clocks go forward',
      { shifts: [night('spring', 7)] },
      '1 shift · 1 night · 11 h',
    ],
    [
      'an all-day shift, which has no hours',
      { shifts: [allDayShiftOf('long', ['2026-03-04', '2026-03-06'], '-06:00')] },
      '1 shift · $0.00 expected',
    ],
    [
      'an event in review',
      { candidates: [candidateOf('new', '2026-03-04 19:00', '2026-03-05 07:00')] },
      'No shifts this month',
    ],
  ])('%s', (_name, records, text) => {
    const summary = monthSummary(entriesOf(records), '2026-03-15', payFor);
    expect(monthSummaryParts(summary).join(' · ')).toBe(text);
  });

  // "changed" counts as a shift and for review; the cancelled night and the new event count for
  // review only. That makes 1 and 3 out of three records.
  test('what waits for the user is counted, a changed shift as both', () => {
    const entries = entriesOf({
      shifts: [night('changed', 2), night('off', 3, { sourceState: 'cancelled' })],
      candidates: [candidateOf('new', '2026-03-04 19:00', '2026-03-05 07:00')],
      changedShiftIds: new Set(['changed']),
    });
    expect(monthSummary(entries, '2026-03-01')).toMatchObject({ shifts: 1, review: 3 });
  });

  // At 06:00 on the 5th, the night of the 2nd has been over for 47 hours and drops out, while that
  // of the 3rd has been over for 23 and stays. "same" lies ahead but has not changed.
  test('a change presses until its shift has been over for a day', () => {
    const shifts = [night('two-days-ago', 2), night('last', 3), night('next', 8), night('same', 8)];
    const changedShiftIds = new Set(['two-days-ago', 'last', 'next']);
    const entries = entriesOf({ shifts, changedShiftIds });
    const ids = pressingChanges(entries, local('2026-03-05 06:00')).map(({ id }) => id);
    expect(ids).toEqual(['last', 'next']);
  });

  // The month of the given day counts as coming as a whole, so 03-01 is listed although it is past
  // on the 15th. Past months turn round inside as well: 02-11 stands before 02-10.
  test('the coming months are listed first, then the past ones from the newest back', () => {
    const shifts = ['01-05', '01-20', '02-10', '02-11', '03-01', '03-30', '04-02'].map((day) =>
      shiftOf(day, `2026-${day} 07:00`, `2026-${day} 19:00`),
    );
    const sections = monthSections(entriesOf({ shifts }), '2026-03-15');
    expect(sections.map(({ entries }) => entries.map(({ id }) => id))).toEqual([
      ['03-01', '03-30'],
      ['04-02'],
      ['02-11', '02-10'],
      ['01-20', '01-05'],
    ]);
  });

  // The long entry covers the 1st to the 3rd. It is listed on the 2nd, the first day asked for,
  // and the 3rd then folds in with the free days. The night of the 6th leaves the 7th free, and a
  // single free day has the same from and to.
  test('the agenda lists a long entry once and folds free days together', () => {
    const entries = entriesOf({
      shifts: [allDayShiftOf('on', ['2026-03-01', '2026-03-04'], '-06:00'), night('n', 6)],
    });
    const days = [2, 3, 4, 5, 6, 7].map((day) => `2026-03-0${day}`);
    const items = collapseFreeDays(agendaByDay(entries, days));
    expect(items).toMatchObject([
      { kind: 'day', day: '2026-03-02', entries: [{ id: 'on' }] },
      { kind: 'free', from: '2026-03-03', to: '2026-03-05' },
      { kind: 'day', day: '2026-03-06', entries: [{ id: 'n' }] },
      { kind: 'free', from: '2026-03-07', to: '2026-03-07' },
    ]);
  });
});

test('shifts that start together stand in one order, however a phone has stored them', () => {
  const shifts = [night('first', 1), night('last', 1)];
  const idsOf = (stored: typeof shifts) => entriesOf({ shifts: stored }).map(({ id }) => id);
  // toReversed makes a copy. Reversing in place would hand both calls the same order and prove
  // nothing.
  expect(idsOf(shifts.toReversed())).toEqual(idsOf(shifts));
});

// The ids run against the expected order, so sorting by id alone would fail here.
test('a shift stands before an event that may be one and starts with it', () => {
  const candidates = [candidateOf('a', '2026-03-01 19:00', '2026-03-02 07:00')];
  const entries = entriesOf({ shifts: [night('b', 1)], candidates });
  expect(entries.map(({ id }) => id)).toEqual(['b', 'a']);
});

describe('runs', () => {
  // Positions are keyed by the entry objects themselves, so the lookup needs the very array that
  // runPositions was given.
  const labels = (entries: CalendarEntry[]) => {
    const positions = runPositions(entries);
    return entries.map((entry) => {
      const position = positions.get(entry);
      return position && runLabel(position);
    });
  };

  // The shift at Birch forms a block of its own and does not break the run around it. The second
  // title differs in case and spaces only, which titleKey folds away. The run ends on the 3rd, so
  // a shift on the 5th is past the 4th and starts anew.
  test('hold what follows without a free day, at one place', () => {
    const location = 'Birch';
    const shifts = [
      night('1', 1),
      night('1 elsewhere', 2, { location }),
      night('2', 2, { title: ' ed  SHIFT' }),
      night('3', 3),
      night('alone', 5),
    ];
    expect(labels(entriesOf({ shifts }))).toEqual([
      'Night 1 of 3',
      undefined,
      'Night 2 of 3',
      'Night 3 of 3',
      undefined,
    ]);
  });

  // The block lasts to the 4th, so the night of the 5th still joins it. Had the night of the 2nd
  // pulled the end back, the run would have stopped at the 3rd.
  test('a long block never ends earlier for a short shift within it', () => {
    const block = allDayShiftOf('block', ['2026-03-01', '2026-03-05'], '-06:00');
    expect(labels(entriesOf({ shifts: [block, night('in', 2), night('after', 5)] }))).toEqual([
      'Shift 1 of 3',
      'Night 2 of 3',
      'Night 3 of 3',
    ]);
  });

  test.each(['America/New_York', 'America/Chicago', 'America/Los_Angeles'])(
    'all-day shifts synced in Chicago keep their dates in %s',
    (zone) => {
      // Set before the records are built, so that they and the times below are all read in this
      // zone.
      vi.stubEnv('TZ', zone);
      const shifts = [4, 5, 6].map((day) =>
        allDayShiftOf(`${day}`, [`2026-03-0${day}`, `2026-03-0${day + 1}`], '-06:00'),
      );
      const entries = entriesOf({ shifts });
      expect(labels(entries)).toEqual(['Shift 1 of 3', 'Shift 2 of 3', 'Shift 3 of 3']);

      // Midnight at -06:00 is 22:00 on the 3rd in Los Angeles and 01:00 on the 4th in New York.
      // Going by instants, the shift would already run at 23:30 in the one, and not yet at 00:30
      // in the other. The dates have to decide, at the end of the run too.
      const late = nextShift(entries, local('2026-03-03 23:30'));
      expect(late).toMatchObject({ inProgress: false, daysAway: 1, run: 3 });
      expect(nextShift(entries, local('2026-03-04 00:30'))).toMatchObject({ inProgress: true });
      expect(nextShift(entries, local('2026-03-06 23:30'))?.entry.id).toBe('6');
      expect(nextShift(entries, local('2026-03-07 00:30'))).toBeUndefined();
    },
  );

  // The long bar starts first and takes lane 0, so the night of the 2nd has to move to lane 1. The
  // long one ends on the 3rd, which frees lane 0 for the 4th.
  test('bars that meet lie in lanes of their own, the longer one first', () => {
    const shifts = [
      night('short', 2, { title: 'Call' }),
      allDayShiftOf('long', ['2026-02-27', '2026-03-04'], '-06:00'),
      night('next', 4, { title: 'Call' }),
    ];
    const spans = layoutCalendarSpans(entriesOf({ shifts }));
    expect(spans.map(({ entries, lane }) => [entries[0]?.id, lane])).toEqual([
      ['long', 0],
      ['short', 1],
      ['next', 0],
    ]);

    // The long bar began in February, so the first day in range shows its middle and not a start.
    const days = bucketSpansByDay(spans, '2026-03-01', '2026-03-04');
    const drawn = [...days].map(([day, segments]) => [
      day.slice(8),
      ...segments.map(({ position }) => position),
    ]);
    expect(drawn).toEqual([
      ['01', 'middle'],
      ['02', 'middle', 'single'],
      ['03', 'end'],
      ['04', 'single'],
    ]);
  });

  // With this code and these sizes the limit lies between 36 and 40. A width of 0 counts as having
  // room.
  test('a bar shows its glyph where there is room', () => {
    const bar = { code: 'EVH', fontSize: 10, glyphSize: 12 };
    const shows = [40, 36, 0].map((width) => monthBarShowsGlyph({ ...bar, width }));
    expect(shows).toEqual([true, false, true]);
  });
});

describe('the next shift', () => {
  // Three nights at one hospital, with a day shift of the same hospital after them that may not be
  // counted among the nights.
  const shifts = [
    night('1', 4, { hospitalId: 'alder' }),
    night('2', 5, { hospitalId: 'alder' }),
    // Another hospital's shift lies between the nights.
    shiftOf('birch', '2026-03-06 07:00', '2026-03-06 17:00', { hospitalId: 'birch' }),
    night('3', 6, { hospitalId: 'alder' }),
    shiftOf('day', '2026-03-07 09:00', '2026-03-07 19:00', { hospitalId: 'alder' }),
  ];
  const candidates = [candidateOf('maybe', '2026-03-02 07:00', '2026-03-02 19:00')];

  // Days are counted by date, so two minutes around midnight turn "Tomorrow" into "Today". The
  // start belongs to the shift and the end does not: at 07:00 on the 5th the next night is meant,
  // and the run counts only the 2 nights left.
  test.each([
    ['2026-02-27 12:00', 'In 5 days', '3 nights'],
    ['2026-03-03 23:59', 'Tomorrow', '3 nights'],
    ['2026-03-04 00:01', 'Today', '3 nights'],
    ['2026-03-04 19:00', 'Now', '3 nights'],
    ['2026-03-05 06:59', 'Now', '3 nights'],
    ['2026-03-05 07:00', 'Today', '2 nights'],
    ['2026-03-07 08:00', 'Today', undefined],
  ])('at %s', (now, starts, run) => {
    const next = nextShift(entriesOf({ shifts, candidates }), local(now));
    expect(next && [startsInLabel(next), nextRunLabel(next)]).toEqual([starts, run]);
  });

  // The event on the 2nd comes before all the shifts, yet it leads only when there are none. The
  // shift that leads is also the first of the upcoming ones, within the limit of 2, whereas a
  // suggestion is not listed there.
  test('is a possible one when no other is left', () => {
    const entries = entriesOf({ shifts, candidates });
    const glance = upcomingGlance(entries, local('2026-03-01 12:00'), 2);
    expect(glance.hero).toMatchObject({ kind: 'shift', entry: { id: '1' } });
    expect(glance.upcoming.map(({ id }) => id)).toEqual(['1', '2']);

    const possible = upcomingGlance(entriesOf({ candidates }), local('2026-03-01 12:00'));
    expect(possible).toMatchObject({ hero: { kind: 'suggestion', daysAway: 1 }, upcoming: [] });
  });
});

describe('places', () => {
  // The ’s is dropped first, else its s would count as a word and give "CSH". A single word lends
  // its first three letters, and a name of nothing but stop words has no code.
  test.each([
    ['Example Valley Hospital', 'EVH'],
    ['The Children’s Hospital of Åre', 'CHA'],
    ['Birch', 'BIR'],
    ['At the', '?'],
  ])('%s is %s', (name, code) => {
    expect(placeCode(name)).toBe(code);
  });

  // Hospitals in use go first: "Alder Bay 2" takes AB2 by its own name and "Alder Bay" takes AB,
  // so "Ash Bluff" gets AB3 and the place "AB" gets AB4. The unused hospital takes neither code
  // nor slot. The last entry names "Alder Bay" in its address and so shares that hospital's badge.
  test('no two share a code', () => {
    const hospitals = [
      hospitalOf('a', { name: 'Alder Bay 2' }),
      hospitalOf('b', { name: 'Alder Bay' }),
      hospitalOf('c', { name: 'Ash Bluff' }),
      hospitalOf('unused', { name: 'Ash Bank' }),
    ];
    const entries = [
      { id: '1', title: 'Shift', location: 'AB, Room 4' },
      { id: '2', title: 'Shift', location: 'ab\nRoom 5' },
      { id: '3', title: 'Shift', hospitalId: 'c' },
      { id: '4', title: 'Shift', hospitalId: 'b', location: 'Elsewhere' },
      { id: '5', title: 'Shift', hospitalId: 'a' },
      { id: '6', title: 'Oak Bay', location: '' },
      { id: 'without its hospital', title: 'Shift', location: 'ALDER BAY, Room 6' },
    ];
    const badges = placeBadges(entries, hospitals);
    const shown = entries.map(({ id }) => `${badges.get(id)?.code} ${badges.get(id)?.slot}`);
    expect(shown).toEqual(['AB4 3', 'AB4 3', 'AB3 2', 'AB 1', 'AB2 0', 'OB 4', 'AB 1']);

    // Even at the first hospital, further entries change no badge.
    const extra = { id: '7', title: 'Dentist', hospitalId: 'a' };
    // Without entry 5 no main entry uses hospital "a". If the extra one counted as use, "a" would
    // take slot 0 and AB2 and shift the others; instead it comes last, in slot 4.
    const without = entries.filter(({ id }) => id !== '5');
    const plain = placeBadges(without, hospitals);
    const extended = placeBadges(without, hospitals, [extra]);
    expect(extended.get('7')).toMatchObject({ name: 'Alder Bay 2', slot: 4 });
    for (const [id, badge] of plain) expect(extended.get(id)).toEqual(badge);
  });
});
