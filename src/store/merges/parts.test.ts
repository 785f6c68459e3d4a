/*
 * Checks that edits made apart on two or more phones are merged part by part, so that a later save
 * on one phone doesn't wipe what another changed in the same record. Most tests run `prepare` on
 * one phone, sync, let the phones act at different hours, sync again and expect one result of
 * both. The actions are small `Act` functions, which `CASES` pairs with each other and with the
 * expected state. Tests of undo, deposits, signed weeks, three phones, tax settings and an older
 * phone follow the same course.
 */
import { describe, expect, it } from 'vitest';
import { withAmount } from '@/domain/billing/deposits';
import type { Invoice } from '@/domain/records/assignment';
import { applyRevertibly } from '../edits/revert';
import type { StoreState } from '../state';
import { useStore } from '../store';
import { hotel, startFresh } from '../test-store';
import { OlderPhone } from '../test-world/older-phone';
import { Phone } from '../test-world/phone';
import { at, block, inBothOrders, night, offer, sync } from '../test-world/two-phones';

startFresh();

/**
 * An edit that a phone runs on its store. What it returns is ignored, so a single action can be
 * written as one expression. The state handed in is the one from before the edit.
 */
type Act = (store: StoreState) => unknown;

/**
 * The records have fixed ids, so that acts on either phone and the expectations can name the same
 * one.
 */
const savedOffer = { ...offer, id: 'offer' };
const invoice = { id: 'inv', amountCents: 100_000, sentOn: '2026-03-02', dueOn: '2026-04-01' };
const assignment = { ...block, id: 'spring' };
const shift = { ...night, id: 'night' };
const receipt = { ...hotel, id: 'receipt' };
const hospital = { id: 'h1', name: 'Mercy' };
const perDiem = { enabled: true, dailyMieCents: 8000 };
const identity = { name: 'Dr. Roe', address: '1 Old Road', paymentInstructions: 'Account 1' };
const lines = [{ date: '2026-03-01', description: 'ED Night', basis: '', amountCents: 100_000 }];
const week = {
  id: 'week',
  assignmentId: assignment.id,
  periodStart: '2026-03-02',
  periodEnd: '2026-03-08',
  lines: [],
};

const license = { id: 'license', type: 'acls', expiresOn: '2026-04-30' } as const;
const deposit = {
  id: 'dep',
  date: '2026-03-20',
  description: 'ACH',
  amountCents: 100_000,
  importedAt: at(1),
};

/** What both phones know at first. */
function prepare(store: StoreState): void {
  // The order matters where a record refers to another: the assignment comes before its invoice,
  // and the shift and the receipt come before the share that joins them.
  store.setBillingIdentity(identity);
  store.saveHospital(hospital);
  // The assignment lasts through May, while the shift of overtime is in March, so no shift belongs
  // to it by its date alone.
  store.saveAssignment({ ...assignment, startDate: '2026-05-01', endDate: '2026-05-31' });
  store.saveInvoice(assignment.id, invoice);
  store.saveShift(shift);
  store.saveShift({ ...shift, id: 'other' });
  store.saveReceipt(receipt);
  store.saveReceipt({ ...receipt, id: 'claimed' });
  store.saveShift({ ...shift, id: 'own', assignmentId: assignment.id });
  // The receipt 'claimed' is spent in full on a shift of the assignment, which is why sending the
  // claim reaches it. The plain 'receipt' starts without a share.
  store.setAllocations('claimed', [{ shiftId: 'own', amountCents: hotel.amountCents }]);
  store.saveOffer(savedOffer);
  store.saveTimesheet(week);
  store.saveCredential(license);
  // The expectations go by position: 'dep' is the first deposit and 'refund' the second.
  store.importDeposits([deposit, { ...deposit, id: 'refund' }]);
  store.dismissDeposit('refund', true);
  store.importTransactions([{ ...deposit, id: 'charge' }]);
}

/**
 * Copies the assignment from the state at hand, so every other field is saved as this phone knows
 * it.
 */
const raisesPay: Act = (store) =>
  store.saveAssignment({
    ...store.assignments[0]!,
    pay: { unit: 'hour', rateCents: 20_000 },
  });
/**
 * Builds the receipt from the constant above and not from the state. The save therefore also
 * carries the first values of the other fields, which must not count as changes.
 */
const corrects =
  (id: string): Act =>
  (store) =>
    store.saveReceipt({ ...receipt, id, amountCents: 1800 });
const links: Act = (store) => {
  // The share takes the amount that this phone knows. If another phone corrects the receipt to
  // 1800 meanwhile, the merged share has to follow.
  const { amountCents } = store.receipts.find(({ id }) => id === 'receipt')!;
  store.setAllocations('receipt', [{ shiftId: 'night', amountCents }]);
};
/**
 * Changes the end alone. The merged shift is expected to list 'end' among the fields that the user
 * edited.
 */
const entersOvertime: Act = (store) =>
  store.saveShift({
    ...store.shifts.find(({ id }) => id === 'night')!,
    end: '2026-03-21T13:00:00.000Z',
  });
const notes: Act = (store) =>
  store.saveShift({ ...store.shifts.find(({ id }) => id === 'night')!, notes: 'Gate 4' });
const isOnCall: Act = (store) =>
  store.saveShift({ ...store.shifts.find(({ id }) => id === 'night')!, type: 'call' });
/**
 * The second argument lists the shifts to take in. The assignment itself is saved unchanged, so
 * the edit that counts is the one to the shift.
 */
const takesShiftIn: Act = (store) => store.saveAssignment(store.assignments[0]!, ['night']);

/**
 * Lays the changes over the first invoice as this phone has it. Called with a state from before
 * another edit, it would write that edit's fields back.
 */
const changesInvoice =
  (changes: Partial<Invoice>): Act =>
  (store) =>
    store.saveInvoice(assignment.id, { ...store.assignments[0]!.invoices![0]!, ...changes });
const numbers: Act = (store) => store.numberInvoice(assignment.id, 'inv', 'Mercy');
/**
 * Sending means two saves: the number first, then the lines.
 */
const sends: Act = (store) => {
  numbers(store);
  // `store` still has the invoice without its number. Reading the state anew keeps the reference
  // that was just given.
  changesInvoice({ lines })(useStore.getState());
};

/**
 * The 100,000 cents are the amount of the invoice and also that of the deposit, so one match pays
 * the invoice in full.
 */
const pays = (invoiceId: string) => ({
  assignmentId: assignment.id,
  invoiceId,
  amountCents: 100_000,
});
const matches =
  (id: string): Act =>
  (store) =>
    store.confirmDeposit(id, [pays('inv')], false);

const paid = { assignments: [{ pay: { rateCents: 20_000 } }] };
/**
 * The state has two receipts, and this matcher finds the one that is meant without asking for a
 * position.
 */
const ofReceipt = (id: string, fields: object) => ({
  receipts: expect.arrayContaining([expect.objectContaining({ id, ...fields })]),
});
const ofShift = (fields: object) => ({
  shifts: expect.arrayContaining([expect.objectContaining({ id: 'night', ...fields })]),
});
/**
 * A deleted shift stays in the list with the time of its deletion. That mark is what lets the
 * deletion win over an edit on another phone.
 */
const deletedShift = (id: string) => ({
  shifts: expect.arrayContaining([expect.objectContaining({ id, deletedAt: expect.any(String) })]),
});
const shareOf = (receiptId: string, fields: object) => ({
  allocations: expect.arrayContaining([expect.objectContaining({ receiptId, ...fields })]),
});

/**
 * An invoice that is paid by a deposit gets the date of the deposit, not the time at which it was
 * matched.
 */
const paidByDeposit = { assignments: [{ invoices: [{ paidOn: deposit.date }] }] };
const ofInvoice = (id: string) => ({
  id,
  matchedAt: expect.any(String),
  applications: [pays('inv')],
});

/** What one phone does, what the other one does, and what both have afterwards. */
const CASES: readonly [string, Act, string, Act, object][] = [
  [
    'raises the pay',
    raisesPay,
    'saves an invoice',
    (store) => store.saveInvoice(assignment.id, { ...invoice, id: 'second' }),
    { assignments: [{ pay: { rateCents: 20_000 }, invoices: [{ id: 'inv' }, { id: 'second' }] }] },
  ],
  [
    'raises the pay',
    raisesPay,
    'sends the claim',
    (store) => store.setAssignmentStatus(assignment.id, 'submitted'),
    { assignments: [{ ...paid.assignments[0], status: 'submitted' }] },
  ],
  [
    'says that a shift is on call',
    isOnCall,
    'enters overtime',
    entersOvertime,
    ofShift({ type: 'call', end: '2026-03-21T13:00:00.000Z' }),
  ],
  [
    'corrects a receipt',
    corrects('claimed'),
    'sends the claim of its assignment',
    (store) => store.setAssignmentStatus(assignment.id, 'submitted'),
    {
      ...ofReceipt('claimed', {
        amountCents: 1800,
        reimbursement: 'submitted',
        history: expect.arrayContaining([
          expect.objectContaining({ field: 'amountCents' }),
          expect.objectContaining({ field: 'reimbursement' }),
        ]),
      }),
      ...shareOf('claimed', { amountCents: 1800 }),
    },
  ],
  [
    'corrects a receipt',
    corrects('receipt'),
    'links it',
    links,
    {
      ...ofReceipt('receipt', { amountCents: 1800 }),
      ...shareOf('receipt', { amountCents: 1800 }),
    },
  ],
  [
    'enters overtime',
    entersOvertime,
    'saves an assignment that takes the shift in',
    takesShiftIn,
    ofShift({
      end: '2026-03-21T13:00:00.000Z',
      assignmentId: 'spring',
      userEditedFields: ['end', 'assignmentId', 'hospitalId'],
    }),
  ],
  [
    'enters overtime',
    entersOvertime,
    'notes something on the shift',
    notes,
    ofShift({ end: '2026-03-21T13:00:00.000Z', notes: 'Gate 4' }),
  ],
  [
    'notes something on a shift',
    notes,
    'saves an assignment that takes the shift in',
    takesShiftIn,
    ofShift({ notes: 'Gate 4', assignmentId: 'spring' }),
  ],
  [
    'enters a new bank account',
    (store) => store.setBillingIdentity({ ...store.billingIdentity!, paymentInstructions: 'New' }),
    'corrects the address, and enters an e-mail',
    (store) =>
      store.setBillingIdentity({
        ...store.billingIdentity!,
        address: '2 New Road',
        email: 'roe@example.com',
      }),
    {
      billingIdentity: {
        ...identity,
        address: '2 New Road',
        email: 'roe@example.com',
        paymentInstructions: 'New',
      },
    },
  ],
  [
    'corrects the amount of a receipt',
    corrects('receipt'),
    'corrects its merchant',
    (store) => store.saveReceipt({ ...receipt, merchant: 'Inn' }),
    ofReceipt('receipt', { amountCents: 1800, merchant: 'Inn' }),
  ],
  [
    'raises the pay of an assignment, and of its hospital',
    (store) => {
      // The assignment and its hospital are both raised here while the other phone renames both,
      // so the case covers two kinds of record at once.
      raisesPay(store);
      store.saveHospital({ ...hospital, pay: { unit: 'hour', rateCents: 20_000 } });
    },
    'corrects its title, and the name of the hospital',
    (store) => {
      store.saveAssignment({ ...store.assignments[0]!, title: 'Spring' });
      // This copy of the hospital has no pay. Its save may come later than the raise and still
      // must not remove it.
      store.saveHospital({ ...hospital, name: 'Mercy West' });
    },
    {
      assignments: [{ pay: { rateCents: 20_000 }, title: 'Spring' }],
      hospitals: [{ pay: { rateCents: 20_000 }, name: 'Mercy West' }],
    },
  ],
  [
    'completes the name of a hospital',
    (store) => store.saveHospital({ ...hospital, name: 'Mercy West' }),
    'enters its agency',
    (store) => store.saveHospital({ ...hospital, agency: 'Northstar' }),
    { hospitals: [{ name: 'Mercy West', agency: 'Northstar' }] },
  ],
  [
    'has an assignment pay a per diem',
    (store) => store.saveAssignment({ ...store.assignments[0]!, perDiem }),
    'extends it',
    (store) => store.saveAssignment({ ...store.assignments[0]!, endDate: '2026-06-14' }),
    { assignments: [{ perDiem, endDate: '2026-06-14' }] },
  ],
  [
    'corrects the amount of an invoice',
    changesInvoice({ amountCents: 120_000 }),
    'sends a reminder, which numbers it',
    numbers,
    { assignments: [{ invoices: [{ amountCents: 120_000, reference: 'INV-0001' }] }] },
  ],
  [
    'sends an invoice',
    sends,
    'corrects its due date',
    changesInvoice({ dueOn: '2026-04-09' }),
    { assignments: [{ invoices: [{ reference: 'INV-0001', dueOn: '2026-04-09', lines }] }] },
  ],
  [
    'sends an invoice',
    sends,
    'marks it as paid',
    changesInvoice({ paidOn: '2026-03-20' }),
    { assignments: [{ invoices: [{ reference: 'INV-0001', paidOn: '2026-03-20', lines }] }] },
  ],
  [
    'sends an invoice',
    sends,
    'has it bill another shift',
    changesInvoice({ billedShifts: [{ ...night, id: 'night' }] }),
    { assignments: [{ invoices: [expect.not.objectContaining({ lines })] }] },
  ],
  [
    'deletes a shift',
    (store) => store.deleteShift('own'),
    'deletes its assignment',
    (store) => store.deleteAssignment(assignment.id),
    { ...deletedShift('own'), allocations: [] },
  ],
  [
    'deletes a shift',
    (store) => store.deleteShift('night'),
    'extends an assignment over its day',
    (store) =>
      store.saveAssignment({ ...store.assignments[0]!, startDate: '2026-03-01' }, ['night']),
    deletedShift('night'),
  ],
  [
    'corrects the rate of an offer',
    (store) => store.saveOffer({ ...savedOffer, rateCents: 30_000 }),
    'declines it',
    (store) => store.setOfferStatus('offer', 'declined'),
    { offers: [{ rateCents: 30_000, status: 'declined' }] },
  ],
  [
    'marks an invoice as paid',
    (store) => store.saveInvoice(assignment.id, { ...invoice, paidOn: '2026-03-20' }),
    'reminds of it, which gives it its number',
    (store) => store.numberInvoice(assignment.id, 'inv', 'Mercy'),
    { assignments: [{ invoices: [{ paidOn: '2026-03-20', reference: expect.any(String) }] }] },
  ],
  [
    'marks an invoice as paid',
    (store) => store.saveInvoice(assignment.id, { ...invoice, paidOn: '2026-03-20' }),
    'corrects its amount',
    (store) => store.saveInvoice(assignment.id, { ...invoice, amountCents: 120_000 }),
    { assignments: [{ invoices: [{ amountCents: 120_000, paidCents: 100_000 }] }] },
  ],
  [
    'matches a deposit',
    matches('dep'),
    'marks it as no income',
    (store) => store.dismissDeposit('dep', true),
    { ...paidByDeposit, deposits: [ofInvoice('dep'), {}] },
  ],
  [
    'matches a deposit that was no income',
    matches('refund'),
    'takes that mark back',
    (store) => store.dismissDeposit('refund', false),
    { ...paidByDeposit, deposits: [{}, ofInvoice('refund')] },
  ],
  [
    'enters the receipt of a charge',
    (store) => store.linkTransaction('charge', 'receipt'),
    'says that it needs none',
    (store) => store.ignoreTransaction('charge'),
    { transactions: [{ receiptId: 'receipt' }] },
  ],
  [
    'renews a certificate',
    (store) => store.saveCredential({ ...license, expiresOn: '2028-04-30' }),
    'corrects its number and adds a note',
    (store) => store.saveCredential({ ...license, number: 'A12', notes: 'Card in the wallet' }),
    { credentials: [{ expiresOn: '2028-04-30', number: 'A12', notes: 'Card in the wallet' }] },
  ],
];

// Each pair is tried with the first act earlier and with it later. The expectation is the same for
// both, so neither act may win merely by being the last.
describe.each(CASES)('one phone %s', (_act, first, _other, second, expected) => {
  it.each([
    ['later', 3, 4],
    ['before', 4, 3],
  ])(`and the other one %s: ${_other}`, (_when, firstAt, secondAt) => {
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), prepare);
      syncAt(2);
      // Neither phone knows what the other does: the sync before was at hour 2 and the next one is
      // at 5.
      a.at(at(firstAt), first);
      b.at(at(secondAt), second);
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state).toMatchObject(expected);
        // Receipts without corrections have no history, and the empty default lets them pass.
        for (const { history = [] } of state.receipts) {
          const times = history.map((edit) => edit.at);
          // `toSorted` returns a copy. Sorting in place would reorder `times` itself, and the
          // comparison would then hold for any order.
          expect(times, 'The oldest edit comes first.').toEqual(times.toSorted());
        }
      }
    });
  });
});

// Saving the hospital under the new name also renames the payer in the pay of its assignments.
// That touches the same `pay` that the other phone raised, though the user changed no rate there.
it('an agency whose name is completed takes no raise back that another phone has noted', () => {
  inBothOrders((syncAt, a, b) => {
    const pay = { unit: 'hour', rateCents: 15_000, payer: 'Northstar' } as const;
    a.at(at(1), (store) => {
      store.saveHospital({ ...hospital, agency: 'Northstar' });
      for (const id of ['raised', 'other']) store.saveAssignment({ ...block, id, pay });
    });
    syncAt(2);
    // The first assignment is the one called 'raised'. The other phone still has it at 15,000 when
    // it renames the agency an hour later, and 20,000 must win all the same.
    b.at(at(3), (store) =>
      store.saveAssignment({ ...store.assignments[0]!, pay: { ...pay, rateCents: 20_000 } }),
    );
    a.at(at(4), (store) => store.saveHospital({ ...hospital, agency: 'Northstar Locums' }));
    syncAt(5);
    for (const { state } of [a, b]) {
      // The second assignment got no raise, so it shows that the new payer name does arrive.
      expect(state.assignments).toMatchObject([
        { pay: { rateCents: 20_000 } },
        { pay: { payer: 'Northstar Locums' } },
      ]);
    }
  });
});

it('an "Undo" takes back no more than it gives back', () => {
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), prepare);
    syncAt(2);
    // `applyRevertibly` makes the change and returns what takes it back. That function is run
    // later through `at` of the same phone, so it works on that phone's state.
    const undo = a.at(at(3), (store) => applyRevertibly(() => corrects('receipt')(store)));
    b.at(at(4), links);
    a.at(at(5), undo);
    syncAt(6);
    for (const { state } of [a, b]) {
      expect(state).toMatchObject(ofReceipt('receipt', { amountCents: hotel.amountCents }));
      // The undo returns the amount from 1800 to the first one. The link was made on the other
      // phone after the correction, so it stays, with the restored amount.
      expect(state).toMatchObject(shareOf('receipt', { amountCents: hotel.amountCents }));
    }
  });
});

it('an invoice that was paid as mistyped is open again on all phones once it is put right', () => {
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), prepare);
    a.at(at(2), matches('dep'));
    syncAt(3);
    a.at(at(4), (store) => {
      // The match at hour 2 has marked the invoice as paid, and both phones know that mark.
      const [mistyped] = store.assignments[0]!.invoices!;
      store.saveInvoice(assignment.id, withAmount(mistyped!, 120_000, store.deposits));
    });
    // The number is given later than the correction, on a phone that still sees the invoice as
    // paid. Its save must not bring `paidOn` back.
    b.at(at(5), numbers);
    syncAt(6);
    for (const { state } of [a, b]) {
      // The deposit keeps its match of 100,000. Against the corrected 120,000 that leaves 20,000
      // to pay, so the invoice is open.
      expect(state).toMatchObject({ deposits: [ofInvoice('dep'), {}] });
      const [open] = state.assignments[0]!.invoices!;
      expect(open).toMatchObject({ amountCents: 120_000, reference: 'INV-0001' });
      // Asks that the key be gone altogether, as a key with the value `undefined` would still
      // count as a property.
      expect(open).not.toHaveProperty('paidOn');
    }
  });
});

it('an "Undo" of a payment leaves alone what was corrected in the invoice elsewhere', () => {
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), prepare);
    syncAt(2);
    const undo = a.at(at(3), (store) => applyRevertibly(() => matches('dep')(store)));
    // This correction falls between the payment and its undo. The undo may take `paidOn` back, but
    // must not restore the invoice as it was at hour 3.
    b.at(at(4), changesInvoice({ amountCents: 120_000 }));
    a.at(at(5), undo);
    syncAt(6);
    for (const { state } of [a, b]) {
      expect(state.assignments).toMatchObject([{ invoices: [{ amountCents: 120_000 }] }]);
      expect(state.assignments[0]!.invoices![0]).not.toHaveProperty('paidOn');
    }
  });
});

it('a receipt that comes back after its deletion has what was corrected and linked elsewhere', () => {
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), prepare);
    syncAt(2);
    // The correction comes first, so the link made after it already has the amount of 1800.
    a.at(at(3), corrects('receipt'));
    a.at(at(3), links);
    const undo = b.at(at(4), (store) => applyRevertibly(() => store.deleteReceipt('receipt')));
    // Deletion and undo both happen before this phone hears of the correction. What comes back has
    // the old amount but a later time, and must not win by that.
    b.at(at(5), undo);
    syncAt(6);
    for (const { state } of [a, b]) {
      expect(state).toMatchObject(ofReceipt('receipt', { amountCents: 1800 }));
      expect(state).toMatchObject(shareOf('receipt', { amountCents: 1800 }));
    }
  });
});

it('a shift that comes back after its deletion has the overtime that was entered elsewhere', () => {
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), prepare);
    syncAt(2);
    a.at(at(3), entersOvertime);
    const undo = b.at(at(4), (store) => applyRevertibly(() => store.deleteShift('night')));
    // Here the deletion does reach the other phone before it is undone, so the undo has to lift it
    // there too.
    syncAt(5);
    b.at(at(6), undo);
    syncAt(7);
    const back = { end: '2026-03-21T13:00:00.000Z', deletedAt: undefined };
    for (const { state } of [a, b]) {
      const found = state.shifts.find(({ id }) => id === 'night');
      // `toMatchObject` wants the key `deletedAt` to exist even where `undefined` is expected, so
      // it is filled in first. A real deletion time in `found` would replace it and fail, and so
      // would a missing shift, which has no `end`.
      expect({ deletedAt: undefined, ...found }).toMatchObject(back);
    }
  });
});

it('a deletion that was undone stays undone, also when an assignment takes the shift in', () => {
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), prepare);
    syncAt(2);
    const undo = a.at(at(3), (store) => applyRevertibly(() => store.deleteShift('night')));
    // After this sync the other phone holds the deletion of hour 3. It must not return with the
    // next sync, although the shift is saved once more in between.
    syncAt(4);
    a.at(at(5), undo);
    a.at(at(6), takesShiftIn);
    syncAt(7);
    for (const { state } of [a, b]) {
      const found = state.shifts.find(({ id }) => id === 'night');
      expect(found).toMatchObject({ assignmentId: assignment.id });
      expect(found).not.toHaveProperty('deletedAt');
    }
  });
});

describe('a deposit that two phones match to different invoices', () => {
  // Gives pairs of id and payment date in the order of the invoices, with `undefined` for an open
  // one.
  const paidOn = (phone: Phone) =>
    phone.state.assignments[0]!.invoices!.map((one) => [one.id, one.paidOn]);

  it.each([
    ['pays the one that was chosen last', 100_000, undefined, undefined],
    ['pays both where it is enough for both', 200_000, undefined, '2026-03-20'],
    ['leaves a mark that was set by hand', 100_000, '2026-03-18', '2026-03-18'],
  ])('%s', (_what, amountCents, marked, expected) => {
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), (store) => {
        prepare(store);
        store.saveInvoice(assignment.id, { ...invoice, id: 'second' });
        // The amount of the deposit decides the case: 100,000 covers one invoice, and 200,000
        // covers both.
        store.importDeposits([{ ...deposit, id: 'ach', amountCents }]);
      });
      syncAt(2);
      if (marked) {
        // The mark set by hand has the 18th and the deposit the 20th, so the date tells which of
        // the two is left on the invoice.
        a.at(at(3), (store) => store.saveInvoice(assignment.id, { ...invoice, paidOn: marked }));
      }
      a.at(at(3), (store) => store.confirmDeposit('ach', [pays('inv')], false));
      // This choice is an hour later than the other, so 'second' is paid in every case. Only where
      // the money suffices is 'inv' paid from the deposit as well.
      b.at(at(4), (store) => store.confirmDeposit('ach', [pays('second')], false));
      // Saves what this phone had before the sync, with its own match still in it. Reading that
      // backup again at hour 6 must not change the result.
      const early = a.backup();
      syncAt(5);
      for (const phone of [a, b]) {
        phone.sync(at(6), early);
        expect(paidOn(phone)).toEqual([
          ['inv', expected],
          ['second', '2026-03-20'],
        ]);
      }
    });
  });
});

it.each<[string, Act, string]>([
  [
    'another invoice, which the other phone matched it with',
    (store) => {
      // Frees the deposit from 'inv' first, so that the whole amount goes to 'second'.
      store.unmatchDeposit('dep');
      store.confirmDeposit('dep', [pays('second')], false);
    },
    'second',
  ],
  [
    'the same, where the other phone has corrected that since',
    (store) => {
      // Any later edit by the user will do here. It shows that the invoice was still in use after
      // the other phone deleted it.
      const [stored] = store.assignments[0]!.invoices!;
      store.saveInvoice(assignment.id, { ...stored!, dueOn: '2026-04-09' });
    },
    'inv',
  ],
])('a deposit whose invoice is deleted on one phone pays %s', (_which, act, expected) => {
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), (store) => {
      prepare(store);
      store.saveInvoice(assignment.id, { ...invoice, id: 'second' });
    });
    a.at(at(2), matches('dep'));
    syncAt(3);
    // The two cases need opposite orders. The correction comes after the deletion and so keeps
    // 'inv' alive, while the new match comes before it and must outlast the deletion of the
    // invoice that it left.
    const [deletedAt, actedAt] = expected === 'inv' ? [4, 5] : [5, 4];
    a.at(at(deletedAt), (store) => store.deleteInvoice(assignment.id, 'inv'));
    b.at(at(actedAt), act);
    syncAt(6);
    for (const { state } of [a, b]) {
      expect(state.deposits[0]).toMatchObject({ id: 'dep', applications: [pays(expected)] });
    }
  });
});

describe('a week that is signed on one phone', () => {
  const sign: Act = ({ replaceTimesheet, timesheets }) => {
    // An `Act` is handed no hour, so the time is read from the clock.
    const now = new Date().toISOString();
    const signOff = {
      method: 'typed',
      name: 'Ada',
      signedAt: now,
      statement: 'So it is.',
    } as const;
    const times = { updatedAt: now, userEditedAt: now };
    // Replaces the first timesheet of the state passed in, notes included, and stamps it itself
    // with the time of the signature.
    replaceTimesheet({ ...timesheets[0]!, status: 'approved', signOff, ...times });
  };
  // Saves the week from the constant, without a sign-off, as a phone does that still has the
  // draft.
  const note =
    (notes: string): Act =>
    (store) =>
      store.saveTimesheet({ ...week, notes });

  it('stays signed, as it was, when the other one goes on with its draft', () => {
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), prepare);
      syncAt(2);
      // One tap saves what was typed before, and signs.
      a.at(at(3), (store) => {
        note('Gate 4')(store);
        // The state is read again so that the signed week has the note that was saved just before.
        // With the old state it would be signed without it.
        sign(useStore.getState());
      });
      // This note is later than the signature, yet it belongs to a draft. What was signed must not
      // change afterwards, so 'Parking' is dropped.
      b.at(at(4), note('Parking'));
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.timesheets).toMatchObject([{ status: 'approved', signOff: { name: 'Ada' } }]);
        expect(state.timesheets[0]).toHaveProperty('notes', 'Gate 4');
      }
    });
  });

  it('stays open once it is reopened, with what is typed then', () => {
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), prepare);
      a.at(at(1), sign);
      syncAt(2);
      a.at(at(3), ({ replaceTimesheet, timesheets: [signed] }) => {
        // Takes the sign-off out as a key and doesn't just empty it, since the test asks at the
        // end that the property be gone.
        const { signOff: _gone, ...open } = signed!;
        replaceTimesheet({ ...open, status: 'draft', userEditedAt: at(3), updatedAt: at(3) });
      });
      a.at(at(3), note('Overtime'));
      // The other phone saves its signed copy an hour after the week was reopened. Although that
      // is the later edit, it must neither close the week again nor bring its note in.
      b.at(at(4), ({ replaceTimesheet, timesheets: [signed] }) =>
        replaceTimesheet({ ...signed!, notes: 'Old', userEditedAt: at(4), updatedAt: at(4) }),
      );
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.timesheets).toMatchObject([{ status: 'draft', notes: 'Overtime' }]);
        expect(state.timesheets[0]).not.toHaveProperty('signOff');
      }
    });
  });
});

it('three phones that edit three parts of a receipt end alike, in every order of syncs', () => {
  const acts: readonly Act[] = [
    corrects('receipt'),
    links,
    (store) => store.setReimbursement(['receipt'], 'reimbursed'),
  ];
  // Lists the six orders of three phones. The indexes add up to 3, so the last one follows from
  // the other two: 0 and 2 leave 3 - 0 - 2 = 1.
  const orders = [0, 1, 2].flatMap((first) =>
    [0, 1, 2].filter((next) => next !== first).map((next) => [first, next, 3 - first - next]),
  );
  const ends = orders.map((order) => {
    const phones = acts.map(() => new Phone());
    phones[0]!.at(at(1), prepare);
    const all = phones[0]!.backup();
    // The other phones start from the backup of the first, so all three share the same records and
    // ids before they act.
    phones.slice(1).forEach((phone) => phone.sync(at(2), all));
    // The acts fall at hours 3, 4 and 5, whatever the order of the syncs, so that the order is the
    // one thing that differs between runs.
    phones.forEach((phone, i) => phone.at(at(3 + i), acts[i]!));
    // One round already carries each edit to all phones, because a backup includes what its phone
    // has just taken in. The further rounds show that the result holds when the same data goes
    // round again.
    for (let round = 0; round < 3; round += 1) {
      for (const from of order) {
        const backup = phones[from]!.backup();
        for (const to of order) if (to !== from) phones[to]!.sync(at(7), backup);
      }
    }
    // Compares amounts, ids of receipts and states of reimbursement. Timestamps and the ids of
    // shares are left out.
    const [first, ...others] = phones.map(({ state: { allocations, receipts } }) => ({
      allocations: allocations.map(({ amountCents, receiptId }) => [receiptId, amountCents]),
      receipts: receipts.map(({ amountCents, id, reimbursement }) => [
        id,
        amountCents,
        reimbursement,
      ]),
    }));
    for (const other of others) expect(other).toEqual(first);
    return first;
  });
  // The phones of one run were compared above. This compares the runs with each other.
  for (const end of ends) expect(end).toEqual(ends[0]);
  expect(ends[0]!.receipts).toContainEqual(['receipt', 1800, 'reimbursed']);
  expect(ends[0]!.allocations).toContainEqual(['receipt', 1800]);
});

describe('tax settings', () => {
  // Merges the given figures into one record for 2026, so `years(premiums, hsa)` is a year with
  // both, and `years(hsa)` is one without premiums.
  const years = (...own: object[]) => ({ adjustments: { 2026: Object.assign({}, ...own) } });
  const [premiums, hsa] = [{ seHealthPremiumsCents: 960_000 }, { hsaContributionsCents: 400_000 }];

  const SET: readonly [string, Act, string, Act, object][] = [
    [
      'health premiums of a year',
      (store) => store.setTaxOptions(years(premiums)),
      'its HSA contributions',
      (store) => store.setTaxOptions(years(hsa)),
      { taxOptions: years(premiums, hsa) },
    ],
    [
      'how the meals of a year count',
      (store) => store.setTaxOptions({ mealMethodByYear: { 2026: 'per_diem' } }),
      'those of another, and an exchange rate',
      (store) =>
        store.setTaxOptions({
          mealMethodByYear: { 2025: 'actual' },
          usdRatesByYear: { 2026: { EUR: 1.1 } },
        }),
      {
        taxOptions: {
          mealMethodByYear: { 2025: 'actual', 2026: 'per_diem' },
          usdRatesByYear: { 2026: { EUR: 1.1 } },
        },
      },
    ],
    [
      'the answer to one question',
      (store) => store.answerTaxHomeQuestion('returns_home', 'yes'),
      'that to another, and a document on file',
      (store) => {
        // Answers and evidence are separate parts of the tax home record, and the other phone
        // touches just one of them.
        store.answerTaxHomeQuestion('kept_home_ties', 'no');
        store.setEvidenceOnFile('utilities', true);
      },
      {
        taxHomeRecord: {
          answers: { returns_home: 'yes', kept_home_ties: 'no' },
          evidence: { utilities: { onFile: true } },
        },
      },
    ],
    [
      'the wages of a year',
      (store) =>
        store.setRetirementInputs({ figuresByYear: { 2026: { w2SocialSecurityWagesCents: 5 } } }),
      'the rate of all years',
      (store) => store.setRetirementInputs({ marginalRatePercent: 24 }),
      { retirementInputs: { marginalRatePercent: 24, figuresByYear: { 2026: {} } } },
    ],
  ];

  it.each(SET)('hold %s, whatever another phone sets', (_one, first, _other, second, expected) => {
    for (const [firstAt, secondAt] of [
      [3, 4],
      [4, 3],
    ] as const) {
      inBothOrders((syncAt, a, b) => {
        // Both phones start with a tax setting in common, so the later ones are merged into
        // existing options.
        a.at(at(1), (store) => store.setTaxOptions({ dotHoursOfService: true }));
        syncAt(2);
        a.at(at(firstAt), first);
        b.at(at(secondAt), second);
        syncAt(5);
        for (const { state } of [a, b]) expect(state).toMatchObject(expected);
      });
    }
  });

  it('that were cleared last stay cleared, whatever the other phone still has', () => {
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), (store) => {
        store.setTaxOptions(years(premiums, hsa));
        store.answerTaxHomeQuestion('returns_home', 'yes');
      });
      syncAt(2);
      a.at(at(3), (store) => {
        // Passing the year without its premiums clears them, as does answering a question without
        // an answer below. Both are edits in their own right and have to be carried over.
        store.setTaxOptions(years(hsa));
        store.answerTaxHomeQuestion('returns_home');
      });
      b.at(at(4), (store) => {
        // The premiums are passed again only because this phone still has them, while the HSA
        // amount really changes to 1. So the later save wins for the HSA amount and must not
        // revive the premiums.
        store.setTaxOptions(years(premiums, { hsaContributionsCents: 1 }));
        store.answerTaxHomeQuestion('kept_home_ties', 'no');
      });
      syncAt(5);
      for (const { taxHomeRecord, taxOptions } of [a.state, b.state]) {
        expect(taxOptions.adjustments).toEqual({ 2026: { hsaContributionsCents: 1 } });
        expect(taxHomeRecord.answers).toEqual({ kept_home_ties: 'no' });
      }
    });
  });
});

it('what a phone that isn’t updated yet changes is the last word on all of it', () => {
  for (const isOlderFirst of [true, false]) {
    const [older, phone] = [new OlderPhone(), new Phone()];
    // These two phones don't come from `inBothOrders`, so the two orders of the sync are made by
    // the loop here.
    const syncAt = (hour: number) =>
      isOlderFirst ? sync(hour, older, phone) : sync(hour, phone, older);
    older.at(at(1), prepare);
    syncAt(2);
    phone.at(at(3), (store) => {
      corrects('receipt')(store);
      store.answerTaxHomeQuestion('returns_home', 'yes');
      store.answerTaxHomeQuestion('kept_home_ties', 'yes');
    });
    // The older phone learns of the 1800 and of both answers here, so its later save includes
    // them.
    syncAt(4);
    phone.at(at(5), (store) => {
      store.setReimbursement(['receipt'], 'submitted');
      // Clears an answer that the older phone still has. That phone's edit an hour later counts
      // for the whole record, so the 'yes' comes back and this clearing is lost.
      store.answerTaxHomeQuestion('returns_home');
    });
    older.at(at(6), (store) => {
      store.setReimbursement(['receipt'], 'reimbursed');
      store.answerTaxHomeQuestion('kept_home_ties', 'no');
    });
    syncAt(7);
    for (const { state } of [older, phone]) {
      // The amount stays 1800 because the older phone had it since hour 4. The 'reimbursed' of
      // hour 6 replaces the 'submitted' of hour 5.
      expect(state).toMatchObject(
        ofReceipt('receipt', { amountCents: 1800, reimbursement: 'reimbursed' }),
      );
      expect(state.taxHomeRecord.answers).toEqual({ returns_home: 'yes', kept_home_ties: 'no' });
      // The two receipts of `prepare` are still two, so the exchange with the older phone has
      // copied neither.
      expect(state.receipts).toHaveLength(2);
    }
  }
});
