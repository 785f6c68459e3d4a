import { shiftsToAutoAttach } from '@/domain/assignments/assignment-shifts';
import { invoiceNetDays } from '@/domain/billing/invoice-amount';
import { invoiceDueOn } from '@/domain/billing/invoices';
import { hasSource } from '@/domain/calendar/connection/source-connections';
import { addDays } from '@/domain/dates/calendar-days';
import { toDateKey } from '@/domain/dates/local-dates';
import { recordEditTime } from '@/domain/merging/edit-times';
import { fullAllocation } from '@/domain/receipts/matching/splits';
import { seededIdsBetween } from '@/domain/sample-removal';
import type { DateKey } from '@/domain/values/date-key';
import { timestampAfter } from '@/domain/values/timestamp';
import { clock, nowIso } from '@/platform/clock';
import { useStore } from '@/store/store';
import { connectCalendar } from '../calendars/connect-calendar';
import { demoCalendarProvider } from '../calendars/demo-calendar';
import {
  SAMPLE_ASSIGNMENTS,
  SAMPLE_CME_ACTIVITY,
  SAMPLE_OFFERS,
  SAMPLE_RECEIPTS,
  SAMPLE_TIME_OFF,
  type SampleAssignment,
} from './sample-records';

const SAMPLE = demoCalendarProvider.id;

/** Fills the app as a physician has it after some months, and notes what to take away again. */
export async function fillDemo(): Promise<void> {
  // The calendar doesn't offer again what is left of an earlier demo.
  useStore.getState().removeSampleFindings();
  await recordingSeed(seedSampleRecords);
}

/** Notes what a step adds, also when it fails half-way. */
async function recordingSeed(step: () => Promise<void>): Promise<void> {
  const before = useStore.getState();
  try {
    await step();
  } finally {
    const after = useStore.getState();
    // Records that were saved twice in one moment bear a later time than that.
    const lastSave = Math.max(...[...after.assignments, ...after.shifts].map(recordEditTime));
    after.setSampleSeed({
      seededAt: timestampAfter(lastSave, nowIso()),
      ids: seededIdsBetween(before, after),
      calendar: !hasSource(before.calendar, SAMPLE) && hasSource(after.calendar, SAMPLE),
    });
  }
}

async function seedSampleRecords(): Promise<void> {
  await connectCalendar(SAMPLE);
  const { candidates, acceptCandidates, ...store } = useStore.getState();
  const pending = candidates.filter(
    ({ status, event }) => status === 'pending' && event.provider === SAMPLE,
  );
  // One is left to review.
  acceptCandidates(pending.slice(0, -1).map(({ id }) => id));

  const today = toDateKey(clock.now());
  for (const sample of SAMPLE_ASSIGNMENTS) seedAssignment(sample, today);
  for (const { from, to, ...offer } of SAMPLE_OFFERS) {
    store.saveOffer({ ...offer, startDate: addDays(today, from), endDate: addDays(today, to) });
  }
  const { from, to, ...timeOff } = SAMPLE_TIME_OFF;
  store.saveTimeOff({ ...timeOff, from: addDays(today, from), to: addDays(today, to) });
  const { completed, ...activity } = SAMPLE_CME_ACTIVITY;
  store.saveCmeActivity({ ...activity, completedOn: addDays(today, completed) });
  for (const { day, ...receipt } of SAMPLE_RECEIPTS) {
    store.saveReceipt({ ...receipt, date: addDays(today, day) });
  }

  const { receipts, shifts, setAllocations } = useStore.getState();
  const [receipt] = receipts;
  const shift = shifts.find(({ deletedAt }) => deletedAt === undefined);
  if (receipt && shift) setAllocations(receipt.id, fullAllocation(receipt, [shift.id]));
}

/** An assignment, with the shifts that the calendar has at its hospital on its days. */
function seedAssignment(sample: SampleAssignment, today: DateKey): void {
  const { saveHospital, saveAssignment, saveInvoice } = useStore.getState();
  const { hospital, from, to, invoices, ...assignment } = sample;
  const hospitalId = saveHospital(hospital);
  const block = { hospitalId, startDate: addDays(today, from), endDate: addDays(today, to) };
  const { shifts, hospitals } = useStore.getState();
  const assignmentId = saveAssignment(
    { ...assignment, ...block, status: 'active' },
    shiftsToAutoAttach(shifts, block, hospitals).map(({ id }) => id),
  );
  const netDays = invoiceNetDays(assignment.pay, undefined, hospital.pay);
  for (const { sent, paid, ...invoice } of invoices) {
    const sentOn = addDays(today, sent);
    saveInvoice(assignmentId, {
      ...invoice,
      sentOn,
      dueOn: invoiceDueOn(sentOn, netDays),
      ...(paid !== undefined && { paidOn: addDays(today, paid) }),
    });
  }
}
