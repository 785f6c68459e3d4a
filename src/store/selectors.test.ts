/*
 * Runs the selectors against the real store: first how long their values keep their identity, then
 * what those values come to for one small set of records. Each test puts `records` into the store
 * with `setState`, changes some keys, and asks the selectors again through `state()`. The
 * selectors compare top-level keys by identity, so it matters here whether a test passes the same
 * array or a copy.
 */
import { expect, test } from 'vitest';
import { allocationOf, receiptOf } from '@/domain/receipts/test-records';
import type { Shift } from '@/domain/records/shift';
import { shiftLabelText } from '@/domain/shifts/shift-labels';
import { assignmentOf, candidateOf, hospitalOf, shiftOf } from '@/domain/shifts/test-records';
import {
  selectCalendarEntries,
  selectClassificationSource,
  selectCloseoutCandidates,
  selectEntriesWithIgnored,
  selectOverdueInvoices,
  selectOwedBalances,
  selectOwedCurrencyNotes,
  selectRunLabels,
  selectShiftNamer,
  selectSubmittedCents,
} from './selectors';
import { useStore } from './store';
import { startFresh } from './test-store';

startFresh();

/**
 * Four nights in a row, all of one assignment: night 1 runs from 1 February 19:00 to 2 February
 * 07:00. The dates are built with a fixed zero, so `day + 1` has to stay below 10.
 */
const nights = [1, 2, 3, 4].map((day) =>
  shiftOf(`${day}`, `2026-02-0${day} 19:00`, `2026-02-0${day + 1} 07:00`, {
    assignmentId: 'block',
  }),
);

/**
 * Each receipt has 10,000 cents allocated to shift 1, whatever its own amount: the hotel counts
 * for half of its 20,000. The one candidate is ignored, which lets the last test tell the two
 * schedules apart.
 */
const records = {
  hospitals: [hospitalOf('alder', { name: 'Alder' })],
  assignments: [assignmentOf('block', { startDate: '2026-02-01', endDate: '2026-03-01' })],
  shifts: nights,
  candidates: [
    { ...candidateOf('no', '2026-02-09 07:00', '2026-02-09 19:00'), status: 'ignored' as const },
  ],
  receipts: [
    receiptOf({ id: 'taxi', amountCents: 10_000, currency: 'EUR', reimbursement: 'submitted' }),
    receiptOf({ id: 'ramen', amountCents: 1_200_000, currency: 'JPY' }),
    receiptOf({ id: 'hotel', amountCents: 20_000 }),
  ],
  allocations: ['taxi', 'ramen', 'hotel'].map((receiptId) =>
    allocationOf({ id: receiptId, receiptId, shiftId: '1', amountCents: 10_000 }),
  ),
};

const state = () => useStore.getState();

test('a value is the same object until something that it is made from is replaced', () => {
  useStore.setState(records);
  const values = () => [
    selectCalendarEntries(state()),
    selectCloseoutCandidates(state(), '2026-03-02'),
    selectOwedBalances(state()),
    selectRunLabels(state()),
  ];
  const before = values();
  // `homeCurrency` is not among the keys of these selectors, and `hospitals` is the very array
  // that is already there, so nothing may be worked out again.
  useStore.setState({ homeCurrency: 'EUR', hospitals: records.hospitals });
  values().forEach((value, at) => expect(value).toBe(before[at]));

  useStore.setState({ receipts: [...records.receipts] });
  const same = values().map((value, at) => value === before[at]);
  // The copied array holds the same receipts but is another object. Of the four selectors only the
  // balances have `receipts` among their keys.
  expect(same).toEqual([true, true, false, true]);
});

test('a corrected zone of a hospital is that of its shifts at once', () => {
  useStore.setState(records);
  const zones = () => new Set(selectCalendarEntries(state()).map(({ zone }) => zone));
  expect(zones()).toEqual(new Set([undefined]));
  // Only the hospital is replaced. The shifts are the same objects as before, so the zone can't
  // have been stored with them.
  useStore.setState({ hospitals: [{ ...records.hospitals[0]!, timeZone: 'America/Denver' }] });
  expect(zones()).toEqual(new Set(['America/Denver']));
});

test('two screens that ask for different days each keep their own value', () => {
  useStore.setState(records);
  const days = ['2026-02-28', '2026-03-01', '2026-03-02'];
  const values = () => days.map((day) => selectCloseoutCandidates(state(), day));
  const before = values();
  expect(before.map((candidates) => candidates.length)).toEqual([0, 1, 1]);
  // After the first round the last day asked for is 2 March. A selector that kept only its latest
  // value would make new arrays here, and `toBe` would fail even for the empty one.
  values().forEach((value, at) => expect(value).toBe(before[at]));
});

test('money is counted in dollars, and what has no rate is named', () => {
  useStore.setState(records);
  state().setTaxOptions({ usdRatesByYear: { 2025: { EUR: 1.1 } } });
  // The taxi's 10,000 euro cents at 1.1 make 11,000, and the hotel adds its allocated 10,000:
  // 21,000 owed. Only the taxi is submitted. The yen have no rate and add nothing.
  expect(selectOwedBalances(state())).toMatchObject([
    { label: 'Alder', owedCents: 21_000, submittedCents: 11_000 },
  ]);
  expect(selectSubmittedCents(state())).toBe(11_000);
  expect(selectOwedCurrencyNotes(state())).toEqual([
    'Receipts in JPY 2025 are left out of these totals until you enter a USD rate for that year.',
  ]);
});

test('an assignment can be closed out on its last day', () => {
  useStore.setState(records);
  expect(selectCloseoutCandidates(state(), '2026-02-28')).toEqual([]);
  expect(selectCloseoutCandidates(state(), '2026-03-01')).toEqual(records.assignments);
});

test('runs close up when a shift is called off or deleted, and its name remains', () => {
  useStore.setState(records);
  const labels = () => nights.map(({ id }) => selectRunLabels(state()).get(id));
  expect(labels()).toEqual([1, 2, 3, 4].map((index) => `Night ${index} of 4`));
  const callOff = (shift: Shift): Shift => ({ ...shift, sourceState: 'cancelled' });
  useStore.setState({ shifts: nights.map((night, i) => (i === 3 ? callOff(night) : night)) });
  // The called-off night loses its label, and the others count to 3 instead of 4.
  expect(labels()).toEqual([...[1, 2, 3].map((index) => `Night ${index} of 3`), undefined]);
  useStore.setState(records);
  state().deleteShift('2');
  // With night 2 gone, night 1 stands alone and has no label, while nights 3 and 4 form a run of
  // two.
  expect(labels()).toEqual([undefined, undefined, 'Night 1 of 2', 'Night 2 of 2']);

  const nameShift = selectShiftNamer(state());
  // The deleted shift can still be named, because its record stays in `shifts`; an id without a
  // record gets the fixed text.
  expect(nameShift('2', shiftLabelText)).toBe('ED shift · Alder · Feb 2');
  expect(nameShift('gone', shiftLabelText)).toBe('Removed shift');
});

test('ignored events, rules and overdue invoices are told from the records', () => {
  const invoice = { id: 'i', amountCents: 100, sentOn: '2026-01-01', dueOn: '2026-01-31' };
  const rules = { reimbursableCategories: [], taxDeductibleCategories: [] };
  const assignments = [{ ...records.assignments[0]!, invoices: [invoice], rules }];
  useStore.setState({ ...records, assignments });
  expect(selectCalendarEntries(state())).toHaveLength(4);
  expect(selectEntriesWithIgnored(state())).toHaveLength(5);
  // The hotel leads to the assignment through its allocation to shift 1, and the assignment now
  // has rules of its own, though both lists are empty.
  expect(selectClassificationSource(state(), 'hotel')).toBe('Block block');
  expect(selectOverdueInvoices(state(), '2026-02-01')).toMatchObject([{ daysOverdue: 1 }]);
});
