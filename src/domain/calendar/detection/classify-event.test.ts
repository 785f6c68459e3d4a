/*
 * Pins the verdict on calendar events: whether one counts as a shift, with what score, and which
 * reasons a person reads. `verdict` runs the classifier in a fixed context with one hospital,
 * while the cases vary the event, the model and the user's rules. The suites go from the prior
 * model through rules to learned weights, and single tests after them cover the wording of reasons
 * and the time that very long texts take.
 */
import { describe, expect, it } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import type { ExtractionRule } from '../../records/extraction-rule';
import { classifyEvent } from './classify-event';
import { PRIOR_DETECTION_MODEL, type DetectionModel } from './detection-model';
import { inferShift } from './infer-shift';
import { describeFeature, describeVeto } from './reasons';
import {
  allDayEvent,
  calendarEvent,
  detectionContext,
  LARKSPUR,
  LARKSPUR_SPRING,
} from './test-fixtures';

const context = detectionContext({ hospitals: [LARKSPUR], assignments: [LARKSPUR_SPRING] });
/**
 * The model accepts this event by itself, so a rejection in the tests below can come only from a
 * rule.
 */
const telling = calendarEvent({ title: 'Night shift', location: LARKSPUR.name });
const fiveHours = { start: '2024-05-01T15:00:00.000Z', end: '2024-05-01T20:00:00.000Z' };

function verdict(event: CalendarEvent, model?: DetectionModel, rules: ExtractionRule[] = []) {
  // The rules are the last positional parameter, so the three before them are passed as undefined.
  const { isCandidate, score, reasons } = classifyEvent(
    event,
    context,
    model,
    undefined,
    undefined,
    undefined,
    rules,
  );
  // Rounding to three decimals lets the tables compare scores for equality.
  return [isCandidate, Number(score.toFixed(3)), reasons];
}

function rule(kind: 'series' | 'titleKey', isShift: boolean, hits?: number): ExtractionRule {
  const at = '2024-01-01T00:00:00.000Z';
  // These values match the events below: `series1` is the recurring id of `inSeries`, and `night
  // shift` is the title of `telling` in lower case.
  const value = kind === 'series' ? 'series1' : 'night shift';
  return {
    id: 'rule1',
    match: { kind, value },
    effect: { isShift },
    ...(hits !== undefined && { hits }),
    createdAt: at,
    updatedAt: at,
  };
}

describe('before anything is learned', () => {
  const place = { location: LARKSPUR.name };
  const day: [string, string] = ['2024-05-01', '2024-05-02'];
  const keyword = 'Title contains “locum”';
  const atLarkspur = `Location matches ${LARKSPUR.name}`;

  // The scores fit a logistic curve over added signs. A bare all-day event stands at -2 (0.119);
  // the keyword adds 2 and gives 0 (0.5), the hospital adds 1.4 and gives -0.6 (0.354), and both
  // give 1.4 (0.802). A score of exactly 0.5 is still a candidate. Changing one weight of the
  // prior therefore moves several rows.
  it.each([
    [
      calendarEvent({ title: 'Locum', ...place }),
      true,
      0.968,
      [keyword, atLarkspur, '12-hour event at night'],
    ],
    [allDayEvent(...day, { title: 'Locum', ...place }), true, 0.802, [keyword, atLarkspur]],
    [calendarEvent({ title: 'Locum', ...fiveHours }), true, 0.731, [keyword, '5-hour event']],
    [calendarEvent({ ...place, ...fiveHours }), true, 0.599, [atLarkspur, '5-hour event']],
    [allDayEvent(...day, { title: 'Locum' }), true, 0.5, [keyword]],
    [allDayEvent(...day, place), false, 0.354, ['Too few signs of a shift']],
    [calendarEvent(), true, 0.5, ['12-hour event at night']],
    [
      calendarEvent({ provider: 'ics', ...fiveHours }),
      true,
      0.731,
      ['In your schedule feed', '5-hour event'],
    ],
    [calendarEvent(fiveHours), false, 0.269, ['Too few signs of a shift']],
    [allDayEvent(...day), false, 0.119, ['No signs of a shift']],
  ])('scores the signs of event %#', (event, isCandidate, score, reasons) => {
    expect(verdict(event)).toEqual([isCandidate, score, reasons]);
  });
});

describe('the user’s rules', () => {
  // Five hours without another sign score 0.269 in the table above, too little for a shift, so an
  // acceptance has to come from the series rule.
  const inSeries = calendarEvent({ recurringEventId: 'series1', ...fiveHours });

  it('overrule the model', () => {
    expect(verdict(telling, undefined, [rule('titleKey', false)])).toEqual([
      false,
      0,
      ['You chose to ignore events like this'],
    ]);
    // The rule lifts the score to 0.85 and gives the only reason; the count in the sentence is the
    // rule's `hits`.
    expect(verdict(inSeries, undefined, [rule('series', true, 3)])).toEqual([
      true,
      0.85,
      ['You accepted 3 events in this series'],
    ]);
  });

  it('come first among the reasons of an event that is a shift anyway', () => {
    // The score stays what the model gives, as the rule only confirms it. A rule without `hits` is
    // worded as one event.
    expect(verdict(telling, undefined, [rule('titleKey', true)])).toEqual([
      true,
      0.968,
      [
        'You accepted 1 event with this title',
        'Title contains “shift”',
        `Location matches ${LARKSPUR.name}`,
      ],
    ]);
  });

  it('can’t bring back a vetoed event', () => {
    // The series rule would accept this event if it were not cancelled, so the case shows that the
    // veto wins over the rule.
    const cancelled = { ...inSeries, status: 'cancelled' as const };
    expect(verdict(cancelled, undefined, [rule('series', true)])).toEqual([
      false,
      0,
      ['Cancelled in your calendar'],
    ]);
  });
});

describe('a learned model', () => {
  const prior = PRIOR_DETECTION_MODEL;

  it('names what speaks against a shift, the strongest first', () => {
    // The bias and the weights add up to -2.2 + 1 - 1.5 - 0.8 = -3.5, which the logistic curve
    // turns into 0.029. The calendar comes before the title among the reasons because -1.5 weighs
    // more than -0.8, and the length, which speaks for a shift, is left out.
    const model = {
      ...prior,
      bias: -2.2,
      weights: { 'dur:fits': 1, 'calendar:family': -1.5, 'title:soccer': -0.8 },
    };
    const event = calendarEvent({ title: 'Soccer practice', calendarId: 'family', ...fiveHours });
    expect(verdict(event, model)).toEqual([
      false,
      0.029,
      ['Too few signs of a shift', 'From this calendar', 'Title contains “soccer”'],
    ]);
  });

  it('gives each reason once and always at least one', () => {
    // Four weighted signs give three reasons, since the two about length share one sentence. The
    // order follows the weights.
    const weights = { 'dur:fits': 3, 'dur:11-13': 2, overnight: 1, 'start:18-22': 0.5 };
    expect(verdict(calendarEvent(), { ...prior, weights })[2]).toEqual([
      '12-hour event at night',
      'Runs overnight',
      'Starts in the evening',
    ]);
    // With no weights, no sign has anything to say, and the bias alone makes it a shift, so a
    // general sentence fills the list.
    expect(verdict(calendarEvent(), { ...prior, bias: 1, weights: {} })[2]).toEqual([
      'Looks like a shift',
    ]);
  });
});

it('writes lengths to the nearest tenth of an hour', () => {
  const bounds = { minHours: 4, maxHours: 26 };
  // 3.25 is rounded up to 3.3, while a whole number such as 30 below is written without a decimal.
  expect(describeVeto({ kind: 'durationOutOfBounds', hours: 3.25, ...bounds })).toBe(
    '3.3-hour event, shorter than 4 hours',
  );
  expect(describeVeto({ kind: 'durationOutOfBounds', hours: 30, ...bounds })).toBe(
    '30-hour event, longer than 26 hours',
  );
});

it('takes calendar ids that hold a colon', () => {
  const evidence = { hours: 1, allDay: false, overnight: false };
  // The id here is `work:primary`, so the key has two colons, and only the first one ends the kind
  // of sign.
  expect(describeFeature('calendar:work:primary', evidence)).toBe('From this calendar');
});

/**
 * Writes the numbers from 0 up in binary with x and y for the digits, as 5 becomes "yxy", so all
 * words differ and none holds a digit.
 */
function manyWords(count: number): string {
  const words = Array.from({ length: count }, (_, n) => n.toString(2).replace(/0/g, 'x'));
  return words.join(' ').replace(/1/g, 'y');
}

// Event texts come from outside. A pattern that takes quadratic time on one of these would keep
// the phone busy for minutes, and this test with it.
it.each([
  ['blanks after a time', `7${' '.repeat(100_000)}x`],
  ['blanks after a range', `7-7${' '.repeat(100_000)}x`],
  ['blanks in a 24-hour word', `24${' '.repeat(100_000)}x`],
  ['digits', '7'.repeat(100_000)],
  ['times', '7 '.repeat(50_000)],
  ['ranges', '7-'.repeat(50_000)],
  ['different words', manyWords(8000)],
  ['one word', 'larkspur'.repeat(12_500)],
  ['people', 'Ed '.repeat(33_000)],
])('reads a title of 100,000 characters: %s', (_, title) => {
  const end = '2024-05-01T10:00:00.000Z';
  // The text is the location too, so that patterns which read places get the same load as those
  // for titles.
  const event = calendarEvent({ title, location: title, end });
  expect(classifyEvent(event, context).isCandidate).toBe(false);
  // Inference runs on the same event, so a slow pattern that only this call reaches shows up as
  // well.
  expect(inferShift(event, context).type?.value).toBe('night');
});
