/*
 * Checks how a multi-day calendar block becomes a proposed assignment and what later changes to
 * its event do to that proposal. The first groups call the review functions directly on shared
 * fixtures, with a fixed clock and a stubbed reading of the event. The later tests run whole syncs
 * through reconcileCalendar or reconcileSources, where the patch of one run has to be fed into the
 * next, so the order of the runs matters. Fixtures are varied by spreading them into new objects,
 * which keeps the tests independent of each other.
 */
import { describe, expect, it } from 'vitest';
import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import type { CalendarEvent } from '../../records/calendar-event';
import type { SnapshotCalendar } from '../../records/calendar-mirror';
import { DEFAULT_FROZEN_PAST_POLICY } from '../policy';
import { reconcileCalendar, reconcileSources } from '../reconcile-calendar';
import { applySyncPatch, type SyncedCollections } from '../sync-patch';
import type { EventEvaluation } from '../sync-records';
import { blockOf, contextAt, stateOf } from '../test-world/records';
import {
  acceptedSuggestion,
  blockEvaluationOf,
  forShiftReview,
  opensSuggestion,
  reconcileAssignmentSuggestion,
  suggestedAssignmentDates,
  widenedAssignmentDates,
  withdrawnSuggestion,
} from './assignment-suggestions';

/**
 * Serves both as the clock of a run and as the default `updated` of a block, so an event counts as
 * edited later only where a test passes a newer stamp.
 */
const NOW = '2026-03-01T12:00:00.000Z';

/**
 * `until` is exclusive: '2026-03-06' to '2026-03-12' covers the 6th through the 11th. `fields` is
 * spread last and so overrides the defaults.
 */
const block = (from: string, until: string, fields: Partial<CalendarEvent> = {}) =>
  blockOf(from, until, { calendarId: 'c1', updated: NOW, ...fields });

/**
 * Both isCandidate and assignmentBlock have to be true for this to be read as a block.
 */
const evaluation: EventEvaluation = {
  isCandidate: true,
  score: 0.9,
  reasons: ['Looks like a shift'],
  inference: { assignmentBlock: true },
};

/**
 * The old reason and the empty inference differ from `evaluation`, so a fresh reading shows in the
 * result.
 */
const suggestion: AssignmentSuggestion = {
  id: 'asug_1',
  event: block('2026-03-06', '2026-03-12'),
  reasons: ['Old reason'],
  inference: {},
  status: 'pending',
  discoveredAt: NOW,
};

/**
 * Its dates include the last day. The suggested block, 6 to 11 March, lies inside 4 to 14 March
 * with room on both sides.
 */
const assignment = {
  id: 'asg_1',
  hospitalId: 'hosp_1',
  title: 'Tampa',
  startDate: '2026-03-04',
  endDate: '2026-03-14',
  status: 'active' as const,
  createdAt: NOW,
  updatedAt: NOW,
};

/**
 * An explicit undefined for `read` also yields the default evaluation. A test whose reader finds
 * no block must therefore call reconcileAssignmentSuggestion itself.
 */
function reconcile(
  stored: AssignmentSuggestion,
  event: CalendarEvent,
  read: EventEvaluation | undefined = evaluation,
) {
  return reconcileAssignmentSuggestion(
    stored,
    event,
    NOW,
    DEFAULT_FROZEN_PAST_POLICY,
    () => read,
    (id) => (id === assignment.id ? assignment : undefined),
  );
}

const withdraw = (stored: AssignmentSuggestion) =>
  withdrawnSuggestion(stored, NOW, DEFAULT_FROZEN_PAST_POLICY);

describe('reading an event as an assignment block', () => {
  const rejected: EventEvaluation = { isCandidate: false, score: 0.3, reasons: ['All day'] };
  const inference = { assignmentBlock: true };
  const event = block('2026-03-06', '2026-03-12');

  it('keeps a block out of shift review', () => {
    expect(forShiftReview(evaluation)).toEqual({
      ...evaluation,
      isCandidate: false,
      reasons: ['Looks like an assignment block', 'Looks like a shift'],
    });
    // Without assignmentBlock the same candidate is an ordinary shift: it comes back as the
    // identical object, and the block reader gives nothing for it.
    const shift = { ...evaluation, inference: {} };
    expect(forShiftReview(shift)).toBe(shift);
    expect(blockEvaluationOf(() => shift)(event)).toBeUndefined();
  });

  it('looks again at rejected events, but not at those without any sign of work', () => {
    expect(blockEvaluationOf(() => rejected)(event)).toBeUndefined();
    expect(
      blockEvaluationOf(
        () => rejected,
        () => inference,
      )(event),
    ).toEqual({
      ...rejected,
      reasons: ['Several all-day days at one of your hospitals', 'All day'],
      inference,
    });
    // A score of 0 ends the reading before the second function is asked, so even its positive
    // answer changes nothing.
    const hopeless = { ...rejected, score: 0 };
    expect(
      blockEvaluationOf(
        () => hopeless,
        () => inference,
      )(event),
    ).toBeUndefined();
  });

  it('asks no second time about an event that the user ignored', () => {
    const candidate = { id: 'c', event, score: 1, reasons: [], discoveredAt: NOW };
    const ignored = { ...candidate, status: 'ignored' as const };
    expect(opensSuggestion({ ...ignored, ignoredBy: 'user' })).toBe(false);
    expect(opensSuggestion({ ...ignored, ignoredBy: 'detection' })).toBe(true);
  });
});

describe('a pending suggestion', () => {
  const changed = block('2026-03-07', '2026-03-12', { updated: '2026-03-01T13:00:00.000Z' });

  it('follows its event while that is a block', () => {
    // The reading carries no inference, so the outdated one must go and the key must be absent
    // altogether. toStrictEqual is needed here because toEqual would accept a key set to
    // undefined.
    const { inference: _block, ...bare } = evaluation;
    const { inference: _old, ...rest } = suggestion;
    expect(reconcile(suggestion, changed, bare)).toStrictEqual({
      ...rest,
      event: changed,
      reasons: evaluation.reasons,
    });
    // Some feeds never say that an event changed.
    expect(reconcile(suggestion, { ...changed, updated: NOW })?.event.start).toBe(changed.start);
    expect(reconcile(suggestion, suggestion.event, undefined)).toBeUndefined();
  });

  // The second case still reads as a block: cancellation is decided before the reader is asked.
  it.each([
    ['is no block any more', changed, undefined],
    ['is cancelled', { ...changed, status: 'cancelled' as const }, evaluation],
  ])('goes when its event %s', (_case, event, read) => {
    const removed = reconcileAssignmentSuggestion(
      suggestion,
      event,
      NOW,
      DEFAULT_FROZEN_PAST_POLICY,
      () => read,
      () => undefined,
    );
    expect(removed).toEqual({ ...suggestion, event, status: 'removed' });
    // Removal is not final: once the event reads as a block again, the suggestion returns to
    // review.
    expect(reconcile({ ...suggestion, status: 'removed' }, changed)?.status).toBe('pending');
  });

  // The stored event decides. It ended on 25 February, so even a version that starts on 7 March is
  // not taken over.
  it('stays as it was once its event lies in the past', () => {
    const past = { ...suggestion, event: block('2026-02-20', '2026-02-26') };
    expect(reconcile(past, changed)).toBeUndefined();
    expect(withdraw(past)).toBeUndefined();
    expect(withdraw(suggestion)?.status).toBe('removed');
  });
});

describe('an accepted suggestion', () => {
  // Starts with datesChanged set to show that accepting settles the question and drops the key.
  const accepted = acceptedSuggestion({ ...suggestion, datesChanged: true }, assignment.id);

  it('comes back only when its event leaves the assignment', () => {
    expect(accepted).not.toHaveProperty('datesChanged');
    // Ends on 14 March, exactly the assignment's last day, so the new event is stored without
    // asking. One day more, in `beyond`, reopens the review, and assignmentId is kept so that the
    // link to the assignment survives.
    const within = block('2026-03-04', '2026-03-15');
    expect(reconcile(accepted, within)).toEqual({ ...accepted, event: within });
    const beyond = block('2026-03-04', '2026-03-16');
    expect(reconcile(accepted, beyond)).toMatchObject({
      status: 'pending',
      datesChanged: true,
      assignmentId: assignment.id,
      event: beyond,
    });
  });

  it('outlives its event, and knows whether that still stands', () => {
    const cancelled = block('2026-03-04', '2026-03-16', { status: 'cancelled' });
    // Only the status of the stored event flips; the dates of the cancelled version are not
    // adopted. That is why the event, once back with its old dates, restores the accepted
    // suggestion exactly.
    const off = { ...accepted, event: { ...accepted.event, status: 'cancelled' as const } };
    expect(reconcile(accepted, cancelled)).toEqual(off);
    expect(withdraw(accepted)).toEqual(off);
    expect(reconcile(off, cancelled)).toBeUndefined();
    expect(reconcile(off, accepted.event)).toEqual(accepted);
  });
});

it('turns the days of a block into the dates of an assignment', () => {
  expect(suggestedAssignmentDates(suggestion)).toEqual({
    startDate: '2026-03-06',
    endDate: '2026-03-11',
  });
  // The start stays on the 4th, as the block begins later, while the end moves from the 8th to the
  // 11th.
  const short = { startDate: '2026-03-04', endDate: '2026-03-08' };
  expect(widenedAssignmentDates(short, suggestion)).toEqual({
    startDate: '2026-03-04',
    endDate: '2026-03-11',
  });
  // An event with hours has no all-day range, so there is nothing to stretch to.
  const timed = { ...suggestion.event, allDay: false, dates: undefined };
  expect(widenedAssignmentDates(short, { ...suggestion, event: timed })).toEqual(short);
});

it('moves an event from shift review to the assignments once it spans more than three days', () => {
  const { rules } = stateOf();
  const sync = (event: CalendarEvent, records: Parameters<typeof stateOf>[0] = {}) =>
    reconcileCalendar(
      [{ ...event, title: 'Locum shifts', description: 'Call Ann' }],
      stateOf({ ...records, rules: { ...rules, calendarIds: ['c1'] } }),
      contextAt(NOW),
    );
  // Covers three days, 6 to 8 March, and is still a shift; `grown` covers five, 6 to 10 March.
  const short = sync(block('2026-03-06', '2026-03-09'));
  expect(short.newCandidates).toHaveLength(1);
  expect(short).not.toHaveProperty('newAssignmentSuggestions');

  const grown = block('2026-03-06', '2026-03-11', { updated: '2026-03-01T13:00:00.000Z' });
  // The candidate of the first run is handed in as stored, so that the second run updates it
  // instead of meeting an unknown event.
  const patch = sync(grown, { candidates: short.newCandidates });
  expect(patch.newCandidates).toEqual([]);
  expect(patch.updatedCandidates).toMatchObject([{ status: 'ignored', ignoredBy: 'detection' }]);
  expect(patch.updatedCandidates[0]?.reasons[0]).toBe('Looks like an assignment block');
  // The expected event is built from `grown` with only the title added, so the description must
  // not reach the suggestion.
  expect(patch.newAssignmentSuggestions?.map(({ event }) => event)).toEqual([
    { ...grown, title: 'Locum shifts' },
  ]);
});

it.each([
  ['that is read each time', true],
  ['that tells only what changed', false],
])('withdraws a block once the second calendar has dropped it too, in one %s', (_case, isRead) => {
  const FEED = { provider: 'ics', calendarId: 'feed' } as const;
  const WORK = { provider: 'google', calendarId: 'work' } as const;
  // The shared iCalUID makes the two copies one event, hence a single suggestion at first.
  const [feed, google] = [FEED, WORK].map((calendar) =>
    block('2026-03-06', '2026-03-12', { ...calendar, iCalUID: 'tampa' }),
  ) as [CalendarEvent, CalendarEvent];
  const ports = { detect: () => evaluation, infer: () => ({ assignmentBlock: true }) };
  const window = { from: '2026-02-01T00:00:00.000Z', to: '2026-07-01T00:00:00.000Z' };
  let stored: SyncedCollections = {
    candidates: [],
    shifts: [],
    changedShiftIds: [],
    calendarMirror: [],
  };
  // Each call replaces `stored`, so the calls build on one another and cannot be reordered.
  const waitingAfter = (events: CalendarEvent[], calendars: SnapshotCalendar[]) => {
    const read = { mirror: stored.calendarMirror, snapshot: { window, calendars } };
    const state = stateOf({ ...stored, ...read });
    const patch = reconcileSources(events, state, [FEED, WORK], contextAt(NOW), ports);
    stored = applySyncPatch(stored, patch);
    const waiting = stored.assignmentSuggestions?.filter(({ status }) => status === 'pending');
    return waiting?.map(({ event }) => event.provider);
  };
  expect(waitingAfter([feed, google], [FEED, WORK])).toHaveLength(1);
  // For a calendar listed in the snapshot, a missing event means it is gone. The work calendar is
  // left out in the second mode, so its silence means no change, and the copy that remains can
  // come only from stored state.
  const left = isRead ? waitingAfter([google], [FEED, WORK]) : waitingAfter([], [FEED]);
  expect(left).toEqual(['google']);
  // Where only changes are told, the deletion has to arrive as a cancelled event.
  const gone = { ...google, status: 'cancelled' as const };
  expect(isRead ? waitingAfter([], [FEED, WORK]) : waitingAfter([gone], [FEED])).toEqual([]);
});

it.each([
  ['is gone before it begins', '2026-03-01T12:00:00.000Z', 'cancelled'],
  // Many schedules leave out what has begun.
  ['is left out once it has begun', '2026-03-08T12:00:00.000Z', 'confirmed'],
])('an accepted block that %s is %s', (_case, now, status) => {
  const calendar = { provider: 'ics', calendarId: 'feed' } as const;
  const event = block('2026-03-06', '2026-03-12', calendar);
  const accepted = acceptedSuggestion({ ...suggestion, event }, assignment.id);
  const window = { from: '2026-02-01T00:00:00.000Z', to: '2026-07-01T00:00:00.000Z' };
  const snapshot = { window, calendars: [calendar] };
  const sync = (events: CalendarEvent[], stored: SyncedCollections, at: string) => {
    const state = stateOf({
      ...stored,
      assignments: [assignment],
      mirror: stored.calendarMirror,
      snapshot,
    });
    return applySyncPatch(stored, reconcileSources(events, state, [calendar], contextAt(at)));
  };
  const first: SyncedCollections = {
    candidates: [],
    shifts: [],
    changedShiftIds: [],
    calendarMirror: [],
    assignmentSuggestions: [accepted],
  };
  // The event is synced once before it disappears, so the second run compares an empty list with a
  // calendar that had it. At 8 March the block of 6 to 11 March has begun, and its absence no
  // longer counts as a cancellation.
  const seen = sync([event], first, NOW);
  const [after] = sync([], seen, now).assignmentSuggestions ?? [];
  expect(after).toMatchObject({ status: 'accepted', event: { status } });
});
