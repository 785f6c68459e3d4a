/*
 * Checks how receipts are rated against shifts and which of them may be linked with one tap. Cases
 * build a receipt and a few shifts, pass them to suggestMatches or oneTapMatch, and compare ids,
 * scores and reasons exactly, so a change to the points or the wording shows up here. The groups
 * go from the date alone, to places and merchant history, to days named on tickets and bills, then
 * to ties, called-off shifts and refunds. Records are built afresh for each case from the shared
 * makers.
 */
import { describe, expect, it, test } from 'vitest';
import { addDays } from '../../dates/calendar-days';
import type { Receipt } from '../../records/receipt';
import type { ReceiptCategory } from '../../records/receipt-category';
import type { Shift } from '../../records/shift';
import { shiftsOnDate } from '../../shifts/shifts-around';
import { assignmentOf, hospitalOf } from '../../shifts/test-records';
import { allocationOf, receiptOf, shiftOn } from '../test-records';
import {
  isWithinTravelWindow,
  oneTapMatch,
  suggestMatches,
  type MatchContext,
} from './match-suggestions';

const DAY = '2025-05-10';

/**
 * Both overrides are spread last, so a case names only what differs from a receipt and one shift
 * on the same day, with no places and no history.
 */
function suggest(receipt: Partial<Receipt>, context: Partial<MatchContext>) {
  return suggestMatches(receiptOf({ date: DAY, ...receipt }), {
    shifts: [shiftOn(DAY)],
    assignments: [],
    hospitals: [],
    receipts: [],
    allocations: [],
    ...context,
  });
}

// The score of a receipt so many days before the shift: the trip there belongs to the work.
test.each<[ReceiptCategory, (number | undefined)[]]>([
  ['airfare', [0.6, 0.4, 0.35, 0.3, 0.15, undefined]],
  ['lodging', [0.6, 0.4, 0.35, 0.15, undefined]],
  ['fuel', [0.6, 0.4, 0.15, undefined]],
  ['meals', [0.6, 0.15, undefined]],
])('%s days before a shift score %j', (category, scores) => {
  // The position in the list is the number of days, so each row has to start at day 0 and leave
  // out none.
  const scored = scores.map((_, days) => suggest({ category, date: addDays(DAY, -days) }, {})[0]);
  // A row runs one day past the travel window and then one more. For airfare the window is 3: day
  // 1 gives 45 - 5 = 40 points, day 3 gives 30, day 4 a flat 15, and day 5 is out of reach, so
  // there is no suggestion to read a score from.
  expect(scored.map((suggestion) => suggestion?.score)).toEqual(scores);
  expect(scored[0]?.reasons).toEqual(['During shift']);
  expect(scored[1]?.reasons).toEqual(['1 day before shift']);
});

describe('signs beside the date', () => {
  const hospitals = [
    hospitalOf('H', { name: 'Mercy, St. Anne Campus', location: 'Riverton, OH 45001, USA' }),
  ];
  const shifts = [shiftOn(DAY, { assignmentId: 'A' })];
  // The shift leads to the hospital by way of its assignment; without this link the name and town
  // of the hospital would not count as places of the shift.
  const context = { shifts, hospitals, assignments: [assignmentOf('A', { hospitalId: 'H' })] };
  const before = { category: 'fuel', date: '2025-05-09' } as const;

  // Letter case and line breaks do not matter, but a place must match as whole words, so Riverton
  // is not found in Rivertonia. The country in the address is no sign of a place either.
  it.each([
    ['SHELL OIL\nRIVERTON OH', 'Near Riverton'],
    ['Gift shop, St. Anne campus', 'Near St. Anne Campus'],
    ['Made in USA', undefined],
    ['Rivertonia OH', undefined],
  ])('%j', (rawText, reason) => {
    // Fuel one day before the shift gets 45 - 5 = 40 points, and a place found in the text adds
    // 25.
    const [suggestion] = suggest({ ...before, rawText }, context);
    expect(suggestion).toEqual({
      shiftId: `s${DAY}`,
      score: reason ? 0.65 : 0.4,
      reasons: ['1 day before shift', ...(reason ? [reason] : [])],
    });
  });

  it('another receipt of the merchant at the same hospital makes it sure', () => {
    const receipt = { merchant: 'Riverton Diner', category: 'meals' } as const;
    // The merchant is written in other letters on purpose, as history is kept by the lower-case
    // name. The allocation is what ties r2 to the hospital; a receipt without a share in one of
    // its shifts would not count.
    const linked = {
      receipts: [receiptOf({ id: 'r1' }), receiptOf({ id: 'r2', merchant: 'RIVERTON DINER' })],
      allocations: [allocationOf({ receiptId: 'r2', shiftId: `s${DAY}` })],
    };
    // The day gives 60 points, the town in the merchant's name 25 and the earlier receipt 15,
    // which add up to 100. With the id r2 the history holds nothing but the receipt itself, so the
    // 15 fall away.
    expect(suggest(receipt, { ...context, ...linked })).toMatchObject([
      {
        score: 1,
        reasons: [
          'During shift',
          'Near Riverton',
          'Merchant used at Mercy, St. Anne Campus before',
        ],
      },
    ]);
    // A receipt is no sign for itself.
    expect(suggest({ ...receipt, id: 'r2' }, { ...context, ...linked })).toMatchObject([
      { score: 0.85 },
    ]);
  });
});

describe('what was booked ahead', () => {
  // Two days of travel and a last day for changes, all in one text. Each of them is rated like a
  // date of the receipt, so the tests below show how the last one is kept from winning.
  const TICKET = 'MSP to Duluth\nJan 7, 2026\nJan 10, 2026\nChange until Mar 1, 2026';
  const flight = { category: 'airfare', date: '2025-12-18', rawText: TICKET } as const;
  // The id spells out town and day, so that the expected rows can be read without looking up the
  // shifts.
  const shiftIn = (location: string | undefined, date: string) =>
    shiftOn(date, { id: `${location} ${date}`, location });
  const suggested = (receipt: Partial<Receipt>, ...shifts: ReturnType<typeof shiftIn>[]) =>
    suggest(receipt, { shifts }).map(({ shiftId, score, reasons }) => [shiftId, score, ...reasons]);

  it('goes to the shift for which it is', () => {
    const shift = shiftIn('Duluth, MN', '2026-01-08');
    // Jan 7 is a day before the shift and gives 40 + 25 points; Jan 10 is two days after it and
    // gives 35 + 25. A shift is listed once, with the better of its days and the reason for that
    // day.
    expect(suggested(flight, shift)).toEqual([
      ['Duluth, MN 2026-01-08', 0.65, 'Jan 7, 2026 is 1 day before shift', 'Near Duluth'],
    ]);
    // Without a year, the day is taken as the next 7 January after the purchase.
    expect(suggested({ ...flight, rawText: 'MSP to Duluth\nWed 07JAN' }, shift)).toEqual([
      ['Duluth, MN 2026-01-08', 0.65, 'Jan 7, 2026 is 1 day before shift', 'Near Duluth'],
    ]);
    // A meal is eaten on the day, and nobody books for years ahead.
    expect(suggested({ ...flight, category: 'meals' }, shift)).toEqual([]);
    // Bought a year earlier, the ticket may name days up to 2025-12-18, and all of its days lie
    // later.
    expect(suggested({ ...flight, date: '2024-12-18' }, shift)).toEqual([]);
  });

  it('is offered with one tap only where the place fits as well', () => {
    // The day fits exactly and would give 60 points, but no town does, so the match is held at 55,
    // just under the threshold.
    expect(suggested(flight, shiftIn('Fargo, ND', '2026-03-01'))).toEqual([
      ['Fargo, ND 2026-03-01', 0.55, 'Mar 1, 2026 is during shift'],
    ]);
  });

  it('goes to the first of several trips to one town', () => {
    const days = ['2026-01-08', '2026-01-10', '2026-03-01'];
    const shifts = days.map((day) => shiftIn('Duluth, MN', day));
    // Jan 7 is the first day with a sure match, and its matches hold the shifts of both 8 and 10
    // January. The trip is compared by shift and not by day, so the 10th keeps the 85 points that
    // it gets from Jan 10. The shift in March would have 85 as well and is cut to 55.
    expect(suggested(flight, ...shifts).map(([id, score]) => [id, score])).toEqual([
      ['Duluth, MN 2026-01-10', 0.85],
      ['Duluth, MN 2026-01-08', 0.65],
      ['Duluth, MN 2026-03-01', 0.55],
    ]);
  });

  it('goes to the town that it names, not to the nearer shift', () => {
    const fargo = shiftIn('Fargo, ND', '2026-01-07');
    const start = '2026-01-07T23:00:00.000Z';
    const duluth = shiftOn('2026-01-07', { id: 'Duluth', location: 'Duluth, MN', start });
    // At work when it was bought, even in the same town.
    for (const town of ['Fargo, ND', 'Duluth, MN']) {
      // Both January shifts get 60 points for the day and Duluth 25 more for its town. The shift
      // on the day of purchase is not part of the trip that the ticket names, so it is cut to 55
      // even when its town fits.
      const [best, second] = suggested(flight, fargo, duluth, shiftIn(town, flight.date));
      expect(best?.slice(0, 2)).toEqual(['Duluth', 0.85]);
      expect(second?.[1]).toBe(0.55);
    }
  });

  it('leaves a hotel’s bill to the stay, whatever it is due', () => {
    const bill = { date: '2025-12-18', rawText: 'Harbor Inn Duluth\nDue Jan 17, 2026' };
    const stay = shiftIn('Duluth, MN', '2025-12-19');
    // The shift in January matches the due day and the town, 85 points before the cut. Since the
    // bill's own date already has a shift in that town, with 40 + 25 points, days named later are
    // held at 55. Airfare has no such exception.
    const [best, second] = suggested(bill, shiftIn('Duluth, MN', '2026-01-17'), stay);
    expect([best?.[0], best?.[1], second?.[1]]).toEqual([stay.id, 0.65, 0.55]);
  });
});

test('the nearest and earliest of equal shifts comes first, and deleted ones never', () => {
  const late = shiftOn(DAY, { id: 'late', start: `${DAY}T22:00:00.000Z` });
  const shifts = [
    shiftOn('2025-05-12', { id: 'far' }),
    late,
    shiftOn(DAY, { id: 'b' }),
    shiftOn(DAY, { id: 'a' }),
    shiftOn(DAY, { id: 'gone', deletedAt: `${DAY}T20:00:00.000Z` }),
  ];
  // Three suggestions are the default limit, so the far shift has no place left. The shifts a and
  // b differ only in their ids, which settle the order and keep it the same on every run.
  expect(suggest({}, { shifts }).map(({ shiftId }) => shiftId)).toEqual(['a', 'b', 'late']);
  // Here the shifts come back in the order of the list, with no ranking by start or id, and the
  // deleted one is left out too.
  expect(shiftsOnDate('2025-05-11', shifts).map(({ id }) => id)).toEqual(['far', 'late', 'b', 'a']);
});

test('a shift that was called off comes behind those that took place, and never with one tap', () => {
  const off = shiftOn(DAY, { id: 'off', sourceState: 'cancelled' });
  const kept = shiftOn(DAY, {
    id: 'kept',
    sourceState: 'cancelled',
    keptAt: `${DAY}T08:00:00.000Z`,
  });
  const next = shiftOn('2025-05-11', { id: 'next' });
  const shifts = [off, next, kept];
  // The called-off shift still has 55 points, more than a shift one day away can get from its
  // date. The order therefore has to look at the state before the points.
  expect(suggest({}, { shifts }).map(({ shiftId }) => shiftId)).toEqual(['kept', 'next', 'off']);
  const records = { assignments: [], hospitals: [], receipts: [], allocations: [] };
  // Each shift is asked about alone, so the result shows the cap on points and not merely the
  // place in the order.
  const oneTap = (shift: Shift) =>
    oneTapMatch(receiptOf({ date: DAY }), { ...records, shifts: [shift] });
  expect([oneTap(off), oneTap(kept)]).toEqual([undefined, 'kept']);
});

test('an expense belongs to a stretch of work for as long as its kind is part of the trip', () => {
  const lodging = (date: string) =>
    isWithinTravelWindow({ date, category: 'lodging' }, '2025-05-01', DAY);
  // Lodging reaches two days past either end: 29 April is two days before 1 May, 28 April three.
  expect(['2025-04-28', '2025-04-29', '2025-05-12', '2025-05-13'].map(lodging)).toEqual([
    false,
    true,
    true,
    false,
  ]);
});

// The sure one has exactly 0.6, so the threshold itself must still count. Refunds and zero amounts
// are turned away before any shift is rated, however well the day fits.
test.each([
  ['a sure one', {}, `s${DAY}`],
  ['one a day off', { category: 'fuel', date: addDays(DAY, -1) }, undefined],
  ['a refund', { amountCents: -500 }, undefined],
  ['one of nothing', { amountCents: 0 }, undefined],
] as const)('of receipts, %s is linked with one tap or not', (_name, fields, shiftId) => {
  const receipt = receiptOf({ date: DAY, amountCents: 500, ...fields });
  const context = {
    shifts: [shiftOn(DAY)],
    assignments: [],
    hospitals: [],
    receipts: [receipt],
    allocations: [],
  };
  expect(oneTapMatch(receipt, context)).toBe(shiftId);
});
