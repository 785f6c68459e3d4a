/*
 * Checks the words in which the comparison shows an offer, and the question asked before accepting
 * one. Fixture offers are run through the real evaluation, so a change to the arithmetic shows up
 * here as well as a change to the wording. Both tests use the same made-up overlaps to stand for
 * calendar conflicts.
 */
import { expect, test } from 'vitest';
import { evaluateOffer } from '@/domain/offers/offer-evaluation';
import { offerOf } from '@/domain/offers/test-records';
import type { Offer } from '@/domain/records/offer';
import type { BookingConflict } from '@/domain/shifts/booking-conflicts';
import { acceptQuestion } from './accept-question';
import { cellLabel, COMPARE_ROWS, type CompareColumn } from './compare-rows';

/**
 * Titles count from one, so `overlaps(3)` gives Shift 1, Shift 2 and Shift 3, all on May 24.
 */
const overlaps = (count: number) =>
  Array.from({ length: count }, (_, i): BookingConflict => {
    return { kind: 'overlap', shiftId: `${i}`, title: `Shift ${i + 1}`, day: '2026-05-24' };
  });

function columnOf(fields: Partial<Offer>, conflicts = 0): CompareColumn {
  const offer = offerOf(fields);
  const evaluation = evaluateOffer(offer, { assignments: 0, days: 0, dailyCents: {} });
  return { offer, evaluation, conflicts: overlaps(conflicts) };
}

// The amounts follow from one fixture offer: 84 hours at $150.00 gross $12,600.00, ten call hours
// at 5,000 cents add $500.00, and 1.25 call hours make 85.25, shown as 85.3.
test.each<[string, CompareColumn, string]>([
  ['Net per hour', columnOf({}), '$139.07, $150.00 gross'],
  ['Gross', columnOf({}), '$12,600.00'],
  [
    'Gross',
    columnOf({ callHours: 10, callRateCents: 5_000 }),
    '$13,100.00, incl. $500.00 stipend and call',
  ],
  ['Rental car', columnOf({}), 'Covered'],
  ['Rental car', columnOf({ travelMode: 'drive' }), '—, Not needed'],
  ['Meals', columnOf({}), '$918.00, GSA per diem'],
  ['Hours worked', columnOf({ callHours: 1.25 }), '85.3 h, 7 shifts + call'],
  ['State tax', columnOf({ state: 'IA' }), 'IA taxes wages, Not deducted here'],
  ['State tax', columnOf({ state: 'TX' }), 'No TX wage tax'],
  ['State tax', columnOf({}), 'Unknown, Add the state'],
  ['Conflicts', columnOf({}), 'None'],
  ['Conflicts', columnOf({}, 1), '1 conflict'],
])('%s reads as it is shown', (label, column, text) => {
  // An unknown label leaves `row` undefined, which fails the comparison instead of passing
  // unnoticed.
  const [row] = COMPARE_ROWS.filter((each) => each.label === label);
  expect(row && cellLabel(row, column)).toBe(`${label}, North Clinic: ${text}`);
});

test('the question before accepting names three conflicts', () => {
  const question = (drafts: number, conflicts: number, planned = 0) =>
    // Which of its words stay on one line is no matter here.
    acceptQuestion(offerOf(), { drafts, planned }, overlaps(conflicts)).replaceAll('\u00a0', ' ');
  expect(question(1, 0)).toBe(
    'Creates an assignment at North Clinic with 1 draft shift spread over the dates. Adjust them once you have the schedule.',
  );
  const others = 'the 3 shifts already planned there';
  expect(question(5, 0, 3)).toContain(`with ${others} and 5 draft shifts spread over the dates.`);
  expect(question(0, 0, 3)).toBe(`Creates an assignment at North Clinic with ${others}.`);
  const named = [1, 2, 3].map((n) => `Overlaps “Shift ${n}” · May 24`).join('; ');
  // Anchored at the end, so nothing may follow the third name; with five conflicts the remaining
  // two are only counted.
  expect(question(7, 3)).toMatch(new RegExp(`\\n\\nHeads up: ${named}\\.$`));
  expect(question(7, 5)).toMatch(new RegExp(`${named} and 2 more\\.$`));
});
