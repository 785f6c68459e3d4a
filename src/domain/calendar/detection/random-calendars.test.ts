/*
 * Plays the work life of one person per seed: up to four employers with jobs and shifts, taken in
 * month by month as a user would, to measure how surely `inferShift` places events. In each month
 * the assignments due are entered first, then the month's events are inferred against what is
 * stored so far, and the accepted ones are what later months learn from. The tallies of all seeds
 * run into one object, so the expectations bound totals and not single calendars. Every draw comes
 * from the one `Random` of its calendar, so a draw added, dropped or moved gives the seeds other
 * calendars.
 */
import { expect, it } from 'vitest';
import { shiftsToAutoAttach } from '../../assignments/assignment-shifts';
import { addDays, isWithin } from '../../dates/calendar-days';
import type { Assignment } from '../../records/assignment';
import type { Shift } from '../../records/shift';
import { assignmentOf, hospitalOf, shiftOf } from '../../shifts/test-records';
import type { Id } from '../../values/id';
import { Random } from '../test-world/random-play';
import type { DetectionHospital } from './detection-context';
import { inferShift } from './infer-shift';

/**
 * The position in this list is the month number that `first`, `from`, `enteredIn` and the loop of
 * `acceptMonths` share. Each month has at least 30 days, which the "-30" of the end dates needs.
 */
const MONTHS = ['2026-03', '2026-04', '2026-05', '2026-06'];
const SHORT_NAMES = new Map([
  ['Mercy Grove', 'MG'],
  ['Pine Ridge', 'PR'],
  ['Saint Luke', 'SL'],
  ['Upland County', 'UC'],
  ['Stonebrook', 'SB'],
  ['Duluth', 'DU'],
  // Some are easily taken for each other.
  ['Mercy', 'MY'],
  ['Northern', 'NR'],
  ['Norwood', 'NR'],
]);
const KINDS = ['Hospital', 'Regional Medical Center', 'General Hospital', 'Clinic'];
const TOWNS = ['Duluth, MN', 'Hibbing, MN', 'Fargo, ND', 'Superior, WI'];
const STREETS = ['Elm Street', 'E 1st St', '4th Ave', 'Quarry Lane', 'Hospital Drive'];
const WARDS = ['Main OR', 'ICU', 'ED', '4 West'];
const PLAIN_TITLES = [
  ['ED Day', 'ED Night'],
  ['Night shift', 'Day shift'],
  ['7a-7p', '7p-7a'],
  ['ED shift'],
  ['Swing', 'ED Day'],
  ['On call'],
  ['Locum'],
];

/** An assignment, and the month in which the user enters it, perhaps made from one of its shifts. */
type Job = { assignment: Assignment; enteredIn: number; isMadeFromShift: boolean };
/**
 * Empty `jobs` stand for salaried work, of which every shift is worked; otherwise only shifts on
 * the days of some job become events. `shifts` holds those of all months from the start.
 */
type Employer = { hospital: DetectionHospital; isEntered: boolean; jobs: Job[]; shifts: Shift[] };

/** People have one to four employers, of whom each writes its schedule in its own way. */
function employersOf(random: Random): Employer[] {
  const names = [...SHORT_NAMES.keys()];
  // The repeats are weights: one employer in three of ten draws, two in four, three in two, four
  // in one.
  const count = oneOf(random, [1, 1, 1, 2, 2, 2, 2, 3, 3, 4]);
  return Array.from({ length: count }, (_, at) => {
    // Taking the name out of the list keeps two employers from sharing one. With nine names and at
    // most four employers the list can't run out.
    const [name = ''] = names.splice(random.below(names.length), 1);
    // Of one that pays a salary, no assignment is entered, and often no hospital.
    const isSalaried = at > 0 && random.next() < 0.2;
    const fullName = `${name} ${oneOf(random, KINDS)}`;
    const town = oneOf(random, TOWNS);
    const address = `${10 + random.below(900)} ${oneOf(random, STREETS)}, ${town} 55801`;
    // The hospital may be stored under another name than its schedule uses: "Mercy Grove Clinic",
    // "Mercy Grove" or "MGMC". Northern and Norwood both shorten to "NRMC".
    const hospital = hospitalOf(`h${at}`, {
      name: oneOf(random, [fullName, fullName, fullName, name, `${SHORT_NAMES.get(name)}MC`]),
      location: oneOf(random, [town, town, address, undefined]),
    });
    return {
      hospital,
      isEntered: !isSalaried || random.next() < 0.5,
      jobs: isSalaried ? [] : jobsAt(random, hospital.id),
      shifts: shiftsOf(random, `${at}`, titlesOf(random, name, fullName, town), () =>
        random.pickByWeight([
          [3, undefined],
          [2, address],
          [1, `${address}, USA`],
          [1, `${fullName}, ${address}`],
          [1, fullName],
          [1, name],
          [1, town],
          [1, oneOf(random, WARDS)],
        ]),
      ),
    };
  });
}

function titlesOf(random: Random, name: string, fullName: string, town: string): string[] {
  const plain = oneOf(random, PLAIN_TITLES);
  const short = SHORT_NAMES.get(name);
  if (random.next() < 0.5) return plain;
  // A schedule keeps to one of these styles. The clinic style tells only the town: "Duluth, MN"
  // gives "Clinic Duluth", which is also the name of a hospital here.
  return oneOf(random, [
    plain.map((title) => `${short} ${title}`),
    [`${short} eve`, `${short} day`],
    [`Clinic ${town.replace(/,.*/, '')}`],
    plain.map((title) => `${title} - ${name}`),
    plain.map((title) => `${fullName} ${title}`),
  ]);
}

/** Work in all months, or in some, as one assignment or as one for each month. */
function jobsAt(random: Random, hospitalId: Id): Job[] {
  const first = random.next() < 0.7 ? 0 : random.below(MONTHS.length);
  const last = random.next() < 0.7 ? MONTHS.length - 1 : first;
  const isMonthly = random.next() < 0.3;
  // With `first` 1 and `last` 3, monthly work starts at 1, 2 and 3, each ending in its own month;
  // otherwise one assignment runs from 2026-04-01 to 2026-06-30.
  const starts = isMonthly ? MONTHS.slice(first, last + 1).map((_, at) => first + at) : [first];
  // A job may be entered one or two months late. One drawn past the last month is never entered,
  // though its shifts still come as events.
  return starts.map((from) => ({
    assignment: assignmentOf(`${hospitalId}-${from}`, {
      hospitalId,
      startDate: `${MONTHS[from]}-01`,
      endDate: `${MONTHS[isMonthly ? from : last]}-30`,
    }),
    enteredIn: from + oneOf(random, [0, 0, 0, 0, 0, 0, 1, 2]),
    isMadeFromShift: random.next() < 0.6,
  }));
}

function shiftsOf(
  random: Random,
  employer: string,
  titles: readonly string[],
  drawLocation: () => string | undefined,
): Shift[] {
  const usual = drawLocation();
  // Some schedules are written by several hands.
  const written = random.next() < 0.8 ? [usual] : [usual, usual, drawLocation()];
  // Two to seven shifts a month, on days 1 to 29. Nothing keeps two of them off the same day.
  return MONTHS.flatMap((month) =>
    Array.from({ length: 2 + random.below(6) }, (_, at) => {
      const day = addDays(`${month}-01`, random.below(29));
      const [title, location] = [oneOf(random, titles), oneOf(random, written)];
      // The employer's position leads the id, so ids differ between employers; `enter` tells own
      // shifts from strays by them.
      const id = `${employer}-${month}-${at}`;
      const texts = { title, source: 'google', ...(location && { location }) } as const;
      return shiftOf(id, `${day} 07:00`, `${day} 19:00`, texts);
    }),
  );
}

function oneOf<Item>(random: Random, items: readonly Item[]): Item {
  // The list must not be empty, as the `!` would hide an undefined item.
  return items[random.below(items.length)]!;
}

const NONE_PLACED = { right: 0, asked: 0, wrong: 0, joined: 0, strays: 0 };

/**
 * Accepts the events of one person month by month, and counts how they were placed, and which shifts an
 * assignment took in by itself: strays are another employer's.
 */
function acceptMonths(random: Random, placed: typeof NONE_PLACED) {
  const employers = employersOf(random);
  // Drawn once for the calendar: such a user answers the questions, so later months build on the
  // truth instead of only on what was sure.
  const confirms = random.next() < 0.6;
  const hospitals = employers.flatMap(({ hospital, isEntered }) => (isEntered ? hospital : []));
  const assignments: Assignment[] = [];
  let shifts: Shift[] = [];

  const enter = ({ assignment, isMadeFromShift }: Job, own: readonly Shift[]) => {
    assignments.push(assignment);
    const join = (joining: readonly Shift[]) => {
      const ids = new Set(joining.map(({ id }) => id));
      const place = { assignmentId: assignment.id, hospitalId: assignment.hospitalId };
      shifts = shifts.map((shift) => (ids.has(shift.id) ? { ...shift, ...place } : shift));
    };
    const ids = new Set(own.map(({ id }) => id));
    const isLoose = (shift: Shift) => !shift.assignmentId && ids.has(shift.id);
    const first = shifts.find((shift) => isLoose(shift) && isOnDaysOf(assignment, shift));
    // This must come before `shiftsToAutoAttach`, which then sees a shift that already belongs to
    // the assignment.
    if (isMadeFromShift && first) join([first]);
    const joining = shiftsToAutoAttach(shifts, assignment, hospitals);
    for (const { id } of joining) placed[ids.has(id) ? 'joined' : 'strays'] += 1;
    join(joining);
  };

  for (const [at, month] of MONTHS.entries()) {
    for (const { jobs, shifts: own } of employers) {
      for (const job of jobs) if (job.enteredIn === at) enter(job, own);
    }
    // Built once for the month, so its events don't inform one another; they are added to `shifts`
    // only after all are placed.
    const context = { hospitals, assignments: [...assignments], shifts };
    const accepted = employers.flatMap(({ hospital, isEntered, jobs, shifts: own }) => {
      const isWorked = (shift: Shift) =>
        jobs.length === 0 || jobs.some(({ assignment }) => isOnDaysOf(assignment, shift));
      const events = own.filter((shift) => shift.start.startsWith(month) && isWorked(shift));
      return events.map((event) => {
        const { assignmentId, hospitalId } = inferShift({ ...event, allDay: false }, context);
        const sure = {
          hospitalId: hospitalId?.needsReview ? undefined : hospitalId?.value,
          assignmentId: assignmentId?.needsReview ? undefined : assignmentId?.value,
        };
        // Only what is entered by now can be true. For a hospital that isn't entered, any sure
        // hospital is therefore wrong.
        const truth = {
          hospitalId: isEntered ? hospital.id : undefined,
          assignmentId: assignments.find(
            (one) => one.hospitalId === hospital.id && isOnDaysOf(one, event),
          )?.id,
        };
        const isWrong =
          (sure.hospitalId && sure.hospitalId !== truth.hospitalId) ||
          (sure.assignmentId && sure.assignmentId !== truth.assignmentId);
        // An event with neither a true assignment nor a suggested one counts nowhere. A suggestion
        // that needs review counts as asked, even where no assignment is true.
        if (isWrong) placed.wrong += 1;
        else if (sure.assignmentId) placed.right += 1;
        else if (truth.assignmentId || assignmentId) placed.asked += 1;
        return { ...event, ...(confirms && !isWrong ? truth : sure) };
      });
    });
    shifts = [...shifts, ...accepted];
  }
}

function isOnDaysOf({ endDate, startDate }: Assignment, { start }: Shift): boolean {
  // A shift belongs to the day on which it starts.
  return isWithin(start.slice(0, 10), startDate, endDate);
}

/** Of 3,000 calendars, some in which a rule that is too sure puts work at another job unseen. */
// prettier-ignore
const TEMPTING = [
  82, 84, 231, 262, 286, 317, 383, 415, 470, 471, 479, 583, 620, 634, 734, 798, 808, 888,
  1074, 1075, 1091, 1149, 1404, 1457, 1495, 1500, 1641, 1683, 1700, 1743, 1820, 1825, 1868,
  1875, 1942, 2089, 2163, 2180, 2231, 2293, 2649, 2868, 2986,
];

it('places events of the next months without a question, and none at a wrong job', () => {
  const placed = { ...NONE_PLACED };
  for (const seed of TEMPTING) acceptMonths(new Random(seed), placed);
  // No play here, unlike the other bounds. The next one keeps a rule from passing by merely asking
  // about everything.
  expect(placed.wrong).toBe(0);
  expect(placed.right).toBeGreaterThan(372);
  // Most strays join an assignment that is made for no shift, at a hospital of which nothing is known.
  expect(placed.joined).toBeGreaterThan(250);
  expect(placed.strays).toBeLessThan(55);
});
