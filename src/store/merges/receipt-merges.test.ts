/*
 * Checks what becomes of a receipt, its shares and its class when two phones change them apart and
 * then exchange what they know. A change goes through `phone.at(time, ...)`, which runs a callback
 * on that phone's store at a stated moment, so the hours in a test decide which edit counts as the
 * later one. A sync then brings the phones together, and the expectations read `state` on both,
 * since agreeing matters as much as the right value. The edits between two syncs are the ones that
 * the other phone has not heard of, so moving a `syncAt` changes what a test proves.
 */
import { describe, expect, it } from 'vitest';
import { isStanding } from '@/domain/calendar/event-links';
import { fullAllocation } from '@/domain/receipts/matching/splits';
import type { ReimbursementRules } from '@/domain/records/receipt-category';
import { applyRevertibly } from '../edits/revert';
import { hotel, startFresh } from '../test-store';
import { Phone } from '../test-world/phone';
import { at, block, inBothOrders, night } from '../test-world/two-phones';

startFresh();

describe('a receipt', () => {
  // One share that takes the whole amount of the hotel. Two of these on one receipt would claim
  // its money twice, which is what several tests below rule out.
  const share = (shiftId: string) => [{ shiftId, amountCents: hotel.amountCents }];

  it('that both phones linked is claimed once', () => {
    inBothOrders((syncAt, a, b) => {
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      const shifts = a.at(at(1), (store) => [store.saveShift(night), store.saveShift(night)]);
      syncAt(2);
      // Neither phone knows of the other's link until the sync at 5. The link made at 4 is the
      // later one, so the share of `shifts[1]` has to replace that of `shifts[0]` on both.
      a.at(at(3), (store) => store.setAllocations(id, share(shifts[0]!)));
      b.at(at(4), (store) => store.setAllocations(id, share(shifts[1]!)));
      syncAt(5);
      for (const { state } of [a, b]) {
        // `toMatchObject` wants arrays of equal length, so this also fails if the share of the
        // other shift is still there.
        expect(state.allocations).toMatchObject(share(shifts[1]!));
      }
      // Even when the two were linked at one moment.
      a.at(at(6), (store) => store.setAllocations(id, share(shifts[0]!)));
      // Both links carry the moment 6, so time can't decide. Which shift wins is left open: the
      // test asks only for one share, and for the same one on both phones.
      b.at(at(6), (store) => store.setAllocations(id, share(shifts[1]!)));
      syncAt(7);
      expect(a.state.allocations).toHaveLength(1);
      expect(b.state.allocations).toEqual(a.state.allocations);
    });
  });

  it('of one charge of a statement is one, although both phones entered it', () => {
    inBothOrders((syncAt, a, b) => {
      // The shared `transactionId` is what ties the two entries together. Each phone saves without
      // passing an id, so the receipts can't be matched by that.
      const charged = { ...hotel, transactionId: 'txn_hotel' };
      const shiftId = a.at(at(1), (store) => store.saveShift(night));
      syncAt(2);
      // There is no sync between 3 and 4, so each phone ends up with its own receipt and its own
      // share of the same shift. Both pairs have to shrink to one.
      for (const [phone, hour] of [[a, 3] as const, [b, 4] as const]) {
        const id = phone.at(at(hour), (store) => store.saveReceipt(charged));
        phone.at(at(hour), (store) => store.setAllocations(id, share(shiftId)));
      }
      syncAt(5);
      // Read only after the sync, because the test does not settle which of the two entries lends
      // its id to the receipt that remains. Both phones must show the same one.
      const id = a.state.receipts[0]!.id;
      for (const { state } of [a, b]) {
        expect(state.receipts).toMatchObject([{ id, amountCents: hotel.amountCents }]);
        expect(state.allocations).toMatchObject(share(shiftId));
      }
      // Deleted by mistake, and entered again.
      a.at(at(6), (store) => store.deleteReceipt(id));
      // Saved at 7, after the deletion at 6. The deletion must not swallow a later entry merely
      // because it names the same charge.
      a.at(at(7), (store) => store.saveReceipt({ ...charged, merchant: 'Again' }));
      syncAt(8);
      for (const { state } of [a, b]) expect(state.receipts).toMatchObject([{ merchant: 'Again' }]);
      // A second one of the same charge takes the place of none.
      a.at(at(9), (store) => store.saveReceipt(charged));
      // No sync comes before this check: one phone that enters a charge twice keeps both receipts.
      // Entries are joined when they come from two phones, not when one phone saves them.
      expect(a.state.receipts).toHaveLength(2);
    });
  });

  it('of one charge keeps the photo, the shift and the money that only one phone knows of', () => {
    inBothOrders((syncAt, a, b) => {
      const charged = { ...hotel, transactionId: 'txn_hotel' };
      const shiftId = a.at(at(1), (store) => store.saveShift(night));
      syncAt(2);
      // Details that only the first phone has. The second enters the same charge at 5 without
      // them, so a merge that simply took the later entry whole would lose the photo, the notes,
      // the link and the reimbursement.
      const told = { imageUri: 'photo:1', notes: 'Two nights' };
      const id = a.at(at(3), (store) => store.saveReceipt({ ...charged, ...told }));
      a.at(at(3), (store) => store.setAllocations(id, share(shiftId)));
      a.at(at(4), (store) => store.setReimbursement([id], 'reimbursed'));
      b.at(at(5), (store) => store.saveReceipt(charged));
      syncAt(6);
      for (const { state } of [a, b]) {
        expect(state.receipts).toMatchObject([{ ...told, reimbursement: 'reimbursed' }]);
        expect(state.allocations).toMatchObject(share(shiftId));
      }
      // One that is entered after it was deleted has none of that.
      a.at(at(7), (store) => store.deleteReceipt(id));
      // The new entry starts bare: what the deleted receipt of this charge had gathered must not
      // flow into it.
      a.at(at(8), (store) => store.saveReceipt(charged));
      syncAt(9);
      for (const { state } of [a, b]) {
        expect(state.receipts).toHaveLength(1);
        // Absence needs a check of its own, as `toMatchObject` passes over properties that it was
        // not told about.
        expect(state.receipts[0]).not.toHaveProperty('imageUri');
      }
    });
  });

  it('that was linked anew elsewhere is claimed once, also after an "Undo"', () => {
    inBothOrders((syncAt, a, b) => {
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      const shifts = a.at(at(1), (store) => [store.saveShift(night), store.saveShift(night)]);
      a.at(at(1), (store) => store.setAllocations(id, share(shifts[0]!)));
      // `applyRevertibly` hands back a function that takes the deletion back. It is kept here and
      // run at 6, after the other phone has given the receipt to `shifts[1]`.
      const undo = a.at(at(2), (store) => applyRevertibly(() => store.deleteShift(shifts[0]!)));
      syncAt(3);
      b.at(at(4), (store) => store.setAllocations(id, share(shifts[1]!)));
      syncAt(5);
      a.at(at(6), undo);
      // Shows that the first shift really is back. Without this, a single share below could just
      // mean that there was no shift for a second one.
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
    // The inner call is an argument and so runs first: the shift is deleted at 2, and the function
    // that this returns is run at 3.
    phone.at(
      at(3),
      phone.at(at(2), (store) => applyRevertibly(() => store.deleteShift(shiftId))),
    );
    // The other phone first learns the state before the deletion, then the one after the "Undo".
    // Nothing flows back to `phone`, so the two must agree without its help.
    for (const backup of [before, phone.backup()]) other.sync(at(4), backup);
    expect(other.state.allocations).toEqual(phone.state.allocations);
  });

  it('claimed on one phone and corrected on the other is both after one sync', () => {
    inBothOrders((syncAt, a, b) => {
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      const shiftId = a.at(at(1), (store) => store.saveShift(night));
      a.at(at(1), (store) => store.setAllocations(id, share(shiftId)));
      syncAt(2);
      a.at(at(3), (store) => store.setReimbursement([id], 'submitted'));
      // Passing `id` corrects the receipt that exists instead of adding one. This phone has not
      // heard of the claim made at 3, and its later save must not wipe it out.
      b.at(at(4), (store) => store.saveReceipt({ ...hotel, id, merchant: 'Corrected' }));
      syncAt(5);
      for (const { state } of [a, b]) {
        expect(state.receipts).toMatchObject([
          { merchant: 'Corrected', reimbursement: 'submitted' },
        ]);
      }
    });
  });

  it('linked to a shift that was deleted elsewhere looks for another one', () => {
    inBothOrders((syncAt, a, b) => {
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      const shiftId = a.at(at(1), (store) => store.saveShift(night));
      syncAt(2);
      a.at(at(3), (store) => store.deleteShift(shiftId));
      // The link is later than the deletion at 3, but being later does not help it: the shift is
      // gone, so the share goes too and the receipt is free again on both phones.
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
      // Takes one state for each shift, in the order of `shifts`: elm, then cedar. The shares are
      // compared as a map, so their order in the store does not matter.
      const expectStates = (...states: string[]) => {
        for (const { state } of [a, b]) {
          const shares = state.allocations.map((one) => [one.shiftId, one.reimbursement]);
          expect(new Map(shares as [string, string][])).toEqual(
            new Map(shifts.map((shiftId, i) => [shiftId, states[i]])),
          );
          // The receipt as a whole is only as far along as the share that lags behind. With
          // 'submitted' and 'none' it is 'none'; with 'reimbursed' and 'submitted' it is
          // 'submitted'. The second argument can stand for the laggard because no call below puts
          // cedar ahead of elm, except where a 'none' decides.
          expect(state.receipts).toMatchObject([
            { merchant: 'Corrected', reimbursement: states.includes('none') ? 'none' : states[1] },
          ]);
        }
      };
      // The status of an assignment carries over to the shares of its shifts: 'submitted' marks
      // elm's share as submitted, and 'closed' further down marks it as reimbursed.
      a.at(at(3), (store) => store.setAssignmentStatus(elm!, 'submitted'));
      const corrected = { ...hotel, id, merchant: 'Corrected', amountCents: 19_000 };
      b.at(at(4), (store) => store.saveReceipt(corrected));
      // Renames elm without knowing that it was submitted at 3. Title and status come from
      // different phones, and both have to survive.
      b.at(at(4), (store) => store.saveAssignment({ ...block, title: 'Elm, March', id: elm! }));
      syncAt(5);
      expect(b.state.assignments[0]).toMatchObject({ title: 'Elm, March', status: 'submitted' });
      expect(b.state.assignments).toEqual(a.state.assignments);
      expectStates('submitted', 'none');

      a.at(at(6), (store) => store.setAssignmentStatus(elm!, 'closed'));
      b.at(at(7), (store) => store.setAssignmentStatus(cedar!, 'submitted'));
      syncAt(8);
      expectStates('reimbursed', 'submitted');
      // Goes backwards on purpose: reopening a closed assignment takes its share from 'reimbursed'
      // back to 'submitted', on the other phone too.
      b.at(at(9), (store) => store.setAssignmentStatus(elm!, 'submitted'));
      syncAt(10);
      expectStates('submitted', 'submitted');
    });
  });

  it('stays what it was when its assignment is deleted, as it does without a sync', () => {
    inBothOrders((syncAt, a, b) => {
      // The category of the hotel is listed as deductible and nothing as reimbursable, so the
      // receipt becomes 'tax_deductible' through this assignment's own rules.
      const rules = { reimbursableCategories: [], taxDeductibleCategories: [hotel.category] };
      const assignmentId = a.at(at(1), (store) => store.saveAssignment({ ...block, rules }));
      const shiftId = a.at(at(1), (store) => store.saveShift({ ...night, assignmentId }));
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      a.at(at(1), (store) => store.setAllocations(id, share(shiftId)));
      syncAt(2);
      a.at(at(3), (store) => store.deleteAssignment(assignmentId));
      // Checked before the sync to pin down what one phone does alone. The merge must come to the
      // same answer, though the assignment whose rules decided it is gone by then.
      expect(a.state.receipts).toMatchObject([{ classification: 'tax_deductible' }]);
      syncAt(4);
      for (const { state } of [a, b]) {
        expect(state.receipts).toMatchObject([{ classification: 'tax_deductible' }]);
      }
    });
  });

  it('is filed on both phones by the rules that its assignment got on one', () => {
    inBothOrders((syncAt, a, b) => {
      const assignmentId = a.at(at(1), (store) => store.saveAssignment(block));
      const shiftId = a.at(at(1), (store) => store.saveShift({ ...night, assignmentId }));
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      a.at(at(1), (store) => store.setAllocations(id, share(shiftId)));
      syncAt(2);
      // With both lists empty no category qualifies, which leaves a linked receipt 'personal'.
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
      // Saved at 6 by a phone that still files by the rules from 3. The later save brings the new
      // merchant, but the class must follow the rules from 5, so it can't be taken along with the
      // receipt.
      b.at(at(6), (store) => store.saveReceipt({ ...hotel, id, merchant: 'Corrected' }));
      syncAt(7);
      expectClass('reimbursable');
    });
  });

  it('is filed for what it is on one phone, by the rules of where the other one has put it', () => {
    // The hours of the two edits, once with the new category first and once with the link first.
    // The result may not depend on which came later.
    for (const [first, second] of [
      [3, 4],
      [4, 3],
    ] as const) {
      inBothOrders((syncAt, a, b) => {
        const rules = { reimbursableCategories: [], taxDeductibleCategories: [] };
        const assignmentId = a.at(at(1), (store) => store.saveAssignment({ ...block, rules }));
        const shiftId = a.at(at(1), (store) => store.saveShift({ ...night, assignmentId }));
        const id = a.at(at(1), (store) => store.saveReceipt(hotel));
        syncAt(2);
        // One phone knows the category and the other knows the shift, so neither can file the
        // receipt rightly until the sync has joined the two.
        a.at(at(first), (store) => store.saveReceipt({ ...hotel, id, category: 'fuel' }));
        b.at(at(second), (store) => store.setAllocations(id, share(shiftId)));
        syncAt(5);
        for (const { state } of [a, b]) {
          expect(state.receipts).toMatchObject([{ category: 'fuel', classification: 'personal' }]);
        }
      });
    }
  });

  const field = { value: null, confidence: 0 };
  // A draft from which nothing has been read yet. Its fixed id lets two phones add the same draft
  // separately, as the last test does.
  const draft = {
    id: 'draft_1',
    source: 'email',
    fields: { merchant: field, amountCents: field, taxCents: field, date: field, category: field },
    rawText: '',
    receivedAt: at(1),
  } as const;

  it('whose claim is taken back keeps what else its history tells', () => {
    inBothOrders((syncAt, a, b) => {
      const id = a.at(at(1), (store) => store.saveReceipt(hotel));
      syncAt(2);
      const undo = a.at(at(3), (store) =>
        applyRevertibly(() => store.setReimbursement([id], 'submitted')),
      );
      // Made while the claim still stood and synced before the "Undo" at 6. Reverting must take
      // back the claim alone, not put the whole receipt back as it was at 3.
      b.at(at(4), (store) => store.setReceiptFields(id, { merchant: 'Harbour Hotel' }));
      syncAt(5);
      a.at(at(6), undo);
      syncAt(7);
      for (const { state } of [a, b]) {
        // The history has exactly one entry, because array lengths must match: the one for the
        // merchant stays and none is left for the claim.
        expect(state.receipts).toMatchObject([
          { merchant: 'Harbour Hotel', reimbursement: 'none', history: [{ field: 'merchant' }] },
        ]);
      }
    });
  });

  it('that was linked on one phone while the other changed the rules is of one class on both', () => {
    // Decides which phone is the first to take in the other's backup, so both directions get their
    // turn.
    for (const first of [0, 1]) {
      const [a, b] = [new Phone(), new Phone()];
      a.at(at(1), (store) => {
        store.saveShift({ ...night, id: 'night' });
        store.saveReceipt({ ...hotel, id: 'receipt' });
      });
      b.sync(at(2), a.backup());
      a.at(at(3), (store) =>
        store.setGlobalRules({ reimbursableCategories: [], taxDeductibleCategories: [] }),
      );
      b.at(at(4), (store) =>
        store.setAllocations('receipt', [{ shiftId: 'night', amountCents: hotel.amountCents }]),
      );
      // Each round goes one way only: `phone` takes in the backup of `other`. With `first` at 0
      // the receivers are a, b, a, b; with 1 they are b, a, b, a. Each phone thus hears the other
      // twice, time enough for a class that was settled late to travel back.
      for (const round of [0, 1, 2, 3]) {
        const [phone, other] = (first + round) % 2 === 0 ? [a, b] : [b, a];
        phone.sync(at(5), other.backup());
      }
      expect(a.state.receipts).toEqual(b.state.receipts);
    }
  });

  it('whose photo was read on one phone needs no reading on the other', () => {
    inBothOrders((syncAt, a, b) => {
      const photo = { ...draft, source: 'camera', pendingOcr: true } as const;
      a.at(at(1), (store) => store.addDrafts([photo]));
      syncAt(2);
      // Reading clears `pendingOcr` and fills in the text in one update. If the flag did not
      // travel along, the other phone would still hold the photo as unread.
      a.at(at(3), (store) => store.updateDraft({ ...photo, pendingOcr: false, rawText: 'INN' }));
      syncAt(4);
      expect(b.state.drafts).toMatchObject([{ pendingOcr: false, rawText: 'INN' }]);
      expect(a.state.drafts).toEqual(b.state.drafts);
    });
  });

  it('made on both phones from one forwarded draft is one receipt', () => {
    inBothOrders((syncAt, a, b) => {
      // Both phones do the same at the same hours without a sync in between, so two receipts exist
      // that have only their `draftId` in common.
      for (const phone of [a, b]) {
        phone.at(at(2), (store) => store.addDrafts([draft]));
        phone.at(at(3), (store) => store.saveReceipt({ ...hotel, draftId: draft.id }));
      }
      syncAt(4);
      for (const { state } of [a, b]) {
        expect(state.receipts).toHaveLength(1);
        // Saving a receipt from a draft uses the draft up, and the sync must not bring it back on
        // either phone.
        expect(state.drafts).toEqual([]);
      }
    });
  });
});
