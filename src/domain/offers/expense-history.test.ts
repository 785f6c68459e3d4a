/*
 * Feeds made-up receipts, shifts and assignments to `buildExpenseHistory` and checks its averages
 * against numbers worked out by hand. All tests but the last go through `historyOf`, which links
 * entries to shifts by number and uses four shared blocks unless a test brings its own records.
 * One table passes the history on to `evaluateOffer`, to see whether the past or a default price
 * decides. The last test works out trips and sums a second time, day by day, and compares the two.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '../../../tests/random-numbers';
import { addDays, daysBetween } from '../dates/calendar-days';
import { allocationOf, receiptOf } from '../receipts/test-records';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
import type { Shift } from '../records/shift';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import { buildExpenseHistory, type ExpenseHistoryRecords } from './expense-history';
import { evaluateOffer } from './offer-evaluation';
import { offerOf } from './test-records';

/**
 * The fourth block ends on this very day, and only an end before today counts as finished. So
 * three blocks are left, with 3 × 14 = 42 days.
 */
const TODAY = '2025-06-01';

/** Three blocks of 14 days that are over, and one that isn't. */
const BLOCKS = ['2025-02', '2025-03', '2025-04', '2025-05'].map((month, i) =>
  assignmentOf(`block${i}`, {
    startDate: `${month}-02`,
    endDate: i === 3 ? TODAY : `${month}-15`,
  }),
);

/**
 * One shift on the first day is enough: the first and the last trip of an assignment reach to its
 * ends, so each block is a single trip of its full length.
 */
const SHIFTS = BLOCKS.map(({ id, startDate }, i) =>
  shiftOf(`shift${i}`, `${startDate} 07:00`, `${startDate} 19:00`, { assignmentId: id }),
);

type Entry = Partial<Receipt> & { shares?: readonly [shift: number, cents: number][] };

/**
 * An entry without a date falls on March 2, the first day of the second block. `more` is spread
 * last, so its `shifts` or `assignments` replace the shared ones altogether.
 */
function historyOf(entries: readonly Entry[], more: Partial<ExpenseHistoryRecords> = {}) {
  const receipts = entries.map(({ shares: _shares, ...fields }, i) =>
    receiptOf({ id: `r${i}`, date: '2025-03-02', ...fields }),
  );
  const allocations = entries.flatMap(({ shares = [] }, i) =>
    shares.map(([shift, amountCents]) =>
      allocationOf({
        id: `a${i}-${shift}`,
        receiptId: `r${i}`,
        shiftId: `shift${shift}`,
        amountCents,
      }),
    ),
  );
  const stored = { shifts: SHIFTS, assignments: BLOCKS };
  const records = { receipts, allocations, ...stored, ...more };
  return buildExpenseHistory(records, TODAY);
}

test('a night costs what it did where no agency booked the hotel', () => {
  // 210,000 cents over the 14 days of the second block. The other two blocks add to `days` but not
  // to the average. `toEqual` skips undefined keys, such as the categories without receipts.
  expect(historyOf([{ amountCents: 210_000 }])).toEqual({
    assignments: 3,
    days: 42,
    dailyCents: { lodging: 15_000 },
  });
});

test('a receipt belongs to the assignments whose shifts hold it, else to that of its date', () => {
  const { airfarePerTripCents } = historyOf([
    // Booked weeks before, for two trips. The bag was paid for on the first day.
    {
      category: 'airfare',
      date: '2025-01-10',
      amountCents: 80_000,
      shares: [
        [0, 30_000],
        [1, 50_000],
      ],
    },
    { category: 'airfare', date: '2025-03-02', amountCents: 3_500 },
    // Of the trip that isn't over, of no trip, and of no concern.
    { category: 'airfare', date: '2025-03-03', amountCents: 99_900, shares: [[3, 99_900]] },
    { category: 'airfare', date: '2025-03-20', amountCents: 99_900 },
    { category: 'airfare', amountCents: 99_900, classification: 'personal' },
  ]);
  // The bag has no share and goes by its date to the second trip: 50,000 + 3,500. The flight of
  // March 20 lies within no assignment, so it is dropped.
  expect(airfarePerTripCents).toBe((30_000 + 53_500) / 2);
});

test('meals are averaged over the days with one, and taxis together with the rental car', () => {
  const entries: Entry[] = [
    { category: 'meals', amountCents: 1_500, date: '2025-02-02' },
    { category: 'meals', amountCents: 3_001, date: '2025-02-02' },
    { category: 'meals', amountCents: 4_000, date: '2025-03-04' },
    { category: 'ground', amountCents: 1_400, date: '2025-02-02' },
    { category: 'ground', amountCents: 2_800, date: '2025-03-04' },
  ];
  // Meals are summed by day: 4,501 and 4,000 average 4,250.5, which is rounded up. Taxis are
  // spread over every day of their trips: 4,200 / 28 = 150.
  expect(historyOf(entries).dailyCents).toEqual({ meals: 4_251, ground: 150 });
  const rental: Entry = { category: 'rental_car', amountCents: 42_000, date: '2025-03-04' };
  // Once there is a rental car, only trips with one count: (42,000 + 2,800) / 14 = 3,200. The taxi
  // of the first trip drops out, and `ground` is undefined.
  expect(historyOf([...entries, rental]).dailyCents).toEqual({ meals: 4_251, rental_car: 3_200 });
});

test('counts in dollars, without what has no rate and what was refunded', () => {
  const yen: Entry = { currency: 'JPY', amountCents: 1_800_000, date: '2025-02-03' };
  // The refund is dated in the unfinished block, but its share leads it to the second one, where
  // the sum becomes 0. Such a trip is left out, not averaged as free.
  const refunded: Entry[] = [
    { amountCents: 70_000, shares: [[1, 70_000]] },
    { amountCents: -70_000, date: '2025-05-20', shares: [[1, -70_000]] },
  ];
  expect(historyOf([yen, ...refunded]).dailyCents).toEqual({});
  const rates = { usdRatesByYear: { 2025: { JPY: 0.007 } } };
  expect(historyOf([yen, ...refunded], { rates }).dailyCents).toEqual({ lodging: 900 });
});

const dayShift = (id: string, day: string, assignmentId: string, fields: Partial<Shift> = {}) =>
  shiftOf(id, `${day} 07:00`, `${day} 19:00`, { assignmentId, ...fields });

/** A contract over a year with a week of work each month, and with the days worked twelve times. */
const YEAR = assignmentOf('year', { startDate: '2024-01-01', endDate: '2024-12-31' });
/**
 * Steps of 30 days leave 25 days off after each five days of work, so the contract splits into
 * twelve trips.
 */
const WEEKS = Array.from({ length: 12 }, (_, month) => addDays('2024-01-08', 30 * month));
const YEAR_SHIFTS = WEEKS.flatMap((monday, week) =>
  [0, 1, 2, 3, 4].map((day) => dayShift(`shift${10 * week + day}`, addDays(monday, day), 'year')),
);

// Twelve flights average 40,000 because each week is a trip of its own; as one trip, the year
// would cost 480,000. Odd weeks' flights are bought 20 days ahead, already in the pause, and still
// go to the week that follows. The night for 12,900 comes to 921 a day over 14 days: alone it
// stays in the history, but the offer takes its default; beside a trip at 15,000 a day it is left
// out. The home contract lasts 365 days, so the shorter block gets the hotel.
test.each<[string, Entry[], Partial<ExpenseHistoryRecords>, string, string]>([
  [
    'a flight for each week of a year’s contract',
    WEEKS.map((_, week) => ({
      category: 'airfare',
      date: '2023-12-01',
      amountCents: 40_000,
      shares: [[10 * week, 40_000]],
    })),
    { assignments: [YEAR], shifts: YEAR_SHIFTS },
    'travel',
    'history 40000',
  ],
  [
    'flights that no shift holds, each bought between two weeks',
    WEEKS.map((monday, week) => ({
      category: 'airfare',
      date: addDays(monday, -(week % 2 ? 20 : 3)),
      amountCents: 40_000,
    })),
    { assignments: [YEAR], shifts: YEAR_SHIFTS },
    'travel',
    'history 40000',
  ],
  [
    'one night at the airport, where agencies paid for the rest',
    [{ amountCents: 12_900 }],
    {},
    'lodging',
    'default 210000',
  ],
  [
    'a trip with a hotel, and one with a night at the airport alone',
    [{ amountCents: 210_000 }, { amountCents: 12_900, date: '2025-04-03' }],
    {},
    'lodging',
    'history 210000',
  ],
  [
    'one taxi, where agencies paid for the cars',
    [{ category: 'ground', amountCents: 4_500 }],
    {},
    'rental_car',
    'default 84000',
  ],
  [
    'a hotel during a year’s contract at home',
    [{ amountCents: 210_000, date: '2025-03-05' }],
    {
      assignments: [
        assignmentOf('home', { startDate: '2024-05-31', endDate: '2025-05-30' }),
        ...BLOCKS,
      ],
    },
    'lodging',
    'history 210000',
  ],
  [
    'a taxi that was read as a flight',
    [{ category: 'airfare', amountCents: 4_550 }],
    {},
    'travel',
    'default 45000',
  ],
])('after %s, an offer that pays for nothing costs as much', (_, entries, records, kind, cost) => {
  const covered = { travel: false, lodging: false, rentalCar: false, malpractice: true };
  const { expenses } = evaluateOffer(offerOf({ covered }), historyOf(entries, records));
  const { source, cents } = expenses.find((expense) => expense.kind === kind)!;
  // The source has to be compared too: for lodging, the default and the learned cost are both
  // 210,000, and the amount alone couldn't tell them apart.
  expect(`${source} ${cents}`).toBe(cost);
});

test('only shifts that took place make a trip', () => {
  const off = { sourceState: 'cancelled' } as const;
  // January 8 and 16 have seven days off between them, just few enough for one trip. The deleted
  // shift, if it counted, would add a trip of one day.
  const daysWith = (last: Partial<Shift>) => {
    const shifts = [
      dayShift('first', '2024-01-08', 'year'),
      dayShift('kept', '2024-01-16', 'year', { ...off, keptAt: TODAY }),
      dayShift('deleted', '2024-02-20', 'year', { deletedAt: TODAY }),
      dayShift('last', '2024-03-25', 'year', last),
    ];
    return historyOf([], { assignments: [YEAR], shifts }).days;
  };
  // From New Year to January 16, and from March 25 to New Year's Eve.
  expect(daysWith({})).toBe(16 + 282);
  // Without the shift in March a single stretch is left. Being both first and last, it reaches to
  // both ends of the contract, the whole leap year.
  expect(daysWith(off)).toBe(366);
});

test('random pasts cost what they do when they are gone through day by day', () => {
  for (let seed = 1; seed <= 200; seed += 1) {
    const random = randomNumbers(seed);
    const assignments = Array.from({ length: 1 + random(4) }, (_, i) => {
      const startDate = addDays('2023-01-01', random(500));
      return assignmentOf(`a${i}`, { startDate, endDate: addDays(startDate, 5 + random(200)) });
    });
    const shifts = assignments.flatMap(({ id, startDate, endDate }) =>
      Array.from({ length: random(8) }, (_, i) =>
        dayShift(`${id}-${i}`, addDays(startDate, random(daysBetween(startDate, endDate))), id),
      ),
    );
    // Without allocations, each receipt goes by its date alone. Flights cost 10,000 or more, so
    // the check below needs no lower limit for them, as it does for nights.
    const receipts = Array.from({ length: 12 }, (_, i) =>
      receiptOf({
        id: `r${i}`,
        date: addDays('2023-01-01', random(700)),
        amountCents: 10_000 + random(90_000),
        category: random(2) ? 'lodging' : 'airfare',
      }),
    );

    const daysOf = ({ startDate, endDate }: Assignment) =>
      Array.from({ length: daysBetween(startDate, endDate) + 1 }, (_, i) => addDays(startDate, i));
    /** Each day away, with the number of its trip. */
    const away = new Map(
      assignments.map((assignment) => {
        const worked = shifts
          .filter(({ assignmentId }) => assignmentId === assignment.id)
          .map(({ start }) => start.slice(0, 10));
        let trip = 0;
        const trips = daysOf(assignment).map((day) => {
          const last = worked
            .filter((other) => other < day)
            .sort()
            .at(-1);
          const next = worked.filter((other) => other >= day).sort()[0];
          // Work on the 1st and the 9th stays one trip, on the 1st and the 10th it makes two.
          // Before the first shift and after the last, one of the two is missing, so those days
          // count as away.
          const isOff = last && next && daysBetween(last, next) > 8;
          if (isOff && next === day) trip += 1;
          return { day, trip: isOff && next !== day ? undefined : trip };
        });
        return [assignment, trips] as const;
      }),
    );
    const spent = { lodging: new Map<string, number>(), airfare: new Map<string, number>() };
    for (const { date, amountCents, category } of receipts) {
      // The shortest assignment gets the receipt. The sort is stable, so equal lengths keep their
      // order here as in `tripFinder`.
      const [around] = assignments
        .filter(({ startDate, endDate }) => startDate <= date && date <= endDate)
        .sort((a, b) => daysOf(a).length - daysOf(b).length);
      const trip = away
        .get(around!)
        ?.find((day) => day.day >= date && day.trip !== undefined)?.trip;
      if (!around || trip === undefined) continue;
      const sums = spent[category as 'lodging' | 'airfare'];
      sums.set(`${around.id} ${trip}`, (sums.get(`${around.id} ${trip}`) ?? 0) + amountCents);
    }
    const sum = (values: Iterable<number>) => [...values].reduce((total, each) => total + each, 0);
    const nightsOf = new Map<string, number>();
    for (const [{ id }, days] of away) {
      for (const { trip } of days) {
        const key = `${id} ${trip}`;
        if (spent.lodging.has(key)) nightsOf.set(key, (nightsOf.get(key) ?? 0) + 1);
      }
    }
    // A trip of which the user paid next to nothing counts only beside others like it.
    const paid = [...spent.lodging].filter(([key, cents]) => cents / nightsOf.get(key)! >= 3_000);
    // When all trips are below the limit, they all stay, as in `ownPrices`.
    if (paid.length > 0) spent.lodging = new Map(paid);
    const nights = sum([...spent.lodging.keys()].map((key) => nightsOf.get(key)!));
    const { dailyCents, airfarePerTripCents } = buildExpenseHistory(
      { receipts, allocations: [], shifts, assignments },
      TODAY,
    );
    // `nights &&` yields 0 when nothing was paid, to match the missing average. The seed is the
    // message, so a failing case can be repeated.
    expect(dailyCents.lodging ?? 0, `${seed}`).toBe(
      nights && Math.round(sum(spent.lodging.values()) / nights),
    );
    expect(airfarePerTripCents ?? 0, `${seed}`).toBe(
      spent.airfare.size && Math.round(sum(spent.airfare.values()) / spent.airfare.size),
    );
  }
});
