/*
 * Plays 60 random walks of 40 steps over two jobs and checks after each step that the selectors
 * agree on the open pay. A step adds a shift, sends an invoice, moves the day on, sets a status or
 * extends a job. The test keeps its own sum of what was asked in `askedCents` and holds the pay
 * worked out from it against the store. The steps share that store, so each seed first puts both
 * jobs back and clears the shifts.
 */
import { expect, test } from 'vitest';
import { workOfAssignment } from '@/domain/billing/assignment-work';
import {
  proposedInvoiceCents,
  tickedAtFirst,
  uninvoicedCents,
  withBilledWork,
} from '@/domain/billing/invoice-amount';
import { invoiceOf } from '@/domain/billing/test-records';
import { addDays } from '@/domain/dates/calendar-days';
import { AssignmentStatusSchema } from '@/domain/records/assignment';
import { assignmentOf, hospitalOf, shiftOf } from '@/domain/shifts/test-records';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import { randomNumbers } from '../../tests/random-numbers';
import { selectOpenPay } from './income-selectors';
import { selectOverWithOpenPay, selectPayLeftOpen } from './pay-left-open';
import { useStore } from './store';
import { setClock, startFresh, state } from './test-store';

startFresh();

/**
 * Twelve hours at 15,000 cents make 180,000 for each shift.
 */
const SHIFT_CENTS = 12 * 15_000;
const JOBS = ['mercy', 'cedar'];
const job = (id: string) => findById(state().assignments, id)!;

test('whatever is invoiced, closed or extended, every screen tells of the same pay until it is asked for', () => {
  let forgotten = 0;
  for (let seed = 0; seed < 60; seed++) {
    const random = randomNumbers(seed);
    useStore.setState({
      hospitals: JOBS.map((id) => hospitalOf(id)),
      assignments: JOBS.map((id) =>
        assignmentOf(id, {
          hospitalId: id,
          startDate: '2026-03-02',
          endDate: '2026-03-13',
          pay: { rateCents: 15_000, unit: 'hour', payer: id },
        }),
      ),
      shifts: [],
    });
    // `today` and the clock must move together. At 23:00 a shift that ended at 19:00 that day is
    // already over.
    let today = '';
    const goTo = (day: DateKey) => setClock(`${(today = day)}T23:00:00-05:00`);
    goTo('2026-03-02');
    const askedCents = new Map(JOBS.map((id) => [id, 0]));

    // At first only offsets 0 to 11 of the 40 fit, from the 2nd to the 13th; each extension lets
    // in three more. The day may lie ahead of `today`.
    const work = (id: string) => {
      const { startDate, endDate } = job(id);
      const day = addDays(startDate, random(40));
      const shift = shiftOf(`${id} ${day}`, `${day} 07:00`, `${day} 19:00`, { assignmentId: id });
      if (day > endDate || findById(state().shifts, shift.id)) return;
      useStore.setState({ shifts: [...state().shifts, shift] });
    };
    const invoice = (id: string) => {
      const own = workOfAssignment(state(), id)!;
      const allCents = proposedInvoiceCents(own, today);
      if (!allCents) return;
      // A partial invoice asks for 100 cents up to one less than the whole. The sum asked before
      // it is part of its id, which keeps the ids of a job apart.
      const amountCents = random(2) ? allCents : 100 + random(allCents - 100);
      const asked = invoiceOf(`${id} ${askedCents.get(id)}`, { sentOn: today, amountCents });
      const billed = withBilledWork(own, asked, tickedAtFirst(own, { sentOn: today }));
      state().saveAssignment({ ...job(id), invoices: [...(job(id).invoices ?? []), billed] });
      // An unsent invoice could keep the job in `selectOverWithOpenPay` with no pay left open, and
      // break the check of `isInSight`.
      state().logInvoiceContact({ invoiceId: asked.id, kind: 'invoice', subject: 'Invoice' });
      askedCents.set(id, askedCents.get(id)! + amountCents);
    };
    const steps = [
      work,
      work,
      invoice,
      () => goTo(addDays(today, 1 + random(6))),
      (id: string) => state().setAssignmentStatus(id, AssignmentStatusSchema.options[random(4)]!),
      (id: string) => state().saveAssignment({ ...job(id), endDate: addDays(job(id).endDate, 3) }),
    ];

    for (let step = 0; step < 40; step++) {
      steps[random(steps.length)]!(JOBS[random(2)]!);
      const now = new Date().toISOString();
      const told = JOBS.map((id) => {
        const { status, endDate } = job(id);
        const own = state().shifts.filter(({ assignmentId }) => assignmentId === id);
        const over = own.filter(({ end }) => Date.parse(end) <= Date.parse(now));
        const openCents = over.length * SHIFT_CENTS - askedCents.get(id)!;
        // Shifts still to come count here, but not in `openCents`.
        expect(uninvoicedCents(workOfAssignment(state(), id)!)).toBe(
          own.length * SHIFT_CENTS - askedCents.get(id)!,
        );

        const toldCents = selectPayLeftOpen(state(), id, now).openCents;
        const isClosed = status === 'closed' && endDate <= today;
        const isInSight = selectOverWithOpenPay(state(), now).some((each) => each.id === id);
        expect(isInSight).toBe(endDate <= today && toldCents > 0);
        // Of a closed one, what is left of a single shift may have been agreed.
        const isRest = isClosed && openCents < SHIFT_CENTS && toldCents === 0;
        // With 180,000 over and 100,000 asked, 80,000 is left: a closed job may tell of that or of
        // 0, an open one must tell of 80,000.
        if (!isRest) expect(toldCents).toBe(openCents);
        if (isInSight) forgotten += 1;
        return toldCents;
      });
      // The total follows `told`, so a rest that a closed job drops must be missing here too.
      expect(selectOpenPay(state(), now)).toBe(told[0]! + told[1]!);
    }
  }
  // Without this the walks could pass though hardly a job ever ended with pay left open.
  expect(forgotten).toBeGreaterThan(100);
});
