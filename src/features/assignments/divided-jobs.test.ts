/*
 * Checks that dividing one long assignment into its separate stays moves the shifts to the stay of
 * their days and changes no sum of money. Two tests go through both orders of the division by
 * hand; the last plays random sequences of billing, spending and dividing. They work on the one
 * global store and a faked clock, so each scenario has to begin with startJob, which resets both,
 * and two jobs can't be played side by side.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { workOfAssignment } from '@/domain/billing/assignment-work';
import { buildIncomeSummary } from '@/domain/billing/income-summary';
import {
  proposedInvoiceCents,
  tickedAtFirst,
  uninvoicedCents,
  withBilledWork,
} from '@/domain/billing/invoice-amount';
import { startingPay } from '@/domain/billing/starting-pay';
import { invoiceOf } from '@/domain/billing/test-records';
import { playRandomly, Random, type Played } from '@/domain/calendar/test-world/random-play';
import { daysFrom } from '@/domain/dates/calendar-days';
import { yearPeriod } from '@/domain/dates/periods';
import { sumCents } from '@/domain/money/sums';
import { effectiveRules } from '@/domain/receipts/classification';
import { fullAllocation } from '@/domain/receipts/matching/splits';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { Shift } from '@/domain/records/shift';
import { isUntouchedDraft, OFFER_DRAFT_SHIFT_NOTE } from '@/domain/shifts/one-job';
import { assignmentOf, hospitalOf, local, shiftOf } from '@/domain/shifts/test-records';
import { buildTaxSummary } from '@/domain/tax/tax-summary';
import { timesheetLinesFromShifts } from '@/domain/timesheets/lines';
import { payWeekOf, wholeWeek } from '@/domain/timesheets/pay-weeks';
import { signedAt } from '@/domain/timesheets/test-records';
import { nowIso } from '@/platform/clock';
import { selectOwedBalances, selectSubmittedCents } from '@/store/selectors';
import { initialState, useStore } from '@/store/store';
import { useToastSlot } from '@/ui/feedback/toast';
import { settleUndo } from '@/ui/feedback/undo';
import { saveAssignmentEdit } from './assignment-edit';
import { assignmentFormDefaults, assignmentFormSchema } from './assignment-form';

vi.mock('@/platform/accessibility', () => import('../../../tests/accessibility'));

const histories = Number(process.env.HISTORIES ?? 60);

beforeEach(() => {
  // Only Date is faked, so real timers and promises go on working for the asynchronous test. The
  // function returned below is run by Vitest after each test and gives the real clock back.
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => vi.useRealTimers();
});

const state = () => useStore.getState();
const toast = () => useToastSlot.getState().toast;

/** Seven days on and seven off. */
const STAYS = [
  { startDate: '2026-03-04', endDate: '2026-03-10' },
  { startDate: '2026-03-18', endDate: '2026-03-24' },
];
/**
 * Fourteen days: March 4 to 10 and March 18 to 24. The week between them has no shifts, and the
 * job's own dates go on to March 31, a week past the last one.
 */
const WORKED = STAYS.flatMap(({ startDate }) => daysFrom(startDate, 7));
const JOB = { startDate: '2026-03-04', endDate: '2026-03-31' };

type Dates = Pick<Assignment, 'startDate' | 'endDate'>;

/** Saves the form of an assignment in which only the dates were typed. */
function saveDates(dates: Dates, assignment?: Assignment): void {
  // Mirrors what the form does: defaults are built from the hospital and the pay at the start
  // date, then the dates are laid over them and the whole is parsed, which throws on invalid
  // values.
  const { globalRules, hospitals } = state();
  const pay = startingPay(hospitals[0], dates.startDate, state());
  const form = assignmentFormDefaults(assignment, {
    hasHospitals: true,
    hospitalId: 'alder',
    startDate: dates.startDate,
    pay,
    payUnit: hospitals[0]?.pay?.unit ?? 'hour',
    reimbursable: effectiveRules(assignment, hospitals[0], globalRules).reimbursableCategories,
  });
  const all = assignmentFormSchema.parse({ ...form, ...dates });
  // The changes hold the dates alone, though the full form is passed along. Without an assignment
  // the id is undefined, which makes a new one.
  saveAssignmentEdit({ id: assignment?.id, changes: dates, all });
}

/** All that the user is paid and may deduct, and what is still open of it. */
function sums() {
  // One reading of the clock serves both summaries, so they can't disagree on what is past. Earned
  // and scheduled income are added together, and open amounts are summed over the assignments, so
  // work that merely changes its assignment should leave the result as it was.
  const now = nowIso();
  const year = yearPeriod(2026);
  const income = buildIncomeSummary(year, state(), now);
  const openCents = state().assignments.map(({ id }) =>
    uninvoicedCents(workOfAssignment(state(), id)!),
  );
  return {
    earned: income.earnedCents + income.scheduledCents,
    invoiced: income.outstandingCents,
    notInvoiced: sumCents(openCents),
    owed: sumCents(selectOwedBalances(state()).map(({ owedCents }) => owedCents)),
    sent: selectSubmittedCents(state()),
    deducted: buildTaxSummary(year, state(), now).totalCents,
  };
}

/** The job at noon of the fifth day of its second stay. */
function startJob(hospital: Partial<Hospital> = {}, terms: Partial<Assignment> = {}): void {
  // Shifts run from 07:00 to 19:00. At this time the first stay's seven and those of March 18 to
  // 21 are over, the one of the 22nd is under way, and two are still ahead, so a division meets
  // past, running and planned work.
  vi.setSystemTime(local('2026-03-22 12:00'));
  const here = { assignmentId: 'job', hospitalId: 'alder' };
  const shifts = WORKED.map((day) => shiftOf(day, `${day} 07:00`, `${day} 19:00`, here));
  const records = {
    hospitals: [hospitalOf('alder', { name: 'Alder', ...hospital })],
    assignments: [assignmentOf('job', { ...JOB, ...terms })],
    shifts,
  };
  // The second argument replaces the state instead of merging into it, so invoices, receipts and
  // timesheets of an earlier history don't leak into this one.
  useStore.setState({ ...initialState, ...records }, true);
}

/** A job of four weeks that is billed and divided in any order. */
class DividedJob implements Played {
  /**
   * The log is more than a report: its length also goes into timesheet ids and receipt amounts, so
   * an act that saves one of these must add its entry afterwards.
   */
  readonly log: string[] = [];
  readonly faults: string[] = [];

  constructor(seed: number) {
    const random = new Random(seed);
    // The argument is evaluated before the coin is tossed, so rate draws its unit even when the
    // result is then dropped. Adding or reordering draws changes what the later ones get.
    const perhaps = <Value>(value: Value) => (random.next() < 0.5 ? value : undefined);
    const rate = (rateCents: number) => ({
      rateCents,
      unit: random.pick(['hour', 'shift'] as const)!,
    });
    // The earlier rate ends inside the second stay, not in the gap, so that stay has work under
    // two rates.
    const earlier = [{ before: '2026-03-20', ...rate(17_000) }];
    const hospital = {
      pay: perhaps(rate(15_000)),
      agency: random.pick([undefined, 'Northstar', 'Cedar']),
    };
    const terms = {
      pay: perhaps({ ...rate(20_000), payer: perhaps('Northstar'), earlier: perhaps(earlier) }),
      rules: perhaps({
        reimbursableCategories: ['lodging' as const, 'meals' as const],
        taxDeductibleCategories: [],
      }),
    };
    startJob(hospital, terms);
    this.log.push(JSON.stringify({ hospital, terms }));
  }

  play(seed: number): void {
    const random = new Random(seed);
    // One draw is thrown away. The last test gives its first seed both to the constructor and to
    // the first act, so the two generators start out alike.
    random.next();
    const assignment = random.pick(state().assignments)!;
    // The draws sit inside the functions, so only the chosen act makes its own. Three of the nine
    // entries divide: one cuts an assignment to a stay, one may also stretch it back to the whole
    // job, and one makes a new stay.
    const acts = [
      () => this.undo(),
      () => this.divide(random.pick(STAYS)!, assignment),
      () => this.divide(random.pick([...STAYS, JOB])!, assignment),
      () => this.divide(random.pick(STAYS)!),
      () => this.sign(assignment, random.pick(WORKED)!, random.next() < 0.5),
      () => this.invoice(assignment, `${seed}`),
      () => this.askAhead(assignment, `${seed}`),
      () => this.spend(random.pick(WORKED)!, random.pick(['lodging', 'meals', 'fuel'] as const)!),
      () => this.moveOn(assignment, random.pick(['submitted', 'closed'] as const)!),
    ];
    // The check below compares with acts[0], so undoing has to stay the first entry.
    const act = random.pick(acts)!;
    // It is only offered for a few seconds.
    if (act !== acts[0]) settleUndo();
    act();
  }

  private divide(dates: Dates, assignment?: Assignment): void {
    this.log.push(
      `${assignment?.id ?? 'a new stay'} is from ${dates.startDate} to ${dates.endDate}`,
    );
    // Only dividing and undoing go through compare. The other acts bill, spend or change a status,
    // which may rightly change the sums.
    this.compare(() => saveDates(dates, assignment));
  }

  private undo(): void {
    // Without an offer to undo the act does nothing and leaves no entry in the log.
    if (toast()?.action?.label !== 'Undo') return;
    this.log.push(`undoes "${toast()!.message}"`);
    this.compare(() => toast()!.action!.onPress());
  }

  private compare(act: () => void): void {
    // The six figures are taken right before and right after the act and must be equal to the
    // cent. If owed goes from 90000 to 85000, the fault reads "owed: 90000 before, 85000 now".
    const before = sums();
    act();
    const after = sums();
    for (const [name, cents] of Object.entries(before)) {
      const now = Reflect.get(after, name);
      if (now !== cents) this.faults.push(`${name}: ${cents} before, ${now} now`);
    }
  }

  private sign({ id: assignmentId }: Assignment, day: string, isSigned: boolean): void {
    const week = wholeWeek(payWeekOf(day));
    // The lines come from the work as it is assigned now, limited to the pay week of the given
    // day. Leaving one out needs at least two, so a signed week is never emptied: three lines
    // become two when signed and stay three when only sent.
    const own = timesheetLinesFromShifts(workOfAssignment(state(), assignmentId)!, week);
    // Who signs a week leaves out what wasn't worked.
    const lines = own.length > 1 && isSigned ? own.slice(1) : own;
    // An assignment without work in that week gets no timesheet and no log entry.
    if (lines.length === 0) return;
    const now = nowIso();
    state().replaceTimesheet({
      id: `${assignmentId} ${this.log.length}`,
      createdAt: now,
      updatedAt: now,
      assignmentId,
      periodStart: week.from,
      periodEnd: week.to,
      lines,
      ...(isSigned
        ? { status: 'approved', signOff: { ...signedAt('2026-03-22 20:00'), signedAt: now } }
        : { status: 'submitted' }),
    });
    this.log.push(`${assignmentId} has the week of ${week.from} ${isSigned ? 'signed' : 'sent'}`);
  }

  private invoice({ id }: Assignment, invoiceId: string): void {
    const work = workOfAssignment(state(), id)!;
    const sentOn = '2026-03-22';
    // Nothing is saved when there is no amount to propose or when it is zero.
    const amountCents = proposedInvoiceCents(work, sentOn);
    if (!amountCents) return;
    const invoice = { id: invoiceId, sentOn, dueOn: '2026-04-22', amountCents };
    // The invoice is stored together with the work ticked for it, unlike the advance payment
    // below, which is saved as a bare amount.
    state().saveInvoice(id, withBilledWork(work, invoice, tickedAtFirst(work, invoice)));
    this.log.push(`${id} is invoiced for ${amountCents}`);
  }

  private askAhead({ id }: Assignment, invoiceId: string): void {
    // What comes to an assignment later is paid by this, too.
    if (state().assignments.length > 1) return;
    // Sent on March 1, three days before the first shift, so no work could have been done for it
    // yet.
    const invoice = invoiceOf(invoiceId, { sentOn: '2026-03-01', amountCents: 50_000 });
    state().saveInvoice(id, invoice);
    this.log.push(`${id} is paid 50000 ahead`);
  }

  private spend(date: string, category: 'lodging' | 'meals' | 'fuel'): void {
    // Amounts differ from receipt to receipt because the log grows with each: the constructor
    // leaves one entry, so a receipt bought as the first act costs 10001. A sum that is off can
    // thus be traced to its receipt.
    const amountCents = 10_000 + this.log.length;
    const id = state().saveReceipt({
      merchant: 'Inn',
      source: 'manual',
      category,
      date,
      amountCents,
    });
    // The receipt goes in full to a single day, which is always a worked one. The same day string
    // is what startJob passes first to shiftOf.
    state().setAllocations(id, fullAllocation({ amountCents }, [date]));
    this.log.push(`pays ${amountCents} for ${category} on ${date}`);
  }

  private moveOn({ id }: Assignment, status: 'submitted' | 'closed'): void {
    state().setAssignmentStatus(id, status);
    this.log.push(`the expenses of ${id} are ${status}`);
  }
}

/**
 * The toast depends on the order. If the job was shortened first, making the stay gathers the
 * seven shifts left outside; if the stay exists already, shortening the job sends them over.
 */
const SECOND = '7 shifts in these dates joined Alder';
const OTHERS = '7 shifts moved to the assignment of their dates';

test.each([
  ['its first assignment gets shorter before the second is made', [0, 1], SECOND],
  ['the second is made before the first gets shorter', [1, 0], OTHERS],
])('the shifts of a job go to the stay of their days when %s', (_order, order, message) => {
  startJob({}, { pay: { rateCents: 20_000, unit: 'hour' } });
  const steps = [() => saveDates(STAYS[0]!, state().assignments[0]), () => saveDates(STAYS[1]!)];
  // The numbers in the table are positions in steps: 0 shortens the job to the first stay, 1 makes
  // the second.
  for (const at of order) steps[at]!();
  const placesOf = () => [...new Set(state().shifts.map(({ assignmentId }) => assignmentId))];
  const [job, stay] = state().assignments;
  expect(stay?.pay).toEqual(job?.pay);
  // In both orders the job now ends on March 10, so the first seven days are expected under it and
  // the seven from March 18 on under the stay.
  expect(state().shifts.map(({ assignmentId }) => assignmentId)).toEqual(
    WORKED.map((day) => (day <= job!.endDate ? job!.id : stay!.id)),
  );
  // Undoing brings back the shifts but not the dates, so fourteen shifts belong to the job again
  // while the stay remains. Saving the stay once more with the same dates must not move them a
  // second time.
  expect(toast()?.message).toBe(message);
  toast()?.action?.onPress();
  expect(placesOf()).toEqual(['job']);
  // The answer stays.
  saveDates(STAYS[1]!, state().assignments[1]);
  expect(placesOf()).toEqual(['job']);
});

test('the planned shifts of an offer follow, too, in both orders', () => {
  for (const order of [
    [0, 1],
    [1, 0],
  ]) {
    startJob();
    // Has to follow startJob, which sets the clock to March 22. From March 1 all fourteen shifts
    // are still to come.
    vi.setSystemTime(local('2026-03-01 12:00'));
    // Gives each shift the marks of a draft that nobody touched: the edit time equals the creation
    // time and the note is that of an offer.
    const draft = ({ createdAt, ...shift }: Shift) => ({
      ...shift,
      createdAt,
      userEditedAt: createdAt,
      notes: OFFER_DRAFT_SHIFT_NOTE,
    });
    useStore.setState(({ shifts }) => ({ shifts: shifts.map(draft) }));
    const steps = [() => saveDates(STAYS[0]!, state().assignments[0]), () => saveDates(STAYS[1]!)];
    for (const at of order) steps[at]!();
    const [job, stay] = state().assignments;
    // Deleted or edited shifts are filtered out, so comparing with the fourteen days also proves
    // that no draft was lost or changed into something else on the way.
    const planned = state().shifts.filter((shift) => !shift.deletedAt && isUntouchedDraft(shift));
    expect(planned.map(({ assignmentId }) => assignmentId)).toEqual(
      WORKED.map((day) => (day <= job!.endDate ? job!.id : stay!.id)),
    );
  }
});

test('a job that is divided into its stays brings what it did, in whatever order', async () => {
  // Playing stops at the first fault, so the log of a failing history ends with the act that broke
  // a sum.
  const play = (seeds: readonly number[]): Played => {
    const job = new DividedJob(seeds[0]!);
    for (const seed of seeds) if (job.faults.length === 0) job.play(seed);
    return job;
  };
  await playRandomly(play, { histories, steps: 12 });
}, 600_000);
