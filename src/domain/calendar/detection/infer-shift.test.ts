/*
 * Pins down what inferShift proposes for an event's type, hospital and assignment, when it asks
 * for review, and how withRuleEffect lays a learned rule over such a proposal. The cases vary the
 * title, the location, the assignments and the earlier shifts around two hospitals, h1 and h2.
 * Exact confidences and reasons are compared in places, so a change to the policy numbers or to
 * the wording shows up here.
 */
import { describe, expect, it } from 'vitest';
import type { DetectionContext } from './detection-context';
import { inferShift, withRuleEffect } from './infer-shift';
import {
  LARKSPUR,
  LARKSPUR_SPRING,
  allDayEvent,
  calendarEvent,
  detectionContext,
} from './test-fixtures';

const fernhollow = { id: 'h2', name: 'Fernhollow Clinic' };
/**
 * Differs from LARKSPUR_SPRING in id, title and start only, so it shares the hospital and the end
 * date, and the two overlap from 15 April on.
 */
const summer = {
  ...LARKSPUR_SPRING,
  id: 'asg2',
  title: 'Larkspur summer',
  startDate: '2024-04-15',
};
/**
 * Has the dates of the summer assignment but lies at the other hospital, which sets apart "at this
 * hospital" from "on this date".
 */
const atFernhollow = { ...summer, id: 'asg3', title: 'Fernhollow', hospitalId: 'h2' };
const byName = calendarEvent({ title: 'Shift', location: LARKSPUR.name });

function contextWith(...assignments: DetectionContext['assignments']): DetectionContext {
  return detectionContext({ hospitals: [LARKSPUR, fernhollow], assignments });
}

describe('inferShift', () => {
  it('proposes the type, the hospital and the assignment there', () => {
    expect(inferShift(byName, contextWith(LARKSPUR_SPRING))).toStrictEqual({
      type: {
        value: 'night',
        confidence: 0.85,
        needsReview: false,
        reason: 'Starts 7 PM, a night shift',
      },
      hospitalId: {
        value: 'h1',
        confidence: 0.95,
        needsReview: false,
        reason: `Names ${LARKSPUR.name}, one of your hospitals`,
      },
      assignmentId: {
        value: 'asg1',
        confidence: 0.95,
        needsReview: false,
        reason: 'During your Larkspur spring assignment',
      },
    });
  });

  it.each(['ED shift 7:00 PM CST - 7:00 AM CST', 'ED shift until 7 a.m.', 'ED 7pm-7am'])(
    'does not take the "AM" of a time for a word: %s',
    (title) => {
      const type = { value: 'night', reason: 'Starts 7 PM, a night shift' };
      expect(inferShift(calendarEvent({ title }), contextWith()).type).toMatchObject(type);
      // The event still starts at 7 PM here, so "day" can only come from the title: a real "AM"
      // outweighs the hour.
      expect(inferShift(calendarEvent({ title: 'AM shift' }), contextWith()).type?.value).toBe(
        'day',
      );
    },
  );

  it.each([
    'Christmas Day ED',
    'New Year’s Day - ER',
    'ICU (day 2 of 4)',
    'ICU (day 2)',
    'Day Quill ED',
    'Mid-Odile ED',
  ])('does not take a day or a hospital for a type: %s', (title) => {
    // These names begin with words that also stand for shift types. For "Mid-Odile ED",
    // withoutHospitalName fails to find all three words of "Mid Odile Hospital", then finds the
    // first two, since anything but letters and digits may stand between them. What is left no
    // longer says "mid".
    const hospitals = [
      { id: 'h3', name: 'Day Quill Hospital' },
      { id: 'h4', name: 'Mid Odile Hospital' },
    ];
    const { type } = inferShift(calendarEvent({ title }), { ...contextWith(), hospitals });
    // The reason shows that the hour decided, not a word of the title; checking the value alone
    // wouldn't tell the two apart.
    expect(type?.reason).toBe('Starts 7 PM, a night shift');
  });

  it('asks for review where two assignments at the hospital overlap', () => {
    // The summer assignment is passed first and yet asg1 is proposed, so the order of the covering
    // assignments isn't that of the input. The one at Fernhollow covers the date too but isn't
    // counted, hence "One of 2".
    const { assignmentId } = inferShift(byName, contextWith(summer, LARKSPUR_SPRING, atFernhollow));
    expect(assignmentId).toEqual({
      value: 'asg1',
      confidence: 0.5,
      needsReview: true,
      reason: 'One of 2 assignments here on this date',
    });
  });

  it('falls back on the only assignment of the date', () => {
    // Without a match by title or location, the hospital is derived from the assignment, at a
    // confidence low enough to ask for review.
    const placed = inferShift(calendarEvent(), contextWith(LARKSPUR_SPRING));
    expect(placed.hospitalId).toEqual({
      value: 'h1',
      confidence: 0.6,
      needsReview: true,
      reason: `Your only assignment on this date is Larkspur spring, at ${LARKSPUR.name}`,
    });
    expect(placed.assignmentId).toMatchObject({ value: 'asg1', confidence: 0.6 });

    // Two assignments at different hospitals cover the date, so neither is the only one, and the
    // hospital and assignment are left out altogether rather than guessed.
    const unclear = inferShift(calendarEvent(), contextWith(LARKSPUR_SPRING, atFernhollow));
    expect(Object.keys(unclear)).toEqual(['type']);
  });

  it('proposes it for no event that is elsewhere', () => {
    const context = contextWith(LARKSPUR_SPRING);
    // An earlier shift booked to asg1 under a location that names the hospital by its first word.
    // It changes how a short, unfamiliar location is read further down.
    const shifts = [{ title: 'ED', location: 'Larkspur', assignmentId: 'asg1' }];
    const placedAt = (location: string, known = {}) =>
      inferShift(calendarEvent({ location }), { ...context, ...known }).assignmentId?.value;
    expect(placedAt('Prairie View Hospital, Calgary, AB, Canada')).toBeUndefined();
    expect(placedAt('Tower B', { shifts })).toBe('asg1');
    // A short name tells of another house only beside one that names the hospital.
    expect(placedAt('Stonebrook')).toBe('asg1');
    expect(placedAt('Stonebrook', { shifts })).toBeUndefined();
  });

  it('is sure of a hospital that a schedule calls otherwise, once its shifts are there', () => {
    const renamed = { title: 'ED', location: 'Summit Hospital Larkspur, Duluth, MN' };
    const inDuluth = { ...LARKSPUR, location: 'Duluth, MN' };
    const context = contextWith(LARKSPUR_SPRING, atFernhollow);
    // Returns whether the hospital needs review. It also checks that h1 and asg1 are proposed
    // either way, and that the assignment is asked about exactly when the hospital is.
    const isAsked = (shifts: DetectionContext['shifts'], event = renamed) => {
      const known = { ...context, hospitals: [inDuluth, fernhollow], shifts };
      const { hospitalId, assignmentId } = inferShift(calendarEvent(event), known);
      expect([hospitalId?.value, assignmentId?.value]).toEqual(['h1', 'asg1']);
      expect(assignmentId?.needsReview).toBe(hospitalId?.needsReview);
      return hospitalId?.needsReview;
    };
    const there = { ...renamed, assignmentId: 'asg1' };
    // Has no assignment and would bring the question back, as the same shift does undeleted in the
    // loop below. Being deleted, it doesn't count.
    const deleted = { ...renamed, deletedAt: '2024-04-01T00:00:00.000Z' };
    expect(isAsked([there, deleted])).toBe(false);
    // Earlier shifts settle the matter only if they agree: here there are none, then one without
    // an assignment, then one booked to the assignment at Fernhollow.
    for (const others of [[], [there, renamed], [there, { ...there, assignmentId: 'asg3' }]]) {
      expect(isAsked(others)).toBe(true);
    }
    // The history still speaks for h1, but the title now names the other hospital as well.
    expect(isAsked([there], { ...renamed, title: 'ED, then Fernhollow' })).toBe(true);
    // A town names no hospital.
    const town = { title: 'ED', location: 'Duluth, MN' };
    expect(isAsked([{ ...town, assignmentId: 'asg1' }], town)).toBe(true);
    // Nor does a ward, but a part of its name does, also beside its town.
    const surgical = { ...inDuluth, name: 'Larkspur Surgical Hospital' };
    for (const [location, answer] of [
      ['Surgical ICU', true],
      [renamed.location, false],
    ] as const) {
      const shifts = [{ title: 'ED', location, assignmentId: 'asg1' }];
      const known = { ...context, hospitals: [surgical], shifts };
      const { hospitalId } = inferShift(calendarEvent({ title: 'ED', location }), known);
      expect(hospitalId?.needsReview).toBe(answer);
    }
  });

  it('takes an all-day event of more than three days for an assignment', () => {
    const days = { title: 'Nights', location: LARKSPUR.name };
    // The end date is exclusive, so this event has five days and the one below, ending on 4 May,
    // has exactly three, the most that still counts as a shift.
    const block = inferShift(allDayEvent('2024-05-01', '2024-05-06', days), contextWith());
    expect(block).toMatchObject({ hospitalId: { value: 'h1' }, assignmentBlock: true });
    expect(block).not.toHaveProperty('type');

    const nights = inferShift(allDayEvent('2024-05-01', '2024-05-04', days), contextWith());
    expect(nights.type?.value).toBe('night');
    expect(nights).not.toHaveProperty('assignmentBlock');
  });
});

describe('withRuleEffect', () => {
  const context = contextWith(LARKSPUR_SPRING, atFernhollow);
  const inferred = inferShift(byName, context);
  const picked = {
    confidence: 1,
    needsReview: false,
    reason: 'You picked this for events like this',
  };

  it('sets the hospital and drops an assignment at another one', () => {
    // The inferred asg1 belongs to h1 and can't stay once the rule says h2. The type has nothing
    // to do with the place and is kept.
    const ruled = withRuleEffect(inferred, { hospitalId: 'h2' }, byName, context);
    expect(ruled.hospitalId).toEqual({ value: 'h2', ...picked });
    expect(ruled).not.toHaveProperty('assignmentId');
    expect(ruled.type).toEqual(inferred.type);
  });

  it('sets an assignment that covers the event, with its hospital', () => {
    // The two ids contradict each other on purpose, since asg3 lies at h2. The assignment wins and
    // brings its own hospital along.
    const effect = { assignmentId: 'asg3', hospitalId: 'h1' };
    const ruled = withRuleEffect(inferred, effect, byName, context);
    expect(ruled.assignmentId).toEqual({ value: 'asg3', ...picked });
    expect(ruled.hospitalId).toEqual({ value: 'h2', ...picked });
  });

  it('changes nothing for what the user no longer has or what lies elsewhere in time', () => {
    // In July asg3 no longer covers the event, so the rule has nothing to apply.
    const later = { ...byName, start: '2024-07-01T00:00:00.000Z', end: '2024-07-01T12:00:00.000Z' };
    expect(withRuleEffect(inferred, { assignmentId: 'asg3' }, later, context)).toEqual(inferred);
    expect(withRuleEffect(inferred, { hospitalId: 'gone' }, byName, context)).toEqual(inferred);
    // An empty effect hands back the very same object, whereas the cases above only have to be
    // equal in content.
    expect(withRuleEffect(inferred, {}, byName, context)).toBe(inferred);
  });
});
