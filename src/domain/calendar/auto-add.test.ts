/*
 * Checks the rules for adding calendar events as shifts without review, from the choice of
 * candidates to the offer, the confirmation and the sending back of doubtful ones. The builders
 * make a candidate and a shift that belong together when given the same external id, and that
 * agree in type and hospital. Each test then changes one thing about such a pair, so a differing
 * result is owed to that change. The last table covers moving the stored setting to its present
 * place.
 */
import { describe, expect, test } from 'vitest';
import type { CalendarEvent } from '../records/calendar-event';
import type { CandidateShift } from '../records/candidate-shift';
import type { Shift } from '../records/shift';
import { confirmAutoAddedShift, outboundShifts } from '../shifts/confirmation';
import {
  acceptedSeriesKeys,
  answerAutoAddOffer,
  autoAddActive,
  autoAddOfferDue,
  confidenceDroppedShiftIds,
  confidentShiftFields,
  demotesAutoAddedShift,
  migrateCalendarAutoAdd,
  qualifiesForAutoAdd,
  uneditedConfidentAccepts,
} from './auto-add';
import { CALENDAR_POLICY, type AutoAddPolicy } from './policy';
import { candidateOf, eventOf } from './test-world/records';

const NOW = '2025-03-05T10:00:00.000Z';
/**
 * The default policy has the feature switched off, which is why the checks below that pass no
 * policy expect false.
 */
const POLICY: AutoAddPolicy = { ...CALENDAR_POLICY.autoAdd, enabled: true };
const NO_SERIES = new Set<string>();

/**
 * The code under test reads needsReview and not the confidence number, so that flag is what makes
 * a field sure or unsure here.
 */
const sure = <Value>(value: Value) => ({ value, confidence: 0.95, needsReview: false, reason: '' });
const unsure = <Value>(value: Value) => ({ ...sure(value), confidence: 0.5, needsReview: true });

function candidate(
  externalId: string,
  changes: Partial<CandidateShift> = {},
  event: Partial<CalendarEvent> = {},
): CandidateShift {
  // The assignment is unsure on purpose: it is then not proposed, which agrees with a shift that
  // has none. Changes replace the whole inference, so a test that gives only a hospital also drops
  // the type.
  return candidateOf(eventOf({ externalId, calendarId: 'c1', ...event }), {
    score: 0.9,
    inference: { type: sure('night'), hospitalId: sure('h1'), assignmentId: unsure('a1') },
    status: 'accepted',
    ...changes,
  });
}

function shift(externalId: string, changes: Partial<Shift> = {}): Shift {
  return {
    id: `shift_${externalId}`,
    createdAt: NOW,
    updatedAt: NOW,
    title: 'Night',
    start: NOW,
    end: NOW,
    source: 'google',
    externalId,
    origin: 'calendar_review',
    confirmedAt: NOW,
    type: 'night',
    hospitalId: 'h1',
    ...changes,
  };
}

/**
 * The explicit undefined matters: spread over the defaults of shift, it clears the confirmation
 * time that they set.
 */
const unconfirmed = { origin: 'calendar_auto', confirmedAt: undefined } as const;

describe('which candidates are added without review', () => {
  const ON_PHONE = { provider: 'device' } as const;
  const invited = (responseStatus: string, organizerSelf?: boolean) =>
    candidate('1', {}, { raw: { responseStatus, ...(organizerSelf && { organizerSelf }) } });
  const inDoubt = { inference: { hospitalId: unsure('h1') } };
  // The hospital is sure here, so only the doubt about call can turn this candidate away.
  const perhapsCall = { inference: { type: unsure('call' as const), hospitalId: sure('h1') } };
  const anchored = (changes: Partial<AutoAddPolicy['anchors']>): AutoAddPolicy => ({
    ...POLICY,
    anchors: { ...POLICY.anchors, ...changes },
  });

  // The default score of 0.9 passes and 0.899 doesn't, so the bound itself still counts. In the
  // rows with a feed the hospital is in doubt, which leaves the policy's schedulingFeed as the one
  // thing that can vouch.
  test.each<[name: string, expected: boolean, candidate: CandidateShift, policy?: AutoAddPolicy]>([
    ['a sure one', true, candidate('1')],
    ['one just below the score', false, candidate('1', { score: 0.899 })],
    ['one whose hospital is in doubt', false, candidate('1', inDoubt)],
    ['one that may be call', false, candidate('1', perhapsCall)],
    ['time off', false, candidate('1', {}, { title: 'Post call OFF' })],
    ['an all-day event', false, candidate('1', {}, { allDay: true })],
    ['a cancelled event', false, candidate('1', {}, { status: 'cancelled' })],
    [
      'a block of days',
      false,
      candidate('1', { inference: { hospitalId: sure('h1'), assignmentBlock: true } }),
    ],
    ['an invitation without an answer', false, invited('needsAction')],
    ['one that was accepted', true, invited('accepted')],
    ['one that Outlook has no answer to', false, invited('notResponded')],
    ['an event of the user’s own in Outlook', true, invited('organizer')],
    ['one to which the user invited others', true, invited('needsAction', true)],
    ['one in the phone’s calendar, which tells no answer', false, candidate('1', {}, ON_PHONE)],
    ['a feed that counts for nothing', false, candidate('1', inDoubt, { provider: 'ics' })],
    [
      'a feed that counts',
      true,
      candidate('1', inDoubt, { provider: 'ics' }),
      anchored({ schedulingFeed: true }),
    ],
  ])('%s: %s', (_, expected, subject, policy = POLICY) => {
    expect(qualifiesForAutoAdd(subject, NO_SERIES, policy)).toBe(expected);
  });

  test('a learned rule vouches only where the policy lets it', () => {
    const subject = candidate('1', inDoubt);
    // Both halves are needed: here the rule says yes but the policy doesn't ask it, and the last
    // check has the policy ask while no rule is given.
    expect(qualifiesForAutoAdd(subject, NO_SERIES, POLICY, () => true)).toBe(false);
    const policy = anchored({ positiveRules: true });
    expect(qualifiesForAutoAdd(subject, NO_SERIES, policy, () => true)).toBe(true);
    expect(qualifiesForAutoAdd(subject, NO_SERIES, policy)).toBe(false);
  });

  test('a series vouches in the phone’s calendar too', () => {
    const event = { ...ON_PHONE, recurringEventId: 'r1' };
    // A series key is the provider and the recurring id joined by a colon, so equal ids of two
    // providers stay apart.
    const accepted = new Set(['device:r1']);
    expect(qualifiesForAutoAdd(candidate('1', {}, event), accepted, POLICY)).toBe(true);
  });

  test('a series vouches once an occurrence of it was accepted and is still a shift', () => {
    // The hospital of the next occurrence is in doubt, so nothing but the series can vouch for it.
    const next = candidate('2', inDoubt, { recurringEventId: 'r1' });
    const first = candidate('1', {}, { recurringEventId: 'r1' });
    const qualifiesAfter = (accepted: Shift) =>
      qualifiesForAutoAdd(next, acceptedSeriesKeys([first], [accepted]), POLICY);
    expect(qualifiesAfter(shift('1'))).toBe(true);
    expect(qualifiesAfter(shift('1', { deletedAt: NOW }))).toBe(false);
    expect(qualifiesAfter(shift('1', unconfirmed))).toBe(false);
    // An event that was deleted and made anew may have left a second shift behind.
    const calledOff = shift('1', { ...unconfirmed, id: 'before', sourceState: 'cancelled' });
    // Both shifts come from the same event. The called-off one stands later in the list and still
    // must not hide the confirmed one.
    expect(acceptedSeriesKeys([first], [shift('1'), calledOff])).toEqual(new Set(['google:r1']));
    // An empty recurring id makes no key; otherwise all such events of a provider would count as
    // one series.
    expect(
      acceptedSeriesKeys([candidate('1', {}, { recurringEventId: '' })], [shift('1')]).size,
    ).toBe(0);
  });

  test('the shift takes the sure fields, and no assignment without its hospital', () => {
    const assignmentId = sure('a1');
    expect(
      confidentShiftFields({ type: sure('day'), hospitalId: sure('h1'), assignmentId }),
    ).toEqual({
      type: 'day',
      hospitalId: 'h1',
      assignmentId: 'a1',
    });
    // The strict comparison also demands that the keys are absent, where toEqual would let a key
    // with the value undefined pass.
    expect(confidentShiftFields({ hospitalId: unsure('h1'), assignmentId })).toStrictEqual({});
    expect(confidentShiftFields(undefined)).toStrictEqual({});
  });
});

describe('the offer to add shifts automatically', () => {
  const ids = ['1', '2', '3', '4', '5'];
  const candidates = ids.map((id) => candidate(id));
  const shifts = ids.map((id) => shift(id));
  const situation = { candidates, shifts, available: true };

  test('comes after five accepts that changed nothing', () => {
    expect(autoAddOfferDue(situation, POLICY)).toBe(true);
    expect(autoAddOfferDue(situation)).toBe(false);
    expect(autoAddOfferDue({ ...situation, available: false }, POLICY)).toBe(false);
    // There are five candidates, but two of them lead to shift 2. Accepts are counted by shift,
    // which gives four, one too few for the offer.
    const twice = [...candidates.slice(1), candidate('2', { id: 'cand_copy' })];
    expect(autoAddOfferDue({ ...situation, candidates: twice }, POLICY)).toBe(false);
  });

  test.each<[name: string, change: Partial<Shift>]>([
    ['another hospital', { hospitalId: 'h2' }],
    ['an assignment of the user', { assignmentId: 'a1' }],
    ['an edited field', { userEditedFields: ['title'] }],
    ['a later save', { userEditedAt: NOW }],
    ['a deleted shift', { deletedAt: NOW }],
    ['an automatic shift', { origin: 'calendar_auto' }],
  ])('does not count %s', (_, change) => {
    // Without its change this pair would count as one accept, as the five alike in the test before
    // show.
    expect(uneditedConfidentAccepts([candidate('1')], [shift('1', change)], POLICY)).toBe(0);
  });

  test('is made only until it is answered', () => {
    const declined = answerAutoAddOffer(undefined, 'declined');
    expect(declined).toEqual({ enabled: false, offerAnswer: 'declined' });
    expect(autoAddOfferDue({ ...situation, settings: declined }, POLICY)).toBe(false);
    expect(autoAddOfferDue({ ...situation, settings: { enabled: true } }, POLICY)).toBe(false);
    // A setting that is merely off is no answer, so the offer may still come; only offerAnswer or
    // a setting that is on ends it.
    expect(autoAddOfferDue({ ...situation, settings: { enabled: false } }, POLICY)).toBe(true);

    const accepted = answerAutoAddOffer(declined, 'accepted');
    expect(autoAddActive(accepted, true, POLICY)).toBe(true);
    // The user's yes isn't enough by itself: the policy and the build must allow the feature too.
    expect(autoAddActive(accepted, true)).toBe(false);
    expect(autoAddActive(undefined, true, POLICY)).toBe(false);
  });
});

test('a shift added automatically stays at home until the user confirms it', () => {
  const waiting = shift('1', unconfirmed);
  const manual = shift('2', { source: 'manual', origin: undefined, confirmedAt: undefined });
  // The manual shift has no confirmation time either and still goes out, so a missing time alone
  // holds nothing back.
  expect(outboundShifts([waiting, manual, shift('3')])).toEqual([manual, shift('3')]);

  const later = '2025-03-06T10:00:00.000Z';
  const confirmed = confirmAutoAddedShift(waiting, later);
  expect(confirmed).toEqual({ ...waiting, confirmedAt: later, updatedAt: later });
  expect(outboundShifts([confirmed])).toEqual([confirmed]);
  // Nothing waits for confirmation here, so the very same object comes back, with no new
  // updatedAt.
  expect(confirmAutoAddedShift(manual, later)).toBe(manual);
});

test('a low score sends back only what the user has not touched', () => {
  const waiting = shift('1', unconfirmed);
  expect(demotesAutoAddedShift(waiting, 0.49)).toBe(true);
  // The bound is exclusive: 0.49 sends the shift back, 0.5 leaves it.
  expect(demotesAutoAddedShift(waiting, 0.5)).toBe(false);
  // Each of these alone is enough to keep the shift, even at a score as low as 0.1.
  for (const change of [{ confirmedAt: NOW }, { deletedAt: NOW }, { userEditedAt: NOW }]) {
    expect(demotesAutoAddedShift({ ...waiting, ...change }, 0.1)).toBe(false);
  }

  const dropped = candidate('1', { autoAdded: { at: NOW, demotedAt: NOW } });
  const undone = candidate('1', { autoAdded: { at: NOW, demotedAt: NOW, undoneAt: NOW } });
  // The mark needs both sides: a candidate that was demoted and not undone, and a shift that still
  // waits. The next two checks take away one side each.
  expect([...confidenceDroppedShiftIds([dropped], [waiting])]).toEqual([waiting.id]);
  expect(confidenceDroppedShiftIds([undone], [waiting]).size).toBe(0);
  expect(confidenceDroppedShiftIds([dropped], [shift('1')]).size).toBe(0);
});

// A setting already in the new place keeps its own enabled value and takes from the older one only
// an answer that it lacks. Unknown keys such as colour are dropped on the way.
test.each<[name: string, current: object, older: unknown, expected: object]>([
  [
    'moves the setting to its place',
    {},
    { enabled: true, colour: 'blue' },
    { calendarAutoAdd: { enabled: true } },
  ],
  [
    'adds the answer to a setting without one',
    { calendarAutoAdd: { enabled: false } },
    { enabled: true, offerAnswer: 'declined' },
    { calendarAutoAdd: { enabled: false, offerAnswer: 'declined' } },
  ],
  [
    'keeps an answer',
    { calendarAutoAdd: { enabled: true, offerAnswer: 'accepted' } },
    { enabled: false, offerAnswer: 'declined' },
    { calendarAutoAdd: { enabled: true, offerAnswer: 'accepted' } },
  ],
  ['passes over a malformed setting', {}, { enabled: 'yes' }, {}],
])('a stored state from an older version: %s', (_, current, autoAdd, expected) => {
  const filterRules = { autoAdd };
  // The older copy stays among the filter rules, so the move must give the same result when it
  // runs again; an answer already in place sees to that.
  expect(migrateCalendarAutoAdd({ ...current, filterRules })).toStrictEqual({
    ...expected,
    filterRules,
  });
});
