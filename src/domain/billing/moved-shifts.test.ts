/*
 * Plays random histories in which shifts move between two stays of one payer with different rates,
 * while the stays get signed and their invoices written, corrected and deleted. One seed is one
 * step: it picks an act, the act changes the records by way of the billing functions, and a check
 * then works out the open amount on its own and compares it with theirs. What doesn't agree goes
 * into the faults, and a history stops at its first one. No real clock is read, so the same seeds
 * lead to the same history.
 */
import { test } from 'vitest';
import { playRandomly, Random, type Played } from '../calendar/test-world/random-play';
import { addDays } from '../dates/calendar-days';
import { sumCents } from '../money/sums';
import type { Invoice } from '../records/assignment';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf, signedAt } from '../timesheets/test-records';
import { workOfAssignment, type WorkRecords } from './assignment-work';
import {
  proposedInvoiceCents,
  tickedAtFirst,
  uninvoicedCents,
  withBilledWork,
} from './invoice-amount';
import { invoiceDocumentLines } from './invoice-document';
import { invoiceOf } from './test-records';

const histories = Number(process.env.HISTORIES ?? 200);

/**
 * Later than all shifts, which lie on 2 to 5 March, and than the clock of the histories on 9
 * March, so no shift is still to come when an invoice is proposed.
 */
const TODAY = '2026-03-31';
const SHIFT_CENTS: Record<string, number> = { first: 100_000, second: 120_000 };
const STAYS = Object.keys(SHIFT_CENTS);
const SHIFTS = 4;
/** By how much more the second stay may ask for all shifts. */
const RAISE_CENTS = SHIFTS * (SHIFT_CENTS.second! - SHIFT_CENTS.first!);

/** Two stays for one payer, with a rate each, between which their shifts go back and forth. */
class Stays implements Played {
  /**
   * Not changed in place: an act puts a new object here, so an invoice or a shift taken out before
   * stays as it was.
   */
  private records: WorkRecords = {
    assignments: STAYS.map((id) =>
      assignmentOf(id, { pay: { rateCents: SHIFT_CENTS[id]!, unit: 'shift' } }),
    ),
    hospitals: [hospitalOf('mercy')],
    shifts: Array.from({ length: SHIFTS }, (_, at) => {
      // The day is the shift's id too. Timesheet lines and the search in invoice documents count
      // on that, so there can be no two shifts on one day.
      const day = addDays('2026-03-02', at);
      return shiftOf(day, `${day} 07:00`, `${day} 19:00`, { assignmentId: STAYS[0] });
    }),
    timesheets: [],
  };
  /** By shift: what was signed counts where it was signed last. */
  private readonly signedFor = new Map<string, string>();
  readonly log: string[] = [];
  readonly faults: string[] = [];

  /**
   * The acts are closures, so only the picked one draws further numbers and changes records. For a
   * stay without an invoice, correcting and deleting do nothing, and just the check runs again.
   */
  play(seed: number): void {
    const random = new Random(seed);
    random.next();
    const stayId = random.pick(STAYS)!;
    const invoice = random.pick(this.invoicesOf(stayId));
    const acts = [
      () => this.move(random.pick(this.records.shifts)!.id, stayId),
      () => this.sign(stayId),
      () => this.bill(stayId, seed),
      () => invoice && this.correct(stayId, invoice, random.pick([0.5, 1.05, 2])!),
      () => invoice && this.withdraw(stayId, invoice),
    ];
    random.pick(acts)!();
    this.check();
  }

  /**
   * Neither timesheets nor invoices go along, so a shift billed by one stay can belong to the
   * other from here on.
   */
  private move(shiftId: string, assignmentId: string): void {
    const shifts = this.records.shifts.map((shift) =>
      shift.id === shiftId ? { ...shift, assignmentId, keptAt: this.now() } : shift,
    );
    this.records = { ...this.records, shifts };
    this.log.push(`${shiftId} goes to the ${assignmentId}`);
  }

  /**
   * Signs what the stay has at this moment, which may be no shift at all. Older timesheets stay,
   * also for shifts that have left since, so one shift can be signed at both stays.
   */
  private sign(assignmentId: string): void {
    const own = this.records.shifts.filter((shift) => shift.assignmentId === assignmentId);
    const lines = own.map(({ id }) => lineOf(id, `${id} 07:00`, `${id} 19:00`));
    const signOff = { ...signedAt('2026-03-08 09:00'), signedAt: this.now() };
    const signed = approvedTimesheetOf(this.now(), lines, { assignmentId, signOff });
    this.records = { ...this.records, timesheets: [...this.records.timesheets, signed] };
    for (const { id } of own) this.signedFor.set(id, assignmentId);
    this.log.push(`the ${assignmentId} has its week signed`);
  }

  /** Each entry of the log is a minute after the one before. */
  private now(): string {
    // An act has to log after it has read this. The first time is 12:10, and 20 steps with at most
    // one entry each end at 12:29, well before the minutes would run past 59.
    return `2026-03-09T12:${10 + this.log.length}:00.000Z`;
  }

  private bill(stayId: string, seed: number): void {
    const amountCents = proposedInvoiceCents(this.workOf(stayId), TODAY);
    if (amountCents) this.save(stayId, invoiceOf(`${seed}`, { sentOn: TODAY, amountCents }));
  }

  /**
   * Asking for more must not leave more open. A rise of up to 80,000 cents passes: 4 shifts times
   * the 20,000 between the two rates. Half the amount may well open up more, so that isn't judged.
   */
  private correct(stayId: string, invoice: Invoice, factor: number): void {
    const openCents = this.openCents();
    this.save(stayId, { ...invoice, amountCents: Math.round(invoice.amountCents * factor) });
    const isLess = this.openCents() > openCents + RAISE_CENTS;
    if (factor > 1 && isLess) this.faults.push('asks for less by more');
  }

  /**
   * New and corrected invoices both come through here. The work is read before the list changes,
   * so a correction is still worked out beside the invoice that it replaces.
   */
  private save(stayId: string, invoice: Invoice): void {
    const work = this.workOf(stayId);
    const saved = withBilledWork(work, invoice, tickedAtFirst(work, invoice));
    const others = this.invoicesOf(stayId).filter(({ id }) => id !== invoice.id);
    this.setInvoices(stayId, [...others, saved]);
    this.log.push(`the ${stayId} has ${invoice.id} for ${invoice.amountCents}`);
  }

  private withdraw(stayId: string, invoice: Invoice): void {
    this.setInvoices(
      stayId,
      this.invoicesOf(stayId).filter((other) => other !== invoice),
    );
    this.log.push(`${invoice.id} is deleted`);
  }

  /** The payer adds up what all invoices have asked for each shift. */
  private check(): void {
    // A shift can be noted on several invoices of both stays. Its parts may add up to the dearer
    // rate, 120,000, and no further.
    const notes = STAYS.flatMap((id) => this.invoicesOf(id)).flatMap(
      ({ billedShifts = [], addedTo = [] }) => [...billedShifts, ...addedTo],
    );
    // The rate is that of the stay where the shift was signed last, else of the one where it is.
    // Billed at 100,000 and then signed at the second stay, it leaves 20,000 open. Billed at
    // 120,000 and then signed at the first, it leaves 0: a negative rest would hide what is open
    // of other shifts.
    const open = this.records.shifts.map(({ id: shiftId, assignmentId = '' }) => {
      const stayId = this.signedFor.get(shiftId) ?? assignmentId;
      const asked = notes.filter(({ id }) => id === shiftId).map(({ cents = 0 }) => cents);
      const askedCents = sumCents(asked);
      if (askedCents > SHIFT_CENTS.second!) this.faults.push('asks for a shift twice');
      return Math.max(0, SHIFT_CENTS[stayId]! - askedCents);
    });
    const [found, openCents] = [this.openCents(), sumCents(open)];
    if (found !== openCents) this.faults.push(`${openCents} is open, and not ${found}`);
    for (const stayId of STAYS) this.invoicesOf(stayId).forEach((each) => this.read(stayId, each));
  }

  /** Its payer finds each shift on an invoice, wherever that is by now. */
  private read(stayId: string, invoice: Invoice): void {
    // The work is that of the stay with the invoice, though the shift may be at the other one by
    // now. The document has to list it all the same.
    const lines = invoiceDocumentLines(this.workOf(stayId), invoice);
    for (const { id } of invoice.billedShifts ?? []) {
      if (!lines.some(({ date }) => date === id)) this.faults.push(`${invoice.id} lacks ${id}`);
    }
  }

  private openCents(): number {
    return sumCents(STAYS.map((id) => uninvoicedCents(this.workOf(id))));
  }

  private workOf(stayId: string) {
    return workOfAssignment(this.records, stayId)!;
  }

  private invoicesOf(stayId: string): readonly Invoice[] {
    return this.workOf(stayId).assignment.invoices ?? [];
  }

  private setInvoices(stayId: string, invoices: Invoice[]): void {
    const assignments = this.records.assignments.map((assignment) =>
      assignment.id === stayId ? { ...assignment, invoices } : assignment,
    );
    this.records = { ...this.records, assignments };
  }
}

test('a payer is asked once for shifts that go from one assignment to another', async () => {
  const play = (seeds: readonly number[]): Played => {
    const stays = new Stays();
    for (const seed of seeds) {
      // The seeds after a fault are skipped, so the log ends with the step that led to it.
      if (stays.faults.length === 0) stays.play(seed);
    }
    return stays;
  };
  await playRandomly(play, { histories, steps: 20 });
}, 600_000);
