/*
 * Plays out scenarios in which simulated phones edit their own stores at given hours, exchange
 * backups, and must then hold the same merged state. A scenario usually saves shared records on
 * one phone, syncs, lets the phones diverge without hearing of each other, syncs again and checks
 * both. The hours are the real input: whether an edit, a deletion or an undo wins depends on how
 * its hour compares with the others and on what that phone had heard by then. Steps therefore
 * can't be reordered or given other hours without testing something else. Scenarios with three
 * phones pass on stale or partial knowledge, and those with a restore read a backup into a phone
 * that has records of its own.
 */
import { describe, expect, it, test } from 'vitest';
import { possibleIncome } from '@/domain/billing/deposits';
import { isStanding } from '@/domain/calendar/event-links';
import type { CardTransaction } from '@/domain/records/card-transaction';
import type { Shift } from '@/domain/records/shift';
import { applyRevertibly } from '../edits/revert';
import type { StoreState } from '../state';
import { hotel, startFresh } from '../test-store';
import { Phone } from '../test-world/phone';
import { at, block, inBothOrders, night, offer, sync } from '../test-world/two-phones';

startFresh();

// The calendar run on b is dated 9 and the user's note on a 3, so taking the whole record with the
// later time would lose the note. The check covers the note and that there is one shift; it leaves
// open which title stands.
test('what a calendar run changed never takes back what the user did', () => {
  const accepted: Shift = {
    ...night,
    id: 'shift_google_e1',
    source: 'google',
    externalId: 'e1',
    calendarId: 'work',
    createdAt: at(1),
    updatedAt: at(1),
  };
  // Stands for a run that found nothing. Each use below spreads it first and then sets the one
  // list that the run is about.
  const patch = { newCandidates: [], updatedCandidates: [], updatedShifts: [], notices: [] };
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), (store) =>
      store.applySyncResult({ ...patch, autoAddedShifts: [accepted] }, store.calendar),
    );
    syncAt(2);
    a.at(at(3), (store) => store.saveShift({ ...accepted, notes: 'Two hours of overtime' }));
    // Built from the shift as it was accepted, so it carries no notes. That matches what b knows
    // at 9, since its last sync was at 2 and the note was typed at 3.
    const renamed = { ...accepted, title: 'ED night, west', updatedAt: at(9) };
    b.at(at(9), (store) =>
      store.applySyncResult({ ...patch, updatedShifts: [renamed] }, store.calendar),
    );
    syncAt(10);
    for (const { state } of [a, b]) {
      expect(state.shifts).toMatchObject([{ notes: 'Two hours of overtime' }]);
    }
  });
});

test('an "Undo" of a status is the last word, also where another phone has undone it before', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    syncAt(2);
    // The undo is kept as a function and run at 7, after other edits have come in. What it puts
    // back is what the status was before hour 3.
    const undo = a.at(at(3), (store) =>
      applyRevertibly(() => store.setAssignmentStatus(id, 'closed')),
    );
    b.at(at(4), (store) => store.setAssignmentStatus(id, 'active'));
    syncAt(5);
    b.at(at(6), (store) => store.setAssignmentStatus(id, 'closed'));
    // At 7 phone a has heard of b's 'active' from 4 but not of its 'closed' from 6. The undo has
    // to count as an edit of hour 7, even if it finds the status it wants already there; otherwise
    // the 'closed' of 6 would win at the next sync.
    a.at(at(7), undo);
    syncAt(8);
    for (const { state } of [a, b]) expect(state.assignments).toMatchObject([{ status: 'active' }]);
  });
});

test('an "Undo" of one thing deletes no other anew', () => {
  inBothOrders((syncAt, a, b) => {
    const assignmentId = a.at(at(1), (store) => store.saveAssignment(block));
    const id = a.at(at(1), (store) => store.saveShift({ ...night, assignmentId }));
    syncAt(2);
    // Deleting an assignment also changes its shift, which loses its link, so this undo concerns
    // two records.
    const undo = a.at(at(3), (store) =>
      applyRevertibly(() => store.deleteAssignment(assignmentId)),
    );
    const bringBack = b.at(at(4), (store) => applyRevertibly(() => store.deleteShift(id)));
    syncAt(5);
    b.at(at(6), bringBack);
    // Since the sync at 5, phone a knows the shift as deleted, and it hasn't heard that b brought
    // it back at 6. An undo that wrote the shift again as a knows it would date that deletion 7
    // and beat b's 6.
    a.at(at(7), undo);
    syncAt(8);
    // Filtered because a deleted shift can remain in the list, marked with its deletion.
    for (const { state } of [a, b]) expect(state.shifts.filter(isStanding)).toHaveLength(1);
  });
});

test('an invoice that comes back leaves its deposit to the one that was matched since', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    const invoice = { amountCents: 540_000, sentOn: '2026-03-02', dueOn: '2026-04-01' };
    const [deleted, other] = [1, 2].map((reference) =>
      a.at(at(1), (store) => store.saveInvoice(id, { ...invoice, reference: String(reference) })),
    ) as [string, string];
    // Takes the invoice first and the store later, so that the same payment can be run on either
    // phone. The one deposit covers one invoice in full, 540,000 cents, so two invoices can't both
    // be paid by it.
    const pay = (invoiceId: string) => (store: StoreState) =>
      store.confirmDeposit('d', [{ assignmentId: id, invoiceId, amountCents: 540_000 }], false);
    const line = { id: 'd', date: '2026-03-05', description: 'ACH', importedAt: at(1) };
    a.at(at(1), (store) => store.importDeposits([{ ...line, amountCents: 540_000 }]));
    a.at(at(2), pay(deleted));
    // The deposit was matched to this invoice at 2, so the undo remembers it as paid. By the time
    // it runs at 7, b has given the deposit to the other invoice.
    const undo = a.at(at(3), (store) => applyRevertibly(() => store.deleteInvoice(id, deleted)));
    syncAt(4);
    b.at(at(5), pay(other));
    syncAt(6);

    a.at(at(7), undo);
    // A function, because the states have to be read anew after the last sync. It gives one pair
    // per phone: the payment day of the invoice that came back, then that of the other.
    const paid = () =>
      [a, b].map(({ state }) =>
        [deleted, other].map(
          (one) => state.assignments[0]?.invoices?.find((each) => each.id === one)?.paidOn,
        ),
      );
    // Checked on a before the sync, so that the undo itself has to leave the deposit alone and no
    // merge can put it right afterwards.
    expect(paid()[0]).toEqual([undefined, line.date]);
    syncAt(8);
    expect(paid()).toEqual([1, 2].map(() => [undefined, line.date]));
    for (const { state } of [a, b]) {
      expect(state.deposits).toMatchObject([{ applications: [{ invoiceId: other }] }]);
    }
  });
});

test('an assignment that comes back has its hospital, also where that was united with another', () => {
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), (store) => store.acceptOffer(store.saveOffer(offer)));
    syncAt(2);
    const [assignment] = a.state.assignments;
    a.at(at(3), (store) => {
      const hospitalId = store.saveHospital({ name: `${offer.facility} Medical Center` });
      store.saveAssignment({ ...assignment!, hospitalId });
    });
    // Taken at 4, before b has heard of the hospital that a added at 3. The assignment it brings
    // back can thus name an id that is no longer in b's list after the sync at 5.
    const undo = b.at(at(4), (store) =>
      applyRevertibly(() => store.deleteAssignment(assignment!.id)),
    );
    syncAt(5);
    // Shows that the two hospitals have become one on b before the undo runs, which is the
    // situation the scenario needs.
    expect(b.state.hospitals).toHaveLength(1);
    b.at(at(6), undo);
    syncAt(7);
    for (const { state } of [a, b]) {
      const hospitalIds = state.hospitals.map(({ id }) => id);
      expect(state.assignments).toHaveLength(1);
      // The shifts are checked along with the assignment, since they name a hospital of their own
      // and would otherwise be left pointing at one that is gone.
      for (const { hospitalId } of [...state.assignments, ...state.shifts]) {
        expect(hospitalIds).toContain(hospitalId);
      }
    }
  });
});

test('a later edit of an assignment leaves the invoices that were changed elsewhere', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    const invoice = { amountCents: 540_000, sentOn: '2026-03-02', dueOn: '2026-04-01' };
    const [kept, deleted] = a.at(at(1), (store) => [
      store.saveInvoice(id, invoice),
      store.saveInvoice(id, invoice),
    ]);
    syncAt(2);
    const added = a.at(at(3), (store) => store.saveInvoice(id, invoice));
    a.at(at(3), (store) => store.deleteInvoice(id, deleted));
    a.at(at(3), (store) => store.saveInvoice(id, { ...invoice, id: kept, paidOn: '2026-03-02' }));
    // This save is later than the three invoice changes at 3 and knows of none of them. If the
    // later assignment won as a whole, the added invoice would be lost, the deleted one would
    // return and the payment would vanish.
    b.at(at(4), (store) => store.saveAssignment({ ...block, id, title: 'Renamed' }));
    syncAt(5);
    for (const { state } of [a, b]) {
      const [assignment, ...copies] = state.assignments;
      // Edits of one record on two phones can leave a copy beside it, as the trips further down
      // show. Here the edits have to join in one assignment.
      expect(copies).toEqual([]);
      expect(assignment).toMatchObject({ title: 'Renamed' });
      // Compared as a map from id to payment day, so the order of the invoices plays no part here.
      // An unpaid invoice still needs its entry, with undefined.
      const invoices = new Map(assignment?.invoices?.map((one) => [one.id, one.paidOn]));
      expect(invoices).toEqual(
        new Map([
          [kept, '2026-03-02'],
          [added, undefined],
        ]),
      );
    }
  });
});

test('invoices stay as they were added, also those with an earlier date', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    syncAt(2);
    const days = ['2026-03-09', '2026-03-02', '2026-03-05'];
    // The first and third are added on a at 3 and 5, the second on b at 4. The expected order 1,
    // 2, 3 is that of adding: by sending day it would be 2, 3, 1, and with b's list put behind a's
    // it would be 1, 3, 2.
    const added = days.map((sentOn, i) => {
      const invoice = { amountCents: 540_000, sentOn, dueOn: '2026-04-01' };
      return (i === 1 ? b : a).at(at(3 + i), (store) => store.saveInvoice(id, invoice));
    });
    syncAt(6);
    for (const { state } of [a, b]) {
      expect(state.assignments[0]?.invoices?.map((invoice) => invoice.id)).toEqual(added);
    }
  });
});

test.each([
  ['shifts', 'billedShifts'],
  ['the rest of shifts', 'addedTo'],
])('%s that both phones bill are asked for once', (_, list) => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    const shiftId = a.at(at(1), (store) => store.saveShift({ ...night, assignmentId: id }));
    const line = { id: 'dep_1', date: '2026-03-20', description: 'ACH', importedAt: at(1) };
    a.at(at(1), (store) => store.importDeposits([{ ...line, amountCents: 540_000 }]));
    syncAt(2);
    // The computed key puts the same shift under billedShifts in one run and under addedTo in the
    // other, so both ways of naming a billed shift have to be recognised.
    const invoice = {
      amountCents: 540_000,
      sentOn: '2026-03-22',
      dueOn: '2026-04-21',
      [list]: [{ id: shiftId, start: night.start, end: night.end }],
    };
    const bill = (phone: Phone, hour: number) =>
      phone.at(at(hour, 22), (store) => store.saveInvoice(id, invoice));
    const invoicesOf = ({ state }: Phone) => state.assignments[0]?.invoices;
    bill(a, 3);
    // Neither phone has heard of the other's invoice yet. The id that b gets has to be the one
    // left on both phones, because the deposit confirmed at 5 names it.
    const invoiceId = bill(b, 4);
    b.at(at(5, 22), (store) =>
      store.confirmDeposit(line.id, [{ assignmentId: id, invoiceId, amountCents: 540_000 }], false),
    );
    syncAt(6);
    for (const phone of [a, b]) {
      expect(invoicesOf(phone)).toMatchObject([{ id: invoiceId, paidOn: line.date }]);
    }
    // One that is made after that was deleted has nothing to do with it.
    a.at(at(7, 22), (store) => store.deleteInvoice(id, invoiceId));
    // Phone b still holds the old invoice as paid at this point and hears of its deletion and of
    // the new one in the same sync at 9. With an id of its own, the new one can't be taken for the
    // invoice that was deleted.
    const anew = bill(a, 8);
    expect(anew).not.toBe(invoiceId);
    syncAt(9);
    for (const phone of [a, b]) expect(invoicesOf(phone)).toMatchObject([{ id: anew }]);
  });
});

// The third phone is there to carry old news: c gets the invoice at 2 and never hears that a
// deleted it at 3. So b, which made the same invoice at 4, meets a's version first and the
// deletion afterwards.
test('an invoice stays that was made after another phone had deleted the same one', () => {
  const [a, b, c] = [new Phone(), new Phone(), new Phone()];
  const id = a.at(at(1), (store) => store.saveAssignment(block));
  for (const phone of [b, c]) phone.sync(at(1), a.backup());
  const { start, end } = night;
  const billedShifts = [{ id: 'night', start, end, cents: 540_000 }];
  const invoice = { amountCents: 540_000, sentOn: '2026-03-22', dueOn: '2026-04-21', billedShifts };
  const invoiceId = a.at(at(1, 22), (store) => store.saveInvoice(id, invoice));
  c.sync(at(2, 22), a.backup());
  a.at(at(3, 22), (store) => store.deleteInvoice(id, invoiceId));
  b.at(at(4, 22), (store) => store.saveInvoice(id, invoice));
  // This one hears of both before it hears of the deletion.
  b.sync(at(5, 22), c.backup());
  // The hours run on over the days: 6 + 24 * 20 is 486, twenty days and six hours on, which places
  // this sync after the edits above. The deletion of hour 3 that b now learns of is older than its
  // own invoice of hour 4, so the invoice stands on both.
  sync(6 + 24 * 20, a, b);
  for (const { state } of [a, b]) {
    expect(state.assignments[0]?.invoices).toMatchObject([{ id: invoiceId }]);
  }
});

// The payment is known either from the first save at 3 or from the edit at 4. Both ways a holds it
// before b makes its plain invoice at 5, so a later invoice without a payment must not blank it
// out.
test.each([
  ['when it was made', { paidOn: '2026-03-24', reference: 'R-7' }, {}],
  ['since', {}, { paidOn: '2026-03-24', reference: 'R-7' }],
])('an invoice made on two phones keeps what one was told %s', (_, atFirst, later) => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    const shiftId = a.at(at(1), (store) => store.saveShift({ ...night, assignmentId: id }));
    syncAt(2);
    const invoice = {
      amountCents: 540_000,
      sentOn: '2026-03-22',
      dueOn: '2026-04-21',
      billedShifts: [{ id: shiftId, start: night.start, end: night.end }],
    };
    const made = { ...invoice, ...atFirst };
    const invoiceId = a.at(at(3, 22), (store) => store.saveInvoice(id, made));
    a.at(at(4, 22), (store) => store.saveInvoice(id, { ...made, ...later, id: invoiceId }));
    // Bills the same shift for another amount, so it has to stay an invoice of its own. Of the
    // four made here, just the two over 540,000 cents become one, which leaves three.
    a.at(at(4, 22), (store) => store.saveInvoice(id, { ...invoice, amountCents: 45_000 }));
    b.at(at(5, 22), (store) => store.saveInvoice(id, invoice));
    // Another amount may be for something else beside the shifts.
    b.at(at(6, 22), (store) => store.saveInvoice(id, { ...invoice, amountCents: 600_000 }));
    syncAt(7);
    const paid = { paidOn: '2026-03-24', reference: 'R-7', amountCents: 540_000 };
    for (const { state } of [a, b]) {
      expect(state.assignments[0]?.invoices).toMatchObject([
        paid,
        { amountCents: 45_000 },
        { amountCents: 600_000 },
      ]);
    }
    // Saving under the same id without paidOn takes the payment back. Phone b still has it as paid
    // when it renames the assignment at 9, and that later edit must not bring the payment back.
    a.at(at(8, 22), (store) => store.saveInvoice(id, { ...invoice, id: invoiceId }));
    b.at(at(9, 22), (store) => store.saveAssignment({ ...block, id, title: 'Renamed' }));
    syncAt(10);
    for (const { state } of [a, b]) {
      expect(state.assignments[0]?.invoices?.filter(({ paidOn }) => paidOn)).toEqual([]);
    }
  });
});

// The deposit is tied to the invoice on a at 3 while b deletes that invoice at 4. Neither phone
// sees both steps, so it is the merge that has to release the deposit from an invoice no longer
// there.
test('a deposit is possible income again when the invoice that it paid is gone', () => {
  inBothOrders((syncAt, a, b) => {
    const assignmentId = a.at(at(1), (store) => store.saveAssignment(block));
    const sent = { amountCents: 540_000, sentOn: '2026-03-02', dueOn: '2026-04-01' };
    const invoiceId = a.at(at(1), (store) => store.saveInvoice(assignmentId, sent));
    const line = { id: 'dep_1', date: '2026-03-20', description: 'ACH', importedAt: at(1) };
    a.at(at(1), (store) => store.importDeposits([{ ...line, amountCents: 540_000 }]));
    syncAt(2);
    a.at(at(3), (store) =>
      store.confirmDeposit(line.id, [{ assignmentId, invoiceId, amountCents: 540_000 }], false),
    );
    b.at(at(4), (store) => store.deleteInvoice(assignmentId, invoiceId));
    syncAt(5);
    for (const { state } of [a, b]) expect(possibleIncome(state.deposits)).toHaveLength(1);
  });
});

test('an assignment that moves takes its shifts along on every phone, once', () => {
  inBothOrders((syncAt, a, b) => {
    const [first, second] = a.at(at(1), (store) => [
      store.saveHospital({ name: 'Mercy' }),
      store.saveHospital({ name: 'Harbour' }),
    ]);
    const id = a.at(at(1), (store) => store.saveAssignment({ ...block, hospitalId: first }));
    const place = { assignmentId: id, hospitalId: first, title: 'Mercy' };
    const ids = a.at(at(1), (store) => [1, 2].map(() => store.saveShift({ ...night, ...place })));
    syncAt(2);
    a.at(at(3), (store) => store.saveAssignment({ ...block, id, hospitalId: second }));
    // Later than the move at 3 and still naming the first hospital. The merge can't simply take
    // this shift whole: it has to follow its assignment, and the new title 'Harbour' shows that
    // the title goes with the hospital.
    b.at(at(4), (store) => store.saveShift({ ...night, ...place, id: ids[0], notes: 'Gate 4' }));
    syncAt(5);
    for (const { state } of [a, b]) {
      // Two were saved, so a third would mean that a moved shift and its edited version had been
      // kept side by side.
      expect(state.shifts).toHaveLength(2);
      for (const shift of state.shifts) {
        expect(shift).toMatchObject({ hospitalId: second, title: 'Harbour' });
      }
    }
  });
});

test('an assignment that was edited after its deletion elsewhere stands again, with its shifts', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    a.at(at(1), (store) => store.saveShift({ ...night, assignmentId: id }));
    const left = a.at(at(1), (store) => store.saveShift({ ...night, assignmentId: id }));
    syncAt(2);
    a.at(at(3), (store) => store.deleteAssignment(id));
    // This shift is deleted by itself, apart from the assignment. When b's edit at 4 outdoes the
    // deletion of the assignment at 3, the other shift gets its link back while this one stays
    // deleted.
    a.at(at(3), (store) => store.deleteShift(left));
    b.at(at(4), (store) => store.saveAssignment({ ...block, id, title: 'Renamed' }));
    syncAt(5);
    for (const { state } of [a, b]) {
      expect(state.assignments).toMatchObject([{ title: 'Renamed' }]);
      expect(state.shifts.filter(isStanding)).toMatchObject([{ assignmentId: id }]);
    }
    // With no later edit on b, the deletion holds this time. The shift outlives its assignment and
    // merely loses the link to it.
    a.at(at(6), (store) => store.deleteAssignment(id));
    syncAt(7);
    expect(b.state.assignments).toEqual([]);
    expect(b.state.shifts.find(isStanding)).not.toHaveProperty('assignmentId');
  });
});

test('the shifts of an assignment that stands again are there once, whatever their hospital is called', () => {
  const [a, b] = [new Phone(), new Phone()];
  const hospital = a.at(at(1), (store) => store.saveHospital({ name: 'Mercy' }));
  const own = { ...block, hospitalId: hospital };
  const id = a.at(at(1), (store) => store.saveAssignment(own));
  const place = { assignmentId: id, hospitalId: hospital, title: 'Mercy' };
  a.at(at(1), (store) => store.saveShift({ ...night, ...place }));
  sync(2, a, b);
  b.at(at(3), (store) => store.saveHospital({ id: hospital, name: 'Mercy West' }));
  a.at(at(4), (store) => store.deleteAssignment(id));
  // Taken after the deletion at 4 but before a renames the hospital at 6. So b revives the shift
  // at 7 while it knows the hospital as 'Mercy West', and a does so at 8 under 'Mercy East'. The
  // two must be seen as one shift, titled by the last name given.
  const backup = a.backup();
  b.at(at(5), (store) => store.setAssignmentStatus(id, 'submitted'));
  a.at(at(6), (store) => store.saveHospital({ id: hospital, name: 'Mercy East' }));
  b.sync(at(7), backup);
  sync(8, a, b);
  const named = { ...place, title: 'Mercy East' };
  for (const { state } of [a, b]) expect(state.shifts).toMatchObject([named]);
});

test('the shifts of an assignment that goes back to a hospital deleted long ago are there once', () => {
  const [a, b] = [new Phone(), new Phone()];
  const hospitalId = a.at(at(1), (store) => store.saveHospital({ name: 'Mercy' }));
  const id = a.at(at(1), (store) => store.saveAssignment({ ...block, hospitalId }));
  sync(2, a, b);
  b.at(at(3), (store) => {
    const second = store.saveHospital({ name: 'Mercy Center' });
    store.saveAssignment({ ...block, id, hospitalId: second });
  });
  const place = { assignmentId: id, hospitalId };
  a.at(at(4), (store) => store.saveShift({ ...night, ...place, title: 'Mercy' }));
  // 24 * 130 is 3,120 hours. Phone b moved the assignment at 3 and learns of the shift a added at
  // 4 only now, when that move lies 130 days back.
  const inJuly = 24 * 130;
  b.sync(at(inJuly), a.backup());
  // Phone a hasn't heard of the move, so it simply saves the assignment at the hospital it knows.
  // Being the latest edit, this sends the assignment back, and the shift that b holds has to
  // return with it and not appear twice.
  a.at(at(inJuly + 1), (store) =>
    store.saveAssignment({ ...block, id, hospitalId, title: 'West' }),
  );
  sync(inJuly + 2, a, b);
  for (const { state } of [a, b]) expect(state.shifts).toMatchObject([place]);
});

test('a shift is there once, though phones know its hospital by different names', () => {
  const [a, b, c] = [new Phone(), new Phone(), new Phone()];
  const hospitalId = a.at(at(1), (store) => store.saveHospital({ name: 'Mercy' }));
  const id = a.at(at(1), (store) => store.saveAssignment({ ...block, hospitalId }));
  for (const phone of [b, c]) phone.sync(at(2), a.backup());
  a.at(at(3), (store) => {
    store.saveHospital({ id: hospitalId, name: 'Mercy West' });
    const second = store.saveHospital({ name: 'Mercy West Center' });
    store.saveAssignment({ ...block, id, hospitalId: second });
  });
  const place = { assignmentId: id, hospitalId };
  b.at(at(4), (store) => store.saveShift({ ...night, ...place, title: 'Mercy' }));
  c.sync(at(5), b.backup());
  c.at(at(6), (store) => store.saveAssignment({ ...block, id, hospitalId, title: 'West' }));
  // After this, b knows a's new name and the move of hour 3, while c has the shift as first typed
  // and an edit of hour 6 that keeps the assignment where it was. When b and c meet at 8, the same
  // shift can come with two titles and two hospitals.
  b.sync(at(7), a.backup());
  sync(8, b, c);
  for (const { state } of [b, c]) expect(state.shifts).toMatchObject([place]);
});

test('a shift stays at its hospital when its assignment was deleted at an earlier one', () => {
  inBothOrders((syncAt, a, b) => {
    const first = a.at(at(1), (store) => store.saveHospital({ name: 'Mercy' }));
    const id = a.at(at(1), (store) => store.saveAssignment({ ...block, hospitalId: first }));
    syncAt(2);
    const hospitalId = a.at(at(3), (store) => store.saveHospital({ name: 'Mercy Center' }));
    a.at(at(4), (store) => store.saveAssignment({ ...block, id, hospitalId }));
    // Phone b deletes the assignment as it knew it, still at the first hospital. The shift that a
    // adds at 7 belongs to the second one, and the old place in the deleted record must not draw
    // it back.
    b.at(at(5), (store) => store.deleteAssignment(id));
    b.sync(at(6), a.backup());
    a.at(at(7), (store) => store.saveShift({ ...night, assignmentId: id, hospitalId }));
    syncAt(8);
    for (const { state } of [a, b]) expect(state.shifts).toMatchObject([{ hospitalId }]);
  });
});

test('a shift that was added to an assignment deleted elsewhere can join another one', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    syncAt(2);
    a.at(at(3), (store) => store.deleteAssignment(id));
    const place = { assignmentId: id, hospitalId: block.hospitalId };
    const shiftId = b.at(at(4), (store) => store.saveShift({ ...night, ...place }));
    syncAt(5);
    // The second argument lists the shifts that the new assignment takes over. The shift came from
    // b with a link to an assignment that a had already deleted, and such a link must not keep it
    // from being taken.
    const next = a.at(at(6), (store) =>
      store.saveAssignment({ ...block, title: 'Anew' }, [shiftId]),
    );
    expect(a.state.shifts).toMatchObject([{ assignmentId: next }]);
  });
});

test('an offer accepted on two phones is one assignment, also once it is edited elsewhere', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveOffer(offer));
    syncAt(2);
    const assignmentId = a.at(at(3), (store) => store.acceptOffer(id));
    b.at(at(4), (store) => store.saveOffer({ ...offer, id, notes: 'Gate 4' }));
    syncAt(5);
    for (const { state } of [a, b]) {
      expect(state.offers).toMatchObject([{ status: 'accepted', assignmentId, notes: 'Gate 4' }]);
    }

    const other = a.at(at(6), (store) => store.saveOffer({ ...offer, facility: 'Mercy' }));
    syncAt(7);
    // Both accept in the same hour, before either has heard of the other.
    for (const phone of [a, b]) phone.at(at(8), (store) => store.acceptOffer(other));
    syncAt(9);
    expect(a.state.hospitals).toHaveLength(2);
    expect(a.state.assignments).toHaveLength(2);
    // Two offers that differ in their facility were accepted, and six shifts make three for each.
    // Had the double acceptance counted twice, there would be three assignments and nine shifts.
    expect(a.state.shifts).toHaveLength(6);
  });
});

test('a phone whose clock is behind can change and delete what a faster one saved', () => {
  inBothOrders((syncAt, a, b) => {
    const ids = a.at(at(12), (store) => [store.saveReceipt(hotel), store.saveReceipt(hotel)]);
    // Hour 9 comes after hour 12 on purpose: the records arrive on b with a time ahead of its own
    // clock. An edit or deletion simply dated 10 would lose to the 12 they carry.
    syncAt(9);
    b.at(at(10), (store) => store.saveReceipt({ ...hotel, id: ids[0], merchant: 'Corrected' }));
    b.at(at(10), (store) => store.deleteReceipt(ids[1]!));
    syncAt(11);
    for (const { state } of [a, b]) {
      expect(state.receipts).toMatchObject([{ id: ids[0], merchant: 'Corrected' }]);
    }
  });
});

test('what a clock ahead has saved stands once, also when two phones correct it', () => {
  inBothOrders((syncAt, a, b) => {
    const trip = { date: '2026-03-01', from: 'A', to: 'B', purpose: 'Shift', roundTrip: true };
    const [hospital, journey, receipt] = a.at(at(12), (store) => [
      store.saveHospital({ name: 'Mercy' }),
      store.saveTrip({ ...trip, miles: 10 }),
      store.saveReceipt(hotel),
    ]);
    syncAt(9);
    // Both phones correct the records while these still bear a later hour than either clock shows.
    // If the two corrections ended up with the same time, they would look like edits made at one
    // moment, which for trips leaves a copy. Which figure wins isn't checked.
    const correct = (phone: Phone, time: string, figure: number) =>
      phone.at(time, (store) => {
        store.saveHospital({ id: hospital, name: `Mercy ${figure}` });
        store.saveTrip({ ...trip, id: journey, miles: figure });
        store.saveReceipt({ ...hotel, id: receipt, amountCents: figure });
      });
    correct(a, '2026-03-02T10:00:04.218Z', 11);
    correct(b, '2026-03-02T10:10:37.905Z', 12);
    syncAt(11);
    for (const { hospitals, receipts, trips } of [a.state, b.state]) {
      expect([hospitals, receipts, trips].map((records) => records.length)).toEqual([1, 1, 1]);
    }
  });
});

test('what was deleted stays deleted for a year, also where an old file brings it back', () => {
  const [a, b] = [new Phone(), new Phone()];
  const id = a.at(at(1), (store) => store.saveReceipt(hotel));
  const old = a.backup();
  b.sync(at(2), old);
  a.at(at(3), (store) => store.deleteReceipt(id));
  a.restart(at(3, 150));
  // By now the tombstone itself has been retired, so the restore below can't rely on it. The
  // deletion has to be remembered elsewhere, in the ledger of earlier deletions.
  expect(a.state.deletedRecords.receipts).toEqual([]);
  a.restore(at(4, 150), old);
  expect(a.state.receipts).toEqual([]);
  // Phone b still has the receipt from hour 2 and was never told of the deletion, so this also
  // checks that the memory of it travels in the backup.
  b.sync(at(4, 150), a.backup());
  expect(b.state.receipts).toEqual([]);
});

test('a statement that is imported again stays, though another phone knows its deletion', () => {
  const line: CardTransaction = {
    id: 'txn_1',
    date: '2026-03-01',
    description: 'HARBOUR INN',
    amountCents: 18_000,
    importedAt: at(1),
  };
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), (store) => store.importTransactions([line]));
    syncAt(2);
    a.at(at(3), (store) => store.clearTransactions());
    syncAt(4);
    // The line has the same id as the one cleared at 3, and b has known of that since 4. Its
    // import time of 5 is what places it after the deletion.
    b.at(at(5), (store) => store.importTransactions([{ ...line, importedAt: at(5) }]));
    syncAt(6);
    expect(a.state.transactions).toHaveLength(1);
  });
});

test('of a record and its copy, the one that the user keeps stays', () => {
  inBothOrders((syncAt, a, b) => {
    const trip = { date: '2026-03-01', from: 'A', to: 'B', purpose: 'Shift', roundTrip: true };
    const id = a.at(at(1), (store) => store.saveTrip({ ...trip, miles: 10 }));
    syncAt(2);
    a.at(at(3), (store) => store.saveTrip({ ...trip, id, miles: 11 }));
    b.at(at(3), (store) => store.saveTrip({ ...trip, id, miles: 12 }));
    syncAt(4);
    expect(a.state.trips).toHaveLength(2);
    // Two different edits at the same hour have left two trips, one of them under an id that
    // starts with the old one and a '~'. Deleting the first must not reach the copy.
    a.at(at(5), (store) => store.deleteTrip(id));
    syncAt(6);
    expect(a.state.trips).toMatchObject([{ id: expect.stringContaining(`${id}~`) }]);
    expect(b.state.trips).toEqual(a.state.trips);
  });
});

test('two notes that were typed on a shift at one moment both stay', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveShift(night));
    syncAt(2);
    a.at(at(3), (store) => store.saveShift({ ...night, id, notes: 'Gate 4' }));
    b.at(at(3), (store) => store.saveShift({ ...night, id, notes: 'Gate 5' }));
    syncAt(4);
    for (const { state } of [a, b]) {
      // Sorted by note, because which of the two is the original may differ. The source is
      // compared too: the copy has to count as typed by the user just as the original does.
      expect(state.shifts.map(({ notes, source }) => [notes, source]).sort()).toEqual([
        ['Gate 4', 'manual'],
        ['Gate 5', 'manual'],
      ]);
    }
  });
});

describe('settings', () => {
  it('join the photos of evidence, and take the answers that were given last', () => {
    const photo = (id: string) => ({ id, imageUri: `/receipts/${id}.jpg`, addedAt: at(1) });
    inBothOrders((syncAt, a, b) => {
      for (const id of ['lease', 'old']) {
        a.at(at(1), (store) => store.addEvidenceAttachment('mortgage_or_lease', photo(id)));
      }
      syncAt(2);
      b.at(at(3), (store) => store.answerTaxHomeQuestion('returns_home', 'yes'));
      // One attachment is removed and another is added under a different heading, while b gave an
      // answer at 3. The lists have to join without 'old' coming back from b, which still holds
      // it.
      a.at(at(4), (store) => store.removeEvidenceAttachment('mortgage_or_lease', 'old'));
      a.at(at(4), (store) => store.addEvidenceAttachment('utilities', photo('bill')));
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.taxHomeRecord).toMatchObject({
          answers: { returns_home: 'yes' },
          evidence: {
            mortgage_or_lease: { attachments: [photo('lease')] },
            utilities: { attachments: [photo('bill')] },
          },
        });
      }
    });
  });

  it('keep the exchange rates of both phones, and what was cleared stays cleared', () => {
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), (store) => store.setTaxOptions({ usdRatesByYear: { 2025: { EUR: 1.1 } } }));
      syncAt(2);
      a.at(at(3), (store) => store.setTaxOptions({ adjustments: { 2025: { hsaCatchUp: true } } }));
      // Sets the rates of 2025 to CAD alone, which drops the EUR that b had from the first sync.
      // That is a clearing and must hold, while a's adjustments of hour 3 are another setting and
      // stay.
      b.at(at(4), (store) => store.setTaxOptions({ usdRatesByYear: { 2025: { CAD: 0.7 } } }));
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.taxOptions.usdRatesByYear).toEqual({ 2025: { CAD: 0.7 } });
        expect(state.taxOptions.adjustments).toEqual({ 2025: { hsaCatchUp: true } });
      }
    });
  });

  it('never take back an exchange rate that was corrected since', () => {
    inBothOrders((syncAt, a, b) => {
      const rate = (eur: number) => ({ usdRatesByYear: { 2025: { EUR: eur } } });
      a.at(at(1), (store) => store.setTaxOptions(rate(11)));
      const early = a.backup();
      a.at(at(2), (store) => store.setTaxOptions(rate(1.1)));
      // Makes b's options newer than a's correction of 2. The backup read at 4 then gives them the
      // mistyped rate of 11, so the time of the options as a whole can't decide; the rate has to
      // be judged by when it was set.
      b.at(at(3), (store) => store.setTaxOptions({ dotHoursOfService: true }));
      b.sync(at(4), early);
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.taxOptions).toMatchObject({ ...rate(1.1), dotHoursOfService: true });
      }
    });
  });

  it('agree on an exchange rate that two phones set at one moment', () => {
    const rates = [
      [2026, { CAD: 0.7 }],
      [2025, { EUR: 1.1 }],
      [2026, { CAD: 0.8 }],
    ] as const;
    const backups = rates.map(([year, rate]) => {
      const phone = new Phone();
      phone.at(at(1), (store) => store.setTaxOptions({ usdRatesByYear: { [year]: rate } }));
      return phone.backup();
    });
    // A new phone hears the three backups in one order and another in the reverse. Rates of two
    // years and two values for CAD in 2026 are all dated 1, so the choice has to come from the
    // values and not from which was heard first.
    const [one, other] = [backups, backups.toReversed()].map((heard) => {
      const phone = new Phone();
      for (const backup of heard) phone.sync(at(2), backup);
      return phone.state.taxOptions;
    });
    // The time of setting is left out of the comparison, and it just has to be present.
    expect(one).toEqual({ ...other, setAt: expect.anything() });
  });

  it('of the first steps give way to what a restore brings', () => {
    const [a, b] = [new Phone(), new Phone()];
    a.at(at(1), (store) => store.setFilterRules({ includeKeywords: ['locum'] }));
    // A preset at 5 is later than the user's own rule of 1, yet the restored rule has to win.
    // Presets thus can't be weighed by their hour like a choice of the user.
    b.at(at(5), (store) => store.presetFilterRules({ includeKeywords: ['shift'] }));
    b.restore(at(6), a.backup());
    expect(b.state.filterRules.includeKeywords).toEqual(['locum']);
  });
});

test('a hospital of the first steps stands once after a restore, also on the other phone', () => {
  const [old, phone] = [new Phone(), new Phone()];
  const hospitalId = old.at(at(1), (store) =>
    store.saveHospital({ name: 'Mercy', agency: 'Acme' }),
  );
  old.at(at(1), (store) => store.saveAssignment({ ...block, hospitalId }));
  const typed = phone.at(at(3), (store) => store.saveHospital({ name: 'Mercy' }));
  const assignmentId = phone.at(at(4), (store) =>
    store.saveAssignment({ ...block, hospitalId: typed, title: 'New' }),
  );
  phone.at(at(4), (store) => store.saveShift({ ...night, assignmentId, hospitalId: typed }));
  // The typed hospital gives way to the one in the backup, and the assignment and shift entered
  // under it have to be pointed at the id that stays.
  phone.restore(at(5), old.backup());
  old.sync(at(6), phone.backup());
  // The phone hears its own records back from the other one, which must not bring the replaced
  // hospital up again.
  phone.sync(at(7), old.backup());
  for (const { state } of [old, phone]) {
    expect(state.hospitals).toMatchObject([{ id: hospitalId, agency: 'Acme' }]);
    expect(state.assignments.map((assignment) => assignment.hospitalId)).toEqual([
      hospitalId,
      hospitalId,
    ]);
    expect(state.shifts).toMatchObject([{ assignmentId, hospitalId }]);
  }
});

test('work that was entered meanwhile at a hospital that gave way keeps it, on every phone', () => {
  const [old, phone, tablet] = [new Phone(), new Phone(), new Phone()];
  old.at(at(1), (store) => store.saveHospital({ name: 'Mercy', agency: 'Acme' }));
  const typed = phone.at(at(3), (store) => store.saveHospital({ name: 'Mercy' }));
  sync(4, phone, tablet);
  tablet.at(at(5), (store) => store.saveAssignment({ ...block, hospitalId: typed }));
  // On the phone nothing uses the typed hospital, so it gives way and one is left. The tablet's
  // assignment of hour 5 isn't known here yet.
  phone.restore(at(6), old.backup());
  expect(phone.state.hospitals).toHaveLength(1);
  sync(7, phone, tablet);
  for (const { state } of [phone, tablet]) {
    // The assignment arrives naming the hospital that was replaced, so that hospital has to stand
    // again on both. Other hospitals may be in the list beside it.
    expect(state.hospitals).toContainEqual(expect.objectContaining({ id: typed, name: 'Mercy' }));
    expect(state.assignments).toMatchObject([{ hospitalId: typed }]);
  }
});
