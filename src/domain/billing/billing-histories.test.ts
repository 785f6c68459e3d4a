import { test } from 'vitest';
import { playRandomly, Random, type Played } from '../calendar/test-world/random-play';
import { addDays, isWithin } from '../dates/calendar-days';
import { timestampToDateKey } from '../dates/local-dates';
import { yearPeriod } from '../dates/periods';
import { grossOf } from '../earnings/earnings-summary';
import type { Invoice } from '../records/assignment';
import { assignmentOf, local, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf } from '../timesheets/test-records';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { AssignmentWork } from './assignment-work';
import {
  billableShifts,
  proposedInvoiceCents,
  tickedAtFirst,
  tickedCents,
  uninvoicedCents,
  withBilledWork,
  type BillableShift,
} from './invoice-amount';
import { invoiceDocumentLines } from './invoice-document';
import { workItems } from './invoice-work';
import { ratesUntil } from './pay';
import { expectedPay, periodShifts } from './priced-shifts';
import { invoiceOf } from './test-records';

// HISTORIES=20000 STEPS=40 plays more and longer ones; worth a minute after every change of which
// invoice a shift belongs to.
const histories = Number(process.env.HISTORIES ?? 100);
const steps = Number(process.env.STEPS ?? 20);

const START = '2026-03-01';

/** The shift of a day, as the physician knows it, whatever record tells of it. */
type Worked = { hours: number; signedHours?: number; isConfirmed: boolean; shiftId: string };

/** What an invoice asks for each day that it lists, and for the rest of days that others list. */
type Asked = { id: string; days: Sums; restCents: number };
type Sums = ReadonlyMap<DateKey, number>;

/** What an hour is paid from a day on. */
type Rate = { from: DateKey; cents: number };

/** An assignment as the app has it, beside what its physician reckons on paper. */
class Book {
  private work: AssignmentWork = {
    assignment: assignmentOf('block', {
      startDate: START,
      pay: { rateCents: 15_000, unit: 'hour' },
    }),
    shifts: [],
    timesheets: [],
  };
  private today = START;
  private readonly worked = new Map<DateKey, Worked>();
  private asked: Asked[] = [];
  /** The latest last. */
  private rates: readonly Rate[] = [{ from: '', cents: 15_000 }];
  private made = 0;
  readonly log: string[] = [];
  readonly faults: string[] = [];

  constructor(private readonly advanceCents: number) {
    if (advanceCents > 0) this.save(advanceCents);
  }

  play(seed: number): void {
    const random = new Random(seed);
    const acts = [
      () => this.enter(random),
      () => this.enter(random),
      () => this.enter(random),
      () => this.confirm(random),
      () => this.change(random),
      () => this.change(random),
      () => this.sign(random),
      () => this.bill(),
      () => this.billWithMore(random),
      () => this.billPart(),
      () => this.billAhead(random),
      () => this.billFee(random),
      () => this.withdraw(random),
      () => this.correct(random),
      () => this.raise(random),
    ];
    this.today = addDays(this.today, random.below(3));
    random.pick(acts)!();
    this.check();
  }

  /** Asks for all that is open. */
  settle(): void {
    this.bill();
    this.check();
    if (this.owedCents() > 0) this.faults.push('never asks for all');
  }

  /** What is open of the work up to a day. */
  private owedCents(until = this.today): number {
    const open = this.asked.map(({ days }) => {
      const worked = [...days].filter(([day]) => this.worthOf(day) > 0);
      // Hours that were struck pay for others of the same invoice.
      const struck = worked.map(([day, cents]) => Math.max(0, cents - this.worthOf(day)));
      return this.openAfter(sumOf(struck), new Map(worked), until);
    });
    const listed = new Set(this.asked.flatMap(({ days }) => [...days.keys()]));
    const unlisted = [...this.worked.keys()].filter((day) => !listed.has(day));
    const asked = new Map(unlisted.map((day) => [day, 0]));
    const rests = this.asked.map(({ restCents }) => restCents);
    const cents = sumOf(open) + this.openAfter(this.advanceCents, asked, until) - sumOf(rests);
    // What an advance has left over pays for the rests of others, too.
    const spareCents = this.advanceCents - sumOf(unlisted.map((day) => this.worthOf(day)));
    return spareCents > 0 ? Math.max(0, cents - spareCents) : cents;
  }

  /** What stays open of days beyond what was asked for them, once a sum has paid the first ones. */
  private openAfter(cents: number, asked: Sums, until: DateKey): number {
    let leftCents = cents;
    return sumOf(
      [...asked].sort().map(([day, askedCents]) => {
        const openCents = Math.max(0, this.worthOf(day) - askedCents);
        const paidCents = Math.min(leftCents, openCents);
        leftCents -= paidCents;
        return day <= until ? openCents - paidCents : 0;
      }),
    );
  }

  private worthOf(day: DateKey): number {
    const { hours = 0, signedHours, isConfirmed = false } = this.worked.get(day) ?? {};
    const { cents } = this.rates.findLast(({ from }) => from <= day)!;
    return (signedHours ?? (isConfirmed ? hours : 0)) * cents;
  }

  private check(): void {
    const found = proposedInvoiceCents(this.work, this.today) ?? 0;
    const owed = this.owedCents();
    if (found !== owed) this.faults.push(`asks for ${found}, and ${owed} is open`);
    const [foundAhead, ahead] = [uninvoicedCents(this.work), this.owedCents('9999-12-31')];
    if (foundAhead !== ahead) this.faults.push(`expects ${foundAhead}, and ${ahead} is open`);
    const { cents: expected } = expectedPay(this.work);
    if (this.earnedCents() !== expected) this.faults.push(`earns other than ${expected}`);
  }

  /** By the reports of the year, with what is ahead. */
  private earnedCents(): number {
    const { assignment, shifts, timesheets } = this.work;
    const records = { assignments: [assignment], hospitals: [], shifts, timesheets };
    const { worked, booked } = periodShifts(yearPeriod(2026), records, 0);
    return grossOf([...worked, ...booked]);
  }

  private enter(random: Random): void {
    // Mostly one of these days, at times one that was booked ahead or forgotten.
    const days = [random.below(3), random.below(20), -random.below(12)];
    const day = addDays(this.today, -(random.pick(days) ?? 0));
    if (day < START || this.worked.has(day)) return;
    // It may have had more hours when it was billed, and then called off.
    if (this.hasAskedForRests() && this.asked.some(({ days }) => days.has(day))) return;
    this.enterShift(day, 8 + random.below(17) / 4, random.below(4) > 0);
  }

  private enterShift(day: DateKey, hours: number, isConfirmed: boolean): void {
    const shiftId = this.id('shift');
    const end = `${7 + Math.floor(hours)}:${String((hours % 1) * 60).padStart(2, '0')}`;
    const shift = shiftOf(shiftId, `${day} 07:00`, `${day} ${end.padStart(5, '0')}`, {
      assignmentId: 'block',
      createdAt: this.now(),
      ...(!isConfirmed && { origin: 'calendar_auto' }),
    });
    this.worked.set(day, { hours, isConfirmed, shiftId });
    this.work = { ...this.work, shifts: [...this.work.shifts, shift] };
    const by = isConfirmed ? '' : ' by the calendar';
    this.log.push(`${this.today}: ${hours} h of ${day} entered${by}`);
  }

  private confirm(random: Random): void {
    const waiting = [...this.worked].filter(([, { isConfirmed }]) => !isConfirmed);
    const [day, worked] = random.pick(waiting) ?? [];
    if (!day || !worked) return;
    this.worked.set(day, { ...worked, isConfirmed: true });
    this.changeShift(worked.shiftId, { confirmedAt: this.now() });
    this.log.push(`${this.today}: ${day} confirmed`);
  }

  /** Of a shift that nobody has signed yet. */
  private change(random: Random): void {
    const unsigned = [...this.worked].filter(([, { signedHours }]) => signedHours === undefined);
    const [day, worked] = random.pick(unsigned) ?? [];
    if (!day || !worked) return;
    const isCalledOff = random.below(3) === 0;
    // Hours that are struck after they were billed aren't given back.
    if (isCalledOff && this.hasAskedForRests()) return;
    this.changeShift(worked.shiftId, { deletedAt: this.now() });
    this.worked.delete(day);
    if (isCalledOff) {
      this.log.push(`${this.today}: ${day} called off`);
      return;
    }
    const hours = Math.min(16, worked.hours + random.below(3) / 2);
    this.enterShift(day, hours, worked.isConfirmed);
  }

  /** The week of a day, for the first time or again. */
  private sign(random: Random): void {
    const periodStart = addDays(START, 7 * random.below(6));
    const periodEnd = addDays(periodStart, 6);
    const canStrike = !this.hasAskedForRests();
    if (periodEnd > this.today) return;
    const lines = [...this.worked]
      .filter(([day, { isConfirmed }]) => isConfirmed && isWithin(day, periodStart, periodEnd))
      .map(([day, worked]) => {
        const change = (random.below(4) - (canStrike ? 1 : 0)) / 4;
        const signedHours = (worked.signedHours ?? worked.hours) + change;
        this.worked.set(day, { ...worked, signedHours });
        const end = new Date(Date.parse(local(`${day} 07:00`)) + signedHours * 3_600_000);
        const line = lineOf(worked.shiftId, `${day} 07:00`, `${day} 08:00`);
        return { ...line, end: end.toISOString() };
      });
    if (lines.length === 0) return;
    const signOff = { ...approvedTimesheetOf('t', []).signOff!, signedAt: this.now() };
    const signed = approvedTimesheetOf(periodStart, lines, { periodStart, periodEnd, signOff });
    const others = this.work.timesheets.filter(({ id }) => id !== periodStart);
    this.work = { ...this.work, timesheets: [...others, signed] };
    this.log.push(`${this.today}: the week of ${periodStart} signed`);
  }

  /** What the editor proposes. */
  private bill(): void {
    const cents = proposedInvoiceCents(this.work, this.today);
    if (!cents) return;
    const saved = this.save(cents);
    const lines = invoiceDocumentLines(this.work, saved);
    const printed = sumOf(lines.map(({ amountCents = 0 }) => amountCents));
    if (printed !== cents) this.faults.push(`lists ${printed} of ${cents}`);
  }

  /** With overtime, a guaranteed day or a flight on top, which pay for no other shift. */
  private billWithMore(random: Random): void {
    const cents = proposedInvoiceCents(this.work, this.today);
    const areAllRests = this.offered().every(({ isRest }) => isRest);
    const moreCents = random.pick([15_000, 180_000, flightCents(random)])!;
    if (cents && !areAllRests && moreCents <= cents) this.save(cents + moreCents);
  }

  /** The user ticks what a part is for. */
  private billPart(): void {
    const cents = proposedInvoiceCents(this.work, this.today);
    if (cents) this.save(Math.round(cents / 2), idsOf(this.offered()));
  }

  /** Also shifts that aren't over yet. */
  private billAhead(random: Random): void {
    const shifts = billableShifts(this.work, { sentOn: this.today });
    const ticked = shifts.filter(
      ({ isAhead, isRest }) => !isAhead || (!isRest && random.below(2) === 0),
    );
    const cents = sumOf(ticked.map(({ openCents = 0 }) => openCents));
    if (cents > 0) this.save(cents, idsOf(ticked));
  }

  /** A cancelled day, a stipend or a flight: it pays for no work. */
  private billFee(random: Random): void {
    // Before any shift is known, it is an advance.
    if (workItems(this.work).length === 0) return;
    const openCents = proposedInvoiceCents(this.work, this.today) ?? 0;
    const cents = random.pick([180_000, 400_000, 588_000, flightCents(random)])!;
    const isTold = 3 * cents <= 2 * openCents || cents > 2 * openCents;
    // Near the sum of the open work, the user has to say so.
    this.save(cents, isTold ? undefined : []);
    const { days, restCents } = this.asked.at(-1)!;
    if (days.size + restCents > 0) this.faults.push('bills work with a fee');
  }

  private offered(): BillableShift[] {
    return billableShifts(this.work, { sentOn: this.today }).filter(({ isAhead }) => !isAhead);
  }

  private save(amountCents: number, ticked?: readonly string[]): Invoice {
    const { invoices = [] } = this.work.assignment;
    const { id, ...unsaved } = invoiceOf(this.id('invoice'), { sentOn: this.today, amountCents });
    const ids = ticked ?? tickedAtFirst(this.work, unsaved);
    const saved = { id, ...withBilledWork(this.work, unsaved, ids) };
    this.asked.push(this.note(saved));
    this.changeAssignment({ invoices: [...invoices, saved] });
    return saved;
  }

  private note({ id, amountCents, billedShifts = [], addedTo = [] }: Invoice): Asked {
    const days = new Map(
      billedShifts.map(({ start, cents = 0 }) => [timestampToDateKey(start), cents]),
    );
    const twice = [...days.keys()].filter((day) =>
      this.asked.some((other) => other.id !== id && other.days.has(day)),
    );
    if (twice.length > 0) this.faults.push(`bills ${twice.join()} twice`);
    const list = [...days.keys()].join() || 'no days';
    const restCents = sumOf(addedTo.map(({ cents = 0 }) => cents));
    this.log.push(`${this.today}: ${id} for ${amountCents}, ${list}, and ${restCents} of others`);
    return { id, days, restCents };
  }

  private withdraw(random: Random): void {
    const { id } = random.pick(this.asked.slice(this.advanceCents > 0 ? 1 : 0)) ?? {};
    if (!id) return;
    this.asked = this.asked.filter((asked) => asked.id !== id);
    const { invoices = [] } = this.work.assignment;
    this.changeAssignment({ invoices: invoices.filter((invoice) => invoice.id !== id) });
    this.log.push(`${this.today}: ${id} deleted`);
  }

  /** Types another amount: what its shifts come to by now, a part of that, or all that is open. */
  private correct(random: Random): void {
    const asked = random.pick(this.asked.slice(this.advanceCents > 0 ? 1 : 0));
    if (!asked) return;
    const { invoices = [] } = this.work.assignment;
    const stored = findById(invoices, asked.id)!;
    const shifts = billableShifts(this.work, stored);
    const own = tickedAtFirst(this.work, stored);
    const ownCents = tickedCents(shifts, own);
    const all = shifts.filter(({ id, isAhead }) => !isAhead || own.includes(id));
    const allCents = tickedCents(shifts, idsOf(all));
    const amountCents = random.pick([
      ownCents,
      Math.round(ownCents / 2),
      Math.round(ownCents / 3),
      Math.round(stored.amountCents / 10),
      allCents,
      allCents,
    ])!;
    if (amountCents === 0 || amountCents === stored.amountCents) return;
    const changed = { ...stored, amountCents };
    const saved = withBilledWork(this.work, changed, tickedAtFirst(this.work, changed));
    this.log.push(`${this.today}: ${asked.id} corrected`);
    const noted = this.note(saved);
    this.asked = this.asked.map((each) => (each === asked ? noted : each));
    this.changeAssignment({ invoices: invoices.map((each) => (each === stored ? saved : each)) });
    // A fee near the sum of the open work lists none because the user said so.
    const isNear = 3 * stored.amountCents > 2 * allCents && stored.amountCents <= 2 * allCents;
    const isForWork = own.length > 0 || !isNear;
    if (amountCents === allCents && isForWork && this.owedCents(stored.sentOn) > 0) {
      this.faults.push(`leaves work open of ${allCents}`);
    }
  }

  /** From today on, or dated back over what is billed. */
  private raise(random: Random): void {
    const from = addDays(this.today, -random.pick([0, 5])!);
    const cents = this.rates.at(-1)!.cents + 400;
    this.rates = [...this.rates.filter((rate) => rate.from < from), { from, cents }];
    const pay = this.work.assignment.pay!;
    this.changeAssignment({ pay: { ...pay, rateCents: cents, earlier: ratesUntil(from, pay) } });
    this.log.push(`${this.today}: a raise to ${cents} from ${from} on`);
  }

  private hasAskedForRests(): boolean {
    return this.asked.some(({ restCents }) => restCents > 0);
  }

  private changeAssignment(changes: Partial<AssignmentWork['assignment']>): void {
    this.work = { ...this.work, assignment: { ...this.work.assignment, ...changes } };
  }

  private changeShift(shiftId: string, changes: object): void {
    const shifts = this.work.shifts.map((shift) =>
      shift.id === shiftId ? { ...shift, ...changes } : shift,
    );
    this.work = { ...this.work, shifts };
  }

  private id(kind: string): string {
    this.made += 1;
    return `${kind} ${this.made}`;
  }

  /** Late in the evening, each time a little later. */
  private now(): string {
    this.made += 1;
    return new Date(Date.parse(local(`${this.today} 22:00`)) + this.made * 1000).toISOString();
  }
}

/** Less than any shift, and no sum of hours. */
function flightCents(random: Random): number {
  return 20_001 + 100 * random.below(300);
}

function sumOf(cents: readonly number[]): number {
  return cents.reduce((sum, each) => sum + each, 0);
}

function idsOf(shifts: readonly BillableShift[]): string[] {
  return shifts.map(({ id }) => id);
}

test.each([
  ['raises', 0],
  ['an advance', 500_000],
  ['a large advance', 1_250_000],
])(
  'all work is asked for once, to the cent, with %s',
  async (_name, advanceCents) => {
    const play = (seeds: readonly number[]): Played => {
      const book = new Book(advanceCents);
      for (const seed of seeds) {
        book.play(seed);
        if (book.faults.length > 0) return book;
      }
      book.settle();
      return book;
    };
    await playRandomly(play, { histories, steps });
  },
  600_000,
);
