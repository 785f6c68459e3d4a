/*
 * Checks the way from a drive and the user's records to a proposed classification, its wording and
 * its place in the review. A table of drives runs through the suggestion code and the text code
 * together, against one set of places, assignments and shifts. The later tests pin when two drives
 * share a route, and follow a rule from the decisions it is derived from, through the question to
 * the user, to its effect on suggestions.
 */
import { describe, expect, it, test } from 'vitest';
import type { DetectedDrive, DriveClassification, DrivePlace } from '../records/drive';
import { allDayShiftOf, assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';
import { driveReview } from './drive-review';
import { suggestDriveClassification, type SuggestionRecords } from './drive-suggestions';
import { driveRouteLabel, driveSuggestionReasonText } from './drive-texts';
import { deriveRouteRules, routeKey, type RouteRule } from './routes';

const HOME = { lat: 30.2, lng: -97.7 };
const MERCY = { lat: 31.5, lng: -97.1 };
/** A degree of latitude is 111.2 kilometers long. */
const northOfMercy = (meters: number) => ({ ...MERCY, lat: MERCY.lat + meters / 111_195 });

/**
 * Starts the drive 30 minutes before the given end. Both moments are compared with the shifts, so
 * an end at 20:30 also brings a start at 20:00 into play.
 */
function driveOf(id: string, end: string, fields: Partial<DetectedDrive> = {}): DetectedDrive {
  const start = new Date(Date.parse(local(end)) - 30 * 60_000).toISOString();
  return { id, start, end: local(end), from: HOME, to: MERCY, miles: 12, ...fields };
}

/**
 * The second place has neither a label nor a hospital record, but it has an assignment of its own,
 * which competes with the one at Mercy for drives that end near both.
 */
const places: DrivePlace[] = [
  { hospitalId: 'mercy', coordinates: MERCY, label: ' Mercy ER ' },
  { hospitalId: 'next door', coordinates: northOfMercy(300) },
];

/**
 * The clinic shift overlaps the day shift and begins half an hour before it, so a drive in the
 * early morning has two candidates. With no hospital to name it, its title has to serve.
 */
const records = {
  hospitals: [hospitalOf('mercy', { name: 'Mercy' })],
  assignments: [
    assignmentOf('march', { hospitalId: 'mercy' }),
    assignmentOf('next door', { hospitalId: 'next door' }),
  ],
  shifts: [
    shiftOf('day', '2026-03-05 07:00', '2026-03-05 19:00', { assignmentId: 'march' }),
    shiftOf('clinic', '2026-03-05 06:30', '2026-03-05 08:00', { title: 'Clinic' }),
    shiftOf('deleted', '2026-03-20 07:00', '2026-03-20 19:00', { deletedAt: local('2026-03-01') }),
    allDayShiftOf('whole day', ['2026-04-03', '2026-04-04'], '-05:00'),
  ],
  places,
};

describe('what a drive is taken for', () => {
  // Shows the assignment's id only where no shift was found, since the shift's id comes first.
  const suggest = (drive: DetectedDrive, changes: Partial<SuggestionRecords> = {}) => {
    const found = suggestDriveClassification(drive, { ...records, rules: [], ...changes });
    const { reason, classification, shiftId, assignmentId } = found;
    const text = driveSuggestionReasonText(found, records);
    return [reason, classification, shiftId ?? assignmentId, text];
  };
  const noMatch = [
    'no_match',
    'unknown',
    undefined,
    'Nothing links this drive to a shift or assignment',
  ];
  const away = { to: northOfMercy(5_000) };

  // The first drive ends at 06:30, just when the clinic shift begins, but a hospital match admits
  // only shifts of that assignment or hospital, so the day shift at 07:00 wins. The drive that
  // ends at 20:30 began at 20:00, 60 minutes after the day shift. An end at 05:00 is exactly 90
  // minutes before 06:30 and still counts, while 04:59 does not. The drive at 23:30 is half an
  // hour from the midnight of an all-day shift, which is no edge to compare with.
  it.each<[string, string, Partial<DetectedDrive>, unknown[]]>([
    [
      'to work, although another shift begins nearer',
      '2026-03-05 06:30',
      { to: northOfMercy(100) },
      ['hospital_and_shift', 'business', 'day', 'Ended near Mercy around your shift'],
    ],
    [
      'to the hospital of an assignment',
      '2026-03-10 12:00',
      { to: northOfMercy(-700) },
      ['assignment_hospital', 'business', 'march', 'Ended near Mercy during your assignment'],
    ],
    ['past the hospital', '2026-03-10 12:00', { to: northOfMercy(-900) }, noMatch],
    ['the day after the assignment', '2026-04-01 12:00', {}, noMatch],
    [
      'elsewhere, soon after a shift',
      '2026-03-05 20:30',
      away,
      ['shift_window', 'business', 'day', 'Within 90 minutes of your shift at Mercy'],
    ],
    [
      'elsewhere, 90 minutes before a shift without a hospital',
      '2026-03-05 05:00',
      away,
      ['shift_window', 'business', 'clinic', 'Within 90 minutes of your shift at Clinic'],
    ],
    ['a minute earlier', '2026-03-05 04:59', away, noMatch],
    ['in the middle of a shift', '2026-03-05 13:00', away, noMatch],
    ['home from dinner before an all-day shift', '2026-04-02 23:30', away, noMatch],
    ['near a deleted shift', '2026-03-20 06:30', away, noMatch],
  ])('%s', (_, end, fields, expected) => {
    expect(suggest(driveOf('d', end, fields))).toEqual(expected);
  });

  // All three shifts begin 30 minutes after the drive ends. The smallest id stands in the middle
  // of the list, so neither the first nor the last match would pass.
  it('takes the smaller id of two shifts that are as near', () => {
    const shifts = ['b', 'a', 'c'].map((id) => shiftOf(id, '2026-05-05 07:00', '2026-05-05 19:00'));
    expect(suggest(driveOf('d', '2026-05-05 06:30'), { shifts })[2]).toBe('a');
  });

  it('lets the rule of a route outrank the time, but not the hospital', () => {
    const rules: RouteRule[] = [MERCY, away.to].map((to) => ({
      routeKey: routeKey({ from: HOME, to }),
      classification: 'personal',
      matches: 2,
    }));
    // The clinic shift begins at this very minute, yet the rule answers first and the suggestion
    // carries no shift.
    const end = '2026-03-05 06:30';
    expect(suggest(driveOf('d', end, away), { rules })).toEqual([
      'route_rule',
      'personal',
      undefined,
      'On a route you classify as personal',
    ]);
    expect(suggest(driveOf('d', end), { rules })[0]).toBe('hospital_and_shift');
  });
});

test('a route has a direction and ends in cells of a grid', () => {
  const ends = (from: number, to: number) =>
    routeKey({ from: { lat: from, lng: 0 }, to: { lat: 0, lng: to } });
  // The border between two cells lies at 0.0025 degrees and belongs to the upper one: 0.0025 falls
  // in cell 1, but -0.0025 stays in cell 0, written without a minus sign.
  expect(ends(0.0024, -0.0024)).toBe('0,0>0,0');
  expect(ends(0.0025, -0.0025)).toBe('1,0>0,0');
});

test('a review lists the newest drives first, and asks about each route once', () => {
  const drives = [
    driveOf('out 1', '2026-05-01 08:00'),
    driveOf('out 2', '2026-05-02 08:00'),
    driveOf('out 3', '2026-05-03 08:00'),
    driveOf('back 1', '2026-05-01 18:00', { from: MERCY, to: HOME }),
    driveOf('back 2', '2026-05-02 18:00', { from: MERCY, to: HOME }),
  ];
  const decide = (driveId: string, classification: DriveClassification) => ({
    driveId,
    classification,
    confirmedAt: local('2026-05-04'),
  });
  // Two decisions agree on the way out, which makes a rule with two matches. The way back has only
  // one, and the last decision belongs to a drive that is not in the list.
  const decisions = [
    decide('out 1', 'business'),
    decide('out 2', 'business'),
    decide('back 1', 'business'),
    decide('gone', 'business'),
  ];
  const reviewWith = (confirmations: typeof decisions, choice?: boolean) =>
    driveReview(drives, deriveRouteRules(drives, confirmations), {
      ...records,
      confirmations,
      choices:
        choice === undefined
          ? []
          : [{ routeKey: routeKey(drives[0]!), enabled: choice, decidedAt: local('2026-05-04') }],
    });

  const asked = reviewWith(decisions);
  expect(asked.pending.map(({ drive }) => drive.id)).toEqual(['out 3', 'back 2']);
  expect(asked.decided.map(({ drive }) => drive.id)).toEqual(['out 2', 'back 1', 'out 1']);
  // The prompt shows the newest drive on the route, here one that is itself still undecided.
  expect(asked.routePrompts).toEqual([
    { rule: expect.objectContaining({ matches: 2 }), drive: drives[2] },
  ]);
  expect(asked.pending[0]?.suggestion.reason).toBe('no_match');

  // Only the user's yes lets the rule make suggestions: the same drive had no match before. A no
  // ends the question without making the rule active.
  const active = reviewWith(decisions, true);
  expect(active).toMatchObject({ routePrompts: [], activeRules: [{ drive: { id: 'out 3' } }] });
  expect(active.pending[0]?.suggestion.reason).toBe('route_rule');
  expect(reviewWith(decisions, false)).toMatchObject({ routePrompts: [], activeRules: [] });
  // A third decision that contradicts the other two leaves nothing to ask about this route.
  const mixed = reviewWith([...decisions, decide('out 3', 'personal')]);
  expect(mixed.routePrompts).toEqual([]);
});

test('the user sees where a drive without named ends was', () => {
  expect(driveRouteLabel({ from: HOME, to: MERCY }, places)).toBe('30.200, -97.700 → Mercy ER');
  expect(driveRouteLabel({ from: HOME, to: MERCY }, places, { fromLabel: 'Home' })).toBe(
    'Home → Mercy ER',
  );
});
