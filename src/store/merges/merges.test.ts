import { describe, expect, it, test } from 'vitest';
import { possibleIncome } from '@/domain/billing/deposits';
import { isStanding } from '@/domain/calendar/event-links';
import { blockOf, eventOf } from '@/domain/calendar/test-world/records';
import { usdRateFor } from '@/domain/money/exchange-rates';
import { fullAllocation } from '@/domain/receipts/matching/splits';
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { CardTransaction } from '@/domain/records/card-transaction';
import type { ReimbursementRules } from '@/domain/records/receipt-category';
import type { Shift } from '@/domain/records/shift';
import { applyRevertibly } from '../edits/revert';
import { useStore } from '../store';
import { startFresh } from '../test-store';
import { Phone } from '../test-world/phone';

startFresh();

/** The hours of one day in March. */
const at = (hour: number, day = 2) => new Date(Date.UTC(2026, 2, day, hour)).toISOString();

const hotel = {
  merchant: 'Harbour Inn',
  amountCents: 18_000,
  date: '2026-03-01',
  category: 'lodging',
  source: 'manual',
} as const;
const block = {
  hospitalId: 'h1',
  title: 'March block',
  startDate: '2026-03-01',
  endDate: '2026-03-31',
  status: 'active',
} as const;
const night = {
  title: 'ED night',
  start: '2026-03-20T23:00:00.000Z',
  end: '2026-03-21T11:00:00.000Z',
  source: 'manual',
} as const;

/** Syncs two phones until both have heard of all, whichever begins. */
function sync(hour: number, ...phones: [Phone, Phone]): void {
  const [first, second] = phones;
  first.sync(at(hour), second.backup());
  second.sync(at(hour), first.backup());
  const settled = first.state;
  first.sync(at(hour), second.backup());
  expect(first.state, 'The second sync brings no news.').toBe(settled);
}

/** Plays it twice: whichever phone syncs first, both end with the same. */
function inBothOrders(play: (sync: (hour: number) => void, a: Phone, b: Phone) => void): void {
  for (const isSwapped of [false, true]) {
    const [a, b] = [new Phone(), new Phone()];
    play((hour) => (isSwapped ? sync(hour, b, a) : sync(hour, a, b)), a, b);
  }
}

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
  const patch = { newCandidates: [], updatedCandidates: [], updatedShifts: [], notices: [] };
  inBothOrders((syncAt, a, b) => {
    a.at(at(1), (store) =>
      store.applySyncResult({ ...patch, autoAddedShifts: [accepted] }, store.calendar),
    );
    syncAt(2);
    a.at(at(3), (store) => store.saveShift({ ...accepted, notes: 'Two hours of overtime' }));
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
    b.at(at(4), (store) => store.saveAssignment({ ...block, id, title: 'Renamed' }));
    syncAt(5);
    for (const { state } of [a, b]) {
      const [assignment, ...copies] = state.assignments;
      expect(copies).toEqual([]);
      expect(assignment).toMatchObject({ title: 'Renamed' });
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
    b.at(at(4), (store) => store.saveShift({ ...night, ...place, id: ids[0], notes: 'Gate 4' }));
    syncAt(5);
    for (const { state } of [a, b]) {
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
    a.at(at(3), (store) => store.deleteShift(left));
    b.at(at(4), (store) => store.saveAssignment({ ...block, id, title: 'Renamed' }));
    syncAt(5);
    for (const { state } of [a, b]) {
      expect(state.assignments).toMatchObject([{ title: 'Renamed' }]);
      expect(state.shifts.filter(isStanding)).toMatchObject([{ assignmentId: id }]);
    }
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
  const backup = a.backup();
  b.at(at(5), (store) => store.setAssignmentStatus(id, 'submitted'));
  a.at(at(6), (store) => store.saveHospital({ id: hospital, name: 'Mercy East' }));
  b.sync(at(7), backup);
  sync(8, a, b);
  for (const { state } of [a, b]) expect(state.shifts).toMatchObject([place]);
});

test('a shift that was added to an assignment deleted elsewhere can join another one', () => {
  inBothOrders((syncAt, a, b) => {
    const id = a.at(at(1), (store) => store.saveAssignment(block));
    syncAt(2);
    a.at(at(3), (store) => store.deleteAssignment(id));
    const place = { assignmentId: id, hospitalId: block.hospitalId };
    b.at(at(4), (store) => store.saveShift({ ...night, ...place }));
    syncAt(5);
    const next = a.at(at(6), (store) => store.saveAssignment({ ...block, title: 'Anew' }));
    expect(a.state.shifts).toMatchObject([{ assignmentId: next }]);
  });
});

test('an offer accepted on two phones is one assignment, also once it is edited elsewhere', () => {
  const offer = {
    facility: 'Harbour Hospital',
    rateCents: 25_000,
    unit: 'hour',
    startDate: '2026-04-01',
    endDate: '2026-04-10',
    shiftCount: 3,
    shiftHours: 12,
    shiftStartTime: '07:00',
    covered: { travel: true, lodging: true, rentalCar: false, malpractice: true },
    travelMode: 'fly',
  } as const;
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
    for (const phone of [a, b]) phone.at(at(8), (store) => store.acceptOffer(other));
    syncAt(9);
    expect(a.state.hospitals).toHaveLength(2);
    expect(a.state.assignments).toHaveLength(2);
    expect(a.state.shifts).toHaveLength(6);
  });
});

describe('a receipt', () => {
  const share = (shiftId: string) => [{ shiftId, amountCents: hotel.amountCents }];

  it('that both phones linked is claimed once', () => {
    inBothOrders((syncAt, a, b) => {
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      const shifts = a.at(at(1), (store) => [store.saveShift(night), store.saveShift(night)]);
      syncAt(2);
      a.at(at(3), (store) => store.setAllocations(id, share(shifts[0]!)));
      b.at(at(4), (store) => store.setAllocations(id, share(shifts[1]!)));
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.allocations).toMatchObject(share(shifts[1]!));
      }
      // Even when the two were linked at one moment.
      a.at(at(6), (store) => store.setAllocations(id, share(shifts[0]!)));
      b.at(at(6), (store) => store.setAllocations(id, share(shifts[1]!)));
      syncAt(7);
      expect(a.state.allocations).toHaveLength(1);
      expect(b.state.allocations).toEqual(a.state.allocations);
    });
  });

  it('that was linked anew elsewhere is claimed once, also after an "Undo"', () => {
    inBothOrders((syncAt, a, b) => {
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      const shifts = a.at(at(1), (store) => [store.saveShift(night), store.saveShift(night)]);
      a.at(at(1), (store) => store.setAllocations(id, share(shifts[0]!)));
      const undo = a.at(at(2), (store) => applyRevertibly(() => store.deleteShift(shifts[0]!)));
      syncAt(3);
      b.at(at(4), (store) => store.setAllocations(id, share(shifts[1]!)));
      syncAt(5);
      a.at(at(6), undo);
      expect(a.state.shifts.filter(isStanding)).toHaveLength(2);
      expect(a.state.allocations).toMatchObject(share(shifts[1]!));
      syncAt(7);
      expect(b.state.allocations).toMatchObject(share(shifts[1]!));
    });
  });

  it('says the same everywhere of a share that an "Undo" brought back', () => {
    const [phone, other] = [new Phone(), new Phone()];
    const id = phone.at(at(1), (store) => store.saveReceipt(hotel));
    const shiftId = phone.at(at(1), (store) => store.saveShift(night));
    phone.at(at(1), (store) => store.setAllocations(id, share(shiftId)));
    const before = phone.backup();
    phone.at(at(3), phone.at(at(2), (store) => applyRevertibly(() => store.deleteShift(shiftId))));
    for (const backup of [before, phone.backup()]) other.sync(at(4), backup);
    expect(other.state.allocations).toEqual(phone.state.allocations);
  });

  it('linked to a shift that was deleted elsewhere looks for another one', () => {
    inBothOrders((syncAt, a, b) => {
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      const shiftId = a.at(at(1), (store) => store.saveShift(night));
      syncAt(2);
      a.at(at(3), (store) => store.deleteShift(shiftId));
      b.at(at(4), (store) => store.setAllocations(id, share(shiftId)));
      syncAt(5);
      expect([a.state.allocations, b.state.allocations]).toEqual([[], []]);
    });
  });

  it('that two payers share is claimed from each once, whatever else both phones change', () => {
    inBothOrders((syncAt, a, b) => {
      const [elm, cedar] = a.at(at(1), (store) =>
        ['elm', 'cedar'].map((title) => store.saveAssignment({ ...block, title })),
      );
      const shifts = a.at(at(1), (store) =>
        [elm, cedar].map((assignmentId) => store.saveShift({ ...night, assignmentId })),
      );
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      a.at(at(1), (store) => store.setAllocations(id, fullAllocation(hotel, shifts)));
      syncAt(2);
      const expectStates = (...states: string[]) => {
        for (const { state } of [a, b]) {
          const shares = state.allocations.map((one) => [one.shiftId, one.reimbursement]);
          expect(new Map(shares as [string, string][])).toEqual(
            new Map(shifts.map((shiftId, i) => [shiftId, states[i]])),
          );
          expect(state.receipts).toMatchObject([
            { merchant: 'Corrected', reimbursement: states.includes('none') ? 'none' : states[1] },
          ]);
        }
      };
      a.at(at(3), (store) => store.setAssignmentStatus(elm!, 'submitted'));
      const corrected = { ...hotel, id, merchant: 'Corrected', amountCents: 19_000 };
      b.at(at(4), (store) => store.saveReceipt(corrected));
      b.at(at(4), (store) => store.saveAssignment({ ...block, title: 'Elm, March', id: elm! }));
      syncAt(5);
      expect(b.state.assignments[0]).toMatchObject({ title: 'Elm, March', status: 'submitted' });
      expect(b.state.assignments).toEqual(a.state.assignments);
      expectStates('submitted', 'none');

      a.at(at(6), (store) => store.setAssignmentStatus(elm!, 'closed'));
      b.at(at(7), (store) => store.setAssignmentStatus(cedar!, 'submitted'));
      syncAt(8);
      expectStates('reimbursed', 'submitted');
      b.at(at(9), (store) => store.setAssignmentStatus(elm!, 'submitted'));
      syncAt(10);
      expectStates('submitted', 'submitted');
    });
  });

  it('is filed on both phones by the rules that its assignment got on one', () => {
    inBothOrders((syncAt, a, b) => {
      const assignmentId = a.at(at(1), (store) => store.saveAssignment(block));
      const shiftId = a.at(at(1), (store) => store.saveShift({ ...night, assignmentId }));
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      a.at(at(1), (store) => store.setAllocations(id, share(shiftId)));
      syncAt(2);
      const payNothing = { reimbursableCategories: [], taxDeductibleCategories: [] };
      const rule = (time: string, rules: ReimbursementRules) =>
        a.at(time, (store) => store.saveAssignment({ ...block, id: assignmentId, rules }));
      const expectClass = (classification: string) => {
        for (const { state } of [a, b]) expect(state.receipts).toMatchObject([{ classification }]);
      };
      rule(at(3), payNothing);
      syncAt(4);
      expectClass('personal');
      rule(at(5), { ...payNothing, reimbursableCategories: ['lodging'] });
      b.at(at(6), (store) => store.saveReceipt({ ...hotel, id, merchant: 'Corrected' }));
      syncAt(7);
      expectClass('reimbursable');
    });
  });

  const field = { value: null, confidence: 0 };
  const draft = {
    id: 'draft_1',
    source: 'email',
    fields: { merchant: field, amountCents: field, taxCents: field, date: field, category: field },
    rawText: '',
    receivedAt: at(1),
  } as const;

  it('whose photo was read on one phone needs no reading on the other', () => {
    inBothOrders((syncAt, a, b) => {
      const photo = { ...draft, source: 'camera', pendingOcr: true } as const;
      a.at(at(1), (store) => store.addDrafts([photo]));
      syncAt(2);
      a.at(at(3), (store) => store.updateDraft({ ...photo, pendingOcr: false, rawText: 'INN' }));
      syncAt(4);
      expect(b.state.drafts).toMatchObject([{ pendingOcr: false, rawText: 'INN' }]);
      expect(a.state.drafts).toEqual(b.state.drafts);
    });
  });

  it('made on both phones from one forwarded draft is one receipt', () => {
    inBothOrders((syncAt, a, b) => {
      for (const phone of [a, b]) {
        phone.at(at(2), (store) => store.addDrafts([draft]));
        phone.at(at(3), (store) => store.saveReceipt({ ...hotel, draftId: draft.id }));
      }
      syncAt(4);
      for (const { state } of [a, b]) {
        expect(state.receipts).toHaveLength(1);
        expect(state.drafts).toEqual([]);
      }
    });
  });
});

test('a phone whose clock is behind can change and delete what a faster one saved', () => {
  inBothOrders((syncAt, a, b) => {
    const ids = a.at(at(12), (store) => [store.saveReceipt(hotel), store.saveReceipt(hotel)]);
    syncAt(9);
    b.at(at(10), (store) => store.saveReceipt({ ...hotel, id: ids[0], merchant: 'Corrected' }));
    b.at(at(10), (store) => store.deleteReceipt(ids[1]!));
    syncAt(11);
    for (const { state } of [a, b]) {
      expect(state.receipts).toMatchObject([{ id: ids[0], merchant: 'Corrected' }]);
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
  expect(a.state.deletedRecords.receipts).toEqual([]);
  a.restore(at(4, 150), old);
  expect(a.state.receipts).toEqual([]);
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
    a.at(at(5), (store) => store.deleteTrip(id));
    syncAt(6);
    expect(a.state.trips).toMatchObject([{ id: expect.stringContaining(`${id}~`) }]);
    expect(b.state.trips).toEqual(a.state.trips);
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
      b.at(at(4), (store) => store.setTaxOptions({ usdRatesByYear: { 2025: { CAD: 0.7 } } }));
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.taxOptions).toMatchObject({
          usdRatesByYear: { 2025: { CAD: 0.7, EUR: 0 } },
          adjustments: { 2025: { hsaCatchUp: true } },
        });
        expect(usdRateFor('EUR', 2025, state.taxOptions)).toBeUndefined();
      }
    });
  });

  it('never take back an exchange rate that was corrected since', () => {
    inBothOrders((syncAt, a, b) => {
      const rate = (eur: number) => ({ usdRatesByYear: { 2025: { EUR: eur } } });
      a.at(at(1), (store) => store.setTaxOptions(rate(11)));
      const early = a.backup();
      a.at(at(2), (store) => store.setTaxOptions(rate(1.1)));
      b.at(at(3), (store) => store.setTaxOptions({ dotHoursOfService: true }));
      b.sync(at(4), early);
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.taxOptions).toMatchObject({ ...rate(1.1), dotHoursOfService: true });
      }
    });
  });

  it('of the first steps give way to what a restore brings', () => {
    const [a, b] = [new Phone(), new Phone()];
    a.at(at(1), (store) => store.setFilterRules({ includeKeywords: ['locum'] }));
    b.at(at(5), (store) => store.presetFilterRules({ includeKeywords: ['shift'] }));
    b.restore(at(6), a.backup());
    expect(b.state.filterRules.includeKeywords).toEqual(['locum']);
  });
});

describe('phones that read calendars', () => {
  const phoneCalendar = { provider: 'device', calendarId: '1' } as const;
  const event = (externalId: string, day: number, title: string, hour = 7) =>
    eventOf({ ...phoneCalendar, externalId, title, start: at(hour, day), end: at(hour + 12, day) });
  const accept = (phone: Phone, time: string) =>
    phone.at(time, (store) => {
      const { candidates } = store;
      store.acceptCandidates(candidates.filter(waits).map(({ id }) => id));
    });
  const waits = ({ status }: CandidateShift) => status === 'pending';

  it('of their own keep each shift at its own event', () => {
    inBothOrders((syncAt, a, b) => {
      const [shown, shownOnB] = [event('42', 20, 'ED Mercy'), event('17', 20, 'ED Mercy')];
      const dentist = event('42', 22, 'Dentist');
      a.read(at(1), phoneCalendar, [shown]);
      accept(a, at(2));
      b.read(at(3), phoneCalendar, [dentist, shownOnB]);
      syncAt(4);
      // Nothing is offered a second time, on whichever phone.
      expect(b.state.candidates.filter(waits)).toMatchObject([{ event: { title: 'Dentist' } }]);

      b.read(at(5), phoneCalendar, [dentist, shownOnB]);
      expect(b.state.shifts).toMatchObject([{ title: 'ED Mercy', externalId: '17' }]);
      const moved = { ...event('17', 21, 'ED Mercy'), updated: at(6) };
      b.read(at(6), phoneCalendar, [dentist, moved]);
      expect(b.state.shifts).toMatchObject([{ start: at(7, 21) }]);
      syncAt(7);
      expect(a.state.shifts).toMatchObject([{ start: at(7, 21), externalId: '42' }]);
      expect(b.state.shifts).toMatchObject([{ start: at(7, 21), externalId: '17' }]);
    });
  });

  it('call off a shift that an "Undo" brings back after its event has gone', () => {
    const phone = new Phone();
    const others = [event('1', 22, 'ED'), event('2', 23, 'ED'), event('3', 24, 'ED')];
    phone.read(at(1), phoneCalendar, [event('off', 20, 'ED'), ...others]);
    accept(phone, at(2));
    const { id } = phone.state.shifts.find(({ start }) => start === at(7, 20))!;
    const undo = phone.at(at(3), (store) => applyRevertibly(() => store.deleteShift(id)));
    phone.read(at(4), phoneCalendar, others);
    phone.at(at(5), undo);
    phone.read(at(6), phoneCalendar, others);
    expect(phone.state.changedShiftIds).toEqual([id]);
    expect(phone.state.shifts.filter(isStanding)).toHaveLength(3);
  });

  it('make one assignment of a block that both have found', () => {
    const found: AssignmentSuggestion = {
      id: 'found',
      event: blockOf('2026-03-09', '2026-03-14'),
      reasons: [],
      status: 'pending',
      discoveredAt: at(1),
    };
    inBothOrders((syncAt, a, b) => {
      for (const phone of [a, b]) {
        phone.at(at(1), () => useStore.setState({ assignmentSuggestions: [found] }));
      }
      const id = a.at(at(2), (store) => store.createAssignmentFromSuggestion('found', 'h1'));
      syncAt(3);
      expect(b.state.assignments).toMatchObject([{ id }]);
      expect(b.state.assignmentSuggestions).toMatchObject([{ status: 'accepted', assignmentId: id }]);
    });
  });

  it('both ask about a shift that one of them saw called off, until it is removed', () => {
    inBothOrders((syncAt, a, b) => {
      const others = [event('1', 22, 'ED'), event('2', 23, 'ED'), event('3', 24, 'ED')];
      a.read(at(1), phoneCalendar, [event('off', 20, 'ED'), ...others]);
      accept(a, at(2));
      syncAt(3);
      a.read(at(4), phoneCalendar, others);
      const [off] = a.state.changedShiftIds;
      syncAt(5);
      expect([off]).toEqual(b.state.changedShiftIds);
      b.at(at(6), (store) => store.deleteShift(off!));
      syncAt(7);
      expect(a.state.changedShiftIds).toEqual([]);
    });
  });

  it('take the notes of a restored shift, though it was accepted here before', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = eventOf({ externalId: 'e1', start: at(7, 20), end: at(19, 20) });
    const [old, fresh] = [new Phone(), new Phone()];
    old.read(at(1), calendar, [shown]);
    accept(old, at(2));
    old.at(at(3), (store) => store.saveShift({ ...store.shifts[0]!, notes: 'Gate 4' }));
    fresh.read(at(5), calendar, [shown]);
    accept(fresh, at(6));
    fresh.restore(at(7), old.backup());
    expect(fresh.state.shifts).toMatchObject([{ notes: 'Gate 4' }]);
  });

  it('move and cancel once more what a note from another phone took back', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = (id: string, day: number) =>
      eventOf({ externalId: id, start: at(7, day), end: at(19, day) });
    inBothOrders((syncAt, a, b) => {
      a.read(at(1), calendar, [shown('moved', 20), shown('off', 22), shown('other', 24)]);
      accept(a, at(1));
      syncAt(2);
      const now = [{ ...shown('moved', 21), updated: at(3) }, shown('other', 24)];
      a.read(at(3), calendar, now);
      b.at(at(4), (store) => {
        for (const shift of store.shifts) store.saveShift({ ...shift, notes: 'Gate 4' });
      });
      syncAt(5);
      a.read(at(6), calendar, now);
      const [moved, off, other] = a.state.shifts;
      expect(moved).toMatchObject({ start: at(7, 21), notes: 'Gate 4' });
      expect(off).toMatchObject({ sourceState: 'cancelled', notes: 'Gate 4' });
      expect(other).toMatchObject({ start: at(7, 24), notes: 'Gate 4' });
      expect(other?.sourceState).not.toBe('cancelled');
      syncAt(7);
      expect(b.state.shifts).toEqual(a.state.shifts);
    });
  });
});
