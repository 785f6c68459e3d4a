/*
 * Plays random histories of one assignment that is paid by the day, and holds what is still to be
 * invoiced against what the work is worth. A seed makes one step: it moves the date on, does one
 * act on the records and then compares two sums that must agree to the cent. The acts replace the
 * records in `work` by changed copies and tell in the log what they did. Where sums differ, a
 * fault is noted, and the play ends with that step.
 */
import { test } from 'vitest';
import { playRandomly, Random, type Played } from '../calendar/test-world/random-play';
import { addDays } from '../dates/calendar-days';
import type { PayTerms } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import { assignmentOf, local, shiftOf } from '../shifts/test-records';
import type { AssignmentWork } from './assignment-work';
import { billableShifts, tickedCents, uninvoicedCents, withBilledWork } from './invoice-amount';
import { invoiceDocumentLines } from './invoice-document';
import { ratesUntil } from './pay';
import { expectedPay } from './priced-shifts';
import { invoiceOf } from './test-records';

// HISTORIES=5000 STEPS=20 plays more and longer ones, as in billing-histories.test.ts: there each day
// has one shift, which is paid by the hour.
const histories = Number(process.env.HISTORIES ?? 200);
const steps = Number(process.env.STEPS ?? 12);

const HOUR_MS = 3_600_000;

/** Several shifts a day, some of them longer than one, at a price for the day. */
class Book {
  private work: AssignmentWork;
  private today = '2026-03-01';
  /**
   * Shifts and invoices share this counter, so no id comes twice, even for a shift that is entered
   * anew.
   */
  private made = 0;
  readonly log: string[] = [];
  readonly faults: string[] = [];

  /**
   * The assignment starts weeks before the first day that a shift or a raise can fall on, so no
   * step reaches back before it.
   */
  constructor(pay: PayTerms) {
    const assignment = assignmentOf('block', { startDate: '2026-02-01', pay });
    this.work = { assignment, shifts: [], timesheets: [] };
  }

  /**
   * One step. Its random numbers come from its own seed alone, so leaving out other steps changes
   * the records it meets but not what it draws.
   */
  play(seed: number): void {
    const random = new Random(seed);
    this.today = addDays(this.today, random.below(3));
    // Entering stands twice, so that it is drawn more often than the other acts and there is work
    // to bill.
    const acts = [
      () => this.enter(random),
      () => this.enter(random),
      () => this.enterAnew(random),
      () => this.bill(() => true),
      () => this.bill(() => random.below(2) === 0),
      () => this.raise(random),
    ];
    random.pick(acts)!();
    this.check();
  }

  private enter(random: Random): void {
    const day = addDays(this.today, random.below(7) - 4);
    const start = Date.parse(local(`${day} ${random.pick(['08', '17'])}:00`));
    const end = start + random.pick([9, 15, 30])! * HOUR_MS;
    // Shifts may touch but not overlap: one from 08:00 for 9 hours ends at 17:00, just when
    // another can begin, and both then fall on one day.
    const isFree = this.work.shifts.every(
      (shift) => Date.parse(shift.end) <= start || end <= Date.parse(shift.start),
    );
    if (!isFree) return;
    const times = { start: new Date(start).toISOString(), end: new Date(end).toISOString() };
    this.add({ ...times, type: random.below(3) === 0 ? 'call' : 'day' }, 'entered');
  }

  private enterAnew(random: Random): void {
    const shift = random.pick(this.work.shifts);
    if (!shift) return;
    // The old shift goes first, and the new one takes its times, so no overlap can arise. Invoices
    // stay as they are: what was asked for the old id must still count for the new one.
    this.work = { ...this.work, shifts: this.work.shifts.filter((other) => other !== shift) };
    this.add(shift, `entered in the place of ${shift.id}`);
  }

  private add({ start, end, type }: Pick<Shift, 'start' | 'end' | 'type'>, how: string): void {
    const id = this.id('shift');
    const shift = { ...shiftOf(id, start, end, { assignmentId: 'block', type }), start, end };
    this.work = { ...this.work, shifts: [...this.work.shifts, shift] };
    this.log.push(`${this.today}: ${id} (${type}) from ${start} to ${end} ${how}`);
  }

  /** All shifts with a price that the user ticks, also some that are ahead. */
  private bill(isTicked: () => boolean): void {
    const shifts = billableShifts(this.work, { sentOn: this.today });
    // Shifts with nothing open are left out, whether their amount is zero or missing.
    const ticked = shifts.filter(({ openCents }) => openCents && isTicked()).map(({ id }) => id);
    const amountCents = tickedCents(shifts, ticked);
    if (amountCents === 0) return;
    // The id is taken off because the billed work is added to an invoice that is not saved yet; it
    // is put back in the next step.
    const { id, ...unsaved } = invoiceOf(this.id('invoice'), { sentOn: this.today, amountCents });
    const saved = { id, ...withBilledWork(this.work, unsaved, ticked) };
    this.change({ invoices: [...this.invoices(), saved] });
    this.log.push(`${this.today}: ${id} for ${amountCents}, ${ticked.join()}`);
    // By now the records hold the new invoice, and its printed lines must add up to its amount. A
    // line without an amount counts as zero.
    const lines = invoiceDocumentLines(this.work, saved);
    const printed = lines.reduce((sum, line) => sum + (line.amountCents ?? 0), 0);
    if (printed !== amountCents) this.faults.push(`lists ${printed} of ${amountCents}`);
  }

  /** From today on, or dated back over what is billed. */
  private raise(random: Random): void {
    const from = addDays(this.today, -random.pick([0, 5])!);
    const pay = this.work.assignment.pay!;
    // The earlier rates are taken from the old terms before the rate goes up, from 180,000 to
    // 181,000 at the first raise. A call rate stays as it is.
    const earlier = ratesUntil(from, pay);
    this.change({ pay: { ...pay, rateCents: pay.rateCents + 1_000, earlier } });
    this.log.push(`${this.today}: a raise from ${from} on`);
  }

  /**
   * Reaches the open amount in two ways: directly, and as the expected pay less all that invoices
   * ask for. With 360,000 expected and 180,000 asked, 180,000 must be open.
   */
  private check(): void {
    const asked = this.invoices().reduce((sum, { amountCents }) => sum + amountCents, 0);
    const [open, owed] = [uninvoicedCents(this.work), expectedPay(this.work).cents - asked];
    if (open !== owed) this.faults.push(`expects ${open}, and ${owed} is open`);
  }

  private invoices() {
    return this.work.assignment.invoices ?? [];
  }

  private change(changes: Partial<AssignmentWork['assignment']>): void {
    this.work = { ...this.work, assignment: { ...this.work.assignment, ...changes } };
  }

  private id(kind: string): string {
    this.made += 1;
    return `${kind} ${this.made}`;
  }
}

test.each<[string, PayTerms]>([
  ['call included', { rateCents: 180_000, unit: 'day' }],
  ['call at a rate of its own', { rateCents: 180_000, unit: 'day', callRateCents: 5_000 }],
])('each day is asked for once, to the cent, with %s', async (_name, pay) => {
  // Starts with a new book at each call, so the same seeds give the same history. Stopping at the
  // first fault keeps the log short and its last entries close to the cause.
  const play = (seeds: readonly number[]): Played => {
    const book = new Book(pay);
    for (const seed of seeds) {
      book.play(seed);
      if (book.faults.length > 0) break;
    }
    return book;
  };
  await playRandomly(play, { histories, steps });
});
