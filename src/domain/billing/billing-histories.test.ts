import { test } from 'vitest';
import { playRandomly, Random, type Played } from '../calendar/test-world/random-play';
import { addDays, isWithin } from '../dates/calendar-days';
import { yearPeriod } from '../dates/periods';
import { grossOf } from '../earnings/earnings-summary';
import type { Invoice } from '../records/assignment';
import { assignmentOf, local, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf } from '../timesheets/test-records';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { presentFields } from '../values/present-fields';
import type { AssignmentWork } from './assignment-work';
import { openBesideCents, proposedInvoiceCents, withBilledWork } from './invoice-amount';
import { invoiceDocumentLines } from './invoice-document';
import { invoiceWork } from './invoice-shares';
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

/** What a payer was asked for, and for which days. */
type Asked = { id: string; cents: number; days: ReadonlySet<DateKey>; rates: readonly Rate[] };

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
  private readonly advanceId: string | undefined;
  readonly log: string[] = [];
  readonly faults: string[] = [];

  constructor(
    private readonly advanceCents: number,
    private readonly asStored: (invoice: Invoice) => Invoice,
  ) {
    if (advanceCents > 0) this.advanceId = this.save(advanceCents);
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
      () => this.bill(random),
      () => this.bill(random),
      () => this.billFlight(random),
      () => this.withdraw(random),
      () => this.correct(random),
      () => this.raise(),
    ];
    this.today = addDays(this.today, random.below(3));
    random.pick(acts)!();
    this.check();
  }

  /** Asks for all that is open. */
  settle(): void {
    for (let left = 0; this.owedCents() > 0 && left < 50; left += 1) {
      this.bill();
      this.check();
    }
    if (this.owedCents() > 0) this.faults.push('never asks for all');
  }

  /** What is open: work that nobody was asked for, and what was added to that which is billed. */
  private owedCents(): number {
    const billed = this.asked.filter(({ days }) => days.size > 0);
    const added = billed.map(({ cents, days, rates }) =>
      Math.max(0, this.worthOf([...days], rates) - cents),
    );
    const unbilled = [...this.worked.keys()].filter((day) => !this.askedFor(day));
    const ahead = this.asked.filter(({ days }) => days.size === 0);
    const sum = (cents: number[]) => cents.reduce((total, each) => total + each, 0);
    const owed = sum(added) + this.worthOf(unbilled, this.rates);
    return Math.max(0, owed - sum(ahead.map(({ cents }) => cents)));
  }

  private worthOf(days: readonly DateKey[], rates: readonly Rate[]): number {
    const over = days.filter((day) => day <= this.today);
    return over.reduce((sum, day) => {
      const { hours = 0, signedHours, isConfirmed = false } = this.worked.get(day) ?? {};
      const { cents } = rates.findLast(({ from }) => from <= day)!;
      return sum + (signedHours ?? (isConfirmed ? hours : 0)) * cents;
    }, 0);
  }

  private askedFor(day: DateKey): Asked | undefined {
    return this.asked.find(({ days }) => days.has(day));
  }

  private check(): void {
    const proposed = proposedInvoiceCents(this.work, this.today) ?? 0;
    const found = proposed + this.besideCents(proposed);
    const owed = this.owedCents();
    if (found !== owed) this.faults.push(`asks for ${found}, and ${owed} is open`);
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

  private besideCents(amountCents: number): number {
    return openBesideCents(this.work, { sentOn: this.today, amountCents });
  }

  private enter(random: Random): void {
    // Mostly one of these days, at times one that was booked ahead or forgotten.
    const days = [random.below(3), random.below(20), -random.below(12)];
    const day = addDays(this.today, -(random.pick(days) ?? 0));
    if (day < START || this.worked.has(day)) return;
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
    if (isCalledOff && this.hasAskedForAdded()) return;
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
    const canStrike = !this.hasAskedForAdded();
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

  /** What the editor proposes, only a part of it, or with what it says is open besides. */
  private bill(random?: Random): void {
    const cents = proposedInvoiceCents(this.work, this.today);
    if (!cents) return;
    const beside = this.besideCents(cents);
    if (beside > 0 && random?.below(2) === 0) {
      const id = this.save(cents + beside);
      const asked = this.asked.pop()!;
      this.asked.push({ ...asked, cents }, { ...asked, id, cents: beside, days: new Set() });
      return;
    }
    if (random?.below(5) === 0 && this.hasUnbilled() && this.asStored === asWritten) {
      // It pays for nothing that is added to the shifts beside it.
      this.save(cents + flightCents(random));
      this.asked.push({ ...this.asked.pop()!, cents });
      return;
    }
    // A small part of what is open of billed shifts reads as a cost.
    const isPart = random?.below(5) === 0 && beside === 0 && this.hasUnbilled();
    this.save(isPart ? Math.round(cents / 2) : cents);
    if (isPart) return;
    const { invoices = [] } = this.work.assignment;
    const lines = invoiceDocumentLines(this.work, invoices.at(-1)!);
    const printed = lines.reduce((sum, { amountCents = 0 }) => sum + amountCents, 0);
    if (lines.length > 0 && printed !== cents) this.faults.push(`lists ${printed} of ${cents}`);
  }

  /** It pays for no work. */
  private billFlight(random: Random): void {
    const { id, amountCents } = this.add(flightCents(random));
    this.log.push(`${this.today}: ${id} for a flight of ${amountCents}`);
  }

  private hasUnbilled(): boolean {
    return invoiceWork(this.work, { sentOn: this.today }).length > 0;
  }

  private add(amountCents: number): Invoice {
    const { invoices = [] } = this.work.assignment;
    const { id, ...unsaved } = invoiceOf(this.id('invoice'), { sentOn: this.today, amountCents });
    const saved = this.asStored({ id, ...withBilledWork(this.work, unsaved) });
    this.changeAssignment({ invoices: [...invoices, saved] });
    return saved;
  }

  private save(amountCents: number): string {
    const saved = this.add(amountCents);
    const { id } = saved;
    const listed = saved.billedShifts ? invoiceWork(this.work, saved) : [];
    const days = new Set(listed.map(({ lastDay }) => lastDay));
    const twice = [...days].filter((day) => this.askedFor(day));
    if (twice.length > 0) this.faults.push(`bills ${twice.join()} twice`);
    this.asked.push({ id, cents: amountCents, days, rates: this.rates });
    this.log.push(`${this.today}: ${id} for ${amountCents}, ${[...days].join() || 'no days'}`);
    return id;
  }

  private withdraw(random: Random): void {
    const { id } = random.pick(this.asked) ?? {};
    if (!id) return;
    // What was added to its shifts was asked for by another one, which would have to go with it.
    const hasShifts = this.asked.some((asked) => asked.id === id && asked.days.size > 0);
    if (hasShifts && this.hasAskedForAdded()) return;
    this.asked = this.asked.filter((asked) => asked.id !== id);
    const { invoices = [] } = this.work.assignment;
    this.changeAssignment({ invoices: invoices.filter((invoice) => invoice.id !== id) });
    this.log.push(`${this.today}: ${id} deleted`);
  }

  /** Asks for all that an invoice's shifts come to by now, or for a part of it. */
  private correct(random: Random): void {
    // What it leaves open may have been asked for by another one.
    if (this.hasAskedForAdded()) return;
    const asked = random.pick(this.asked.filter(({ days }) => days.size > 0));
    const worth = asked ? this.worthOf([...asked.days], asked.rates) : 0;
    if (!asked || worth === 0) return;
    const { invoices = [] } = this.work.assignment;
    const stored = findById(invoices, asked.id)!;
    const cents = Math.round(worth / (1 + random.below(3)));
    const saved = this.asStored(withBilledWork(this.work, { ...stored, amountCents: cents }));
    this.changeAssignment({ invoices: invoices.map((each) => (each === stored ? saved : each)) });
    const days = new Set(invoiceWork(this.work, saved).map(({ lastDay }) => lastDay));
    this.asked = this.asked.map((each) => (each === asked ? { ...asked, cents, days } : each));
    this.log.push(`${this.today}: ${asked.id} corrected to ${cents}, ${[...days].join()}`);
  }

  private raise(): void {
    // Which shifts an advance pays, and so at which rate, is a matter of its own.
    if (this.advanceCents > 0) return;
    const rateCents = this.rates.at(-1)!.cents + 400;
    this.rates = [...this.rates, { from: this.today, cents: rateCents }];
    const pay = this.work.assignment.pay!;
    this.changeAssignment({
      pay: { ...pay, rateCents, earlier: ratesUntil(this.today, pay) },
    });
    this.log.push(`${this.today}: a raise to ${rateCents}`);
  }

  private hasAskedForAdded(): boolean {
    return this.asked.some(({ id, days }) => days.size === 0 && id !== this.advanceId);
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

const asWritten = (invoice: Invoice) => invoice;

/** As it was stored before invoices noted prices, and which shifts added hours are for. */
function asBefore({ addedTo: _addedTo, addedCents, ...invoice }: Invoice): Invoice {
  const billedShifts = invoice.billedShifts?.map(({ cents: _cents, ...shift }) => shift);
  const isAllAdded = billedShifts?.length === 0 && addedCents === invoice.amountCents;
  return presentFields({
    ...invoice,
    billedShifts,
    addedCents: isAllAdded ? undefined : addedCents,
  });
}

test.each([
  ['raises', 0, asWritten],
  ['an advance', 500_000, asWritten],
  ['a large advance', 1_250_000, asWritten],
  ['raises, as stored before', 0, asBefore],
  ['an advance, as stored before', 500_000, asBefore],
])(
  'all work is asked for once, to the cent, with %s',
  async (_name, advanceCents, asStored) => {
    const play = (seeds: readonly number[]): Played => {
      const book = new Book(advanceCents, asStored);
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
