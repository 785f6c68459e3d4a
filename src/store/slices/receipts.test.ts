/*
 * Takes receipts through their whole life on the real store: saved by hand or from a draft,
 * edited, shared out to shifts, claimed, paid back and deleted. Many tests act at NOW, move the
 * clock to LATER and act again, so a timestamp shows which step wrote it. The class of a receipt
 * follows from the rules of its first share, or the default rules without one, unless the user
 * chose it. The history tells user, rule and AI changes apart.
 */
import { describe, expect, it, test } from 'vitest';
import { withReimbursedCategories } from '@/domain/receipts/classification';
import type { StoredDraft } from '@/domain/records/draft';
import { assignmentOf, hospitalOf, shiftOf } from '@/domain/shifts/test-records';
import { unreimbursedCents } from '@/domain/tax/own-costs';
import { useStore } from '../store';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';
import type { ReceiptInput } from './receipts';
import { classificationRuleSource } from './receipts/receipt-rules';

startFresh();

const lodging: ReceiptInput = {
  merchant: 'Harbour Inn',
  amountCents: 10_000,
  date: '2026-02-10',
  category: 'lodging',
  source: 'manual',
};

const hospital = hospitalOf('h1', { name: 'Harbour Hospital' });
const assignment = assignmentOf('a1', {
  hospitalId: 'h1',
  startDate: '2026-02-01',
  endDate: '2026-02-28',
});
/**
 * Falls on the date of the lodging receipt. Without an assignment id, no payer's rules can be
 * reached through the shift.
 */
const shift = (id: string, assignmentId?: string) =>
  shiftOf(id, '2026-02-10 07:00', '2026-02-10 19:00', { assignmentId });

/**
 * Links s1 through its assignment to the hospital and leaves s2 on its own. The records are
 * written straight into the store, past the actions that would stamp them or reclassify receipts.
 */
function withShifts(): void {
  const shifts = [shift('s1', 'a1'), shift('s2')];
  useStore.setState({ hospitals: [hospital], assignments: [assignment], shifts });
}

const receipt = (id: string) => state().receipts.find((stored) => stored.id === id);
/**
 * Turns history entries into short tuples and leaves out their time. An unknown receipt gives
 * undefined, not an empty list.
 */
const edits = (id: string) =>
  receipt(id)?.history?.map(({ field, from, to, by }) => [field, from, to, by]);

const read = <Value>(value: Value) => ({ value, confidence: 1 });
const draft: StoredDraft = {
  id: 'draft_1',
  source: 'camera',
  receivedAt: NOW,
  rawText: 'HARBOUR INN 12.50',
  fields: {
    merchant: read('Harbour Inn'),
    amountCents: read(1_250),
    taxCents: read(null),
    date: read('2026-02-10'),
    category: read('lodging'),
  },
};

describe('saving a receipt', () => {
  it('a new one is first in the list, filed by the rules, and keeps its first version', () => {
    state().saveReceipt(lodging);
    // The two images differ, so the test can tell that the first version keeps 'a.enc' and not the
    // current picture.
    const id = state().saveReceipt({ ...lodging, originalImageUri: 'a.enc', imageUri: 'b.enc' });
    expect(id).toMatch(/^rcpt_/);
    expect(state().receipts[0]).toMatchObject({
      ...lodging,
      id,
      currency: 'USD',
      reimbursement: 'none',
      classification: 'reimbursable',
      classificationSetByUser: false,
      history: [],
      original: {
        values: { merchant: 'Harbour Inn', amountCents: 10_000 },
        imageUri: 'a.enc',
      },
      createdAt: NOW,
      userEditedAt: NOW,
    });
    // originalImageUri is input only: its value moves into original.imageUri and must not stay on
    // the receipt as well.
    expect(state().receipts[0]).not.toHaveProperty('originalImageUri');
  });

  it('one made from a draft remembers what was read, and uses the draft up', () => {
    // The same draft is passed twice, yet only one deleted record may remain after the save.
    state().addDrafts([draft, draft]);
    const input = { ...lodging, amountCents: 1_520, notes: 'Two nights', draftId: 'draft_1' };
    const id = state().saveReceipt(input);
    // Only the amount differs from what was read, 1,250 against 1,520. Notes were not among the
    // fields read, so adding them is no correction and leaves no entry.
    expect(edits(id)).toEqual([['amountCents', 1_250, 1_520, 'user']]);
    expect(state()).toMatchObject({
      drafts: [],
      consumedDraftIds: ['draft_1'],
      deletedRecords: { drafts: [{ id: 'draft_1', deletedAt: NOW }] },
    });

    // The id is remembered as consumed, so a draft that arrives again does not reappear.
    state().addDrafts([draft]);
    expect(state().drafts).toEqual([]);
  });

  it('an edit goes into the history, with the class that then follows from the rules', () => {
    // No stored draft has this id; the receipt keeps it all the same.
    const id = state().saveReceipt({ ...lodging, notes: 'Two nights', draftId: 'gone' });
    setClock(LATER);
    state().saveReceipt({
      ...lodging,
      id,
      amountCents: 9_000,
      category: 'meals',
      notes: undefined,
      draftId: undefined,
    });
    // The category was edited by the user, but the class that follows from it is logged as 'rule'.
    // The cleared notes appear as null, not as undefined.
    expect(edits(id)).toEqual([
      ['amountCents', 10_000, 9_000, 'user'],
      ['category', 'lodging', 'meals', 'user'],
      ['notes', 'Two nights', null, 'user'],
      ['classification', 'reimbursable', 'tax_deductible', 'rule'],
    ]);
    // The edit passed undefined for both notes and draftId. That clears the notes, while the link
    // to the draft stays.
    expect(receipt(id)).toMatchObject({ draftId: 'gone', createdAt: NOW, userEditedAt: LATER });
  });

  it('the class that the user chose stays through everything', () => {
    withShifts();
    // Giving a class in the input marks it as the user's. A new category, a share and a pass of
    // the rules then each get a chance to replace it.
    const id = state().saveReceipt({ ...lodging, classification: 'personal' });
    state().saveReceipt({ ...lodging, id, category: 'fuel' });
    state().setAllocations(id, [{ shiftId: 's1', amountCents: 10_000 }]);
    state().reclassifyForShifts(['s1']);
    expect(receipt(id)?.classification).toBe('personal');
  });

  it('a field goes back to its first value, but what a receipt needs is never cleared', () => {
    const id = state().saveReceipt({ ...lodging, notes: 'Two nights' });
    // Null clears the notes, which are optional. For the amount null is ignored, and so is
    // undefined for the date, and neither leaves a history entry.
    const cleared = { notes: null, amountCents: null, date: undefined };
    state().setReceiptFields(id, { ...cleared, merchant: 'Inn' }, 'ai');
    expect(receipt(id)).toMatchObject({ amountCents: 10_000, date: lodging.date, merchant: 'Inn' });
    expect(edits(id)).toEqual([
      ['merchant', 'Harbour Inn', 'Inn', 'ai'],
      ['notes', 'Two nights', null, 'ai'],
    ]);
  });
});

describe('giving a receipt to shifts', () => {
  it('replaces its shares, whose rules then hold, and ends its dismissal', () => {
    withShifts();
    // What this payer doesn't pay back is deducted, whatever its own list once said of that.
    const rules = { reimbursableCategories: [], taxDeductibleCategories: [] };
    useStore.setState({ hospitals: [{ ...hospital, rules }] });
    const id = state().saveReceipt(lodging);
    state().setDismissed([id], true);
    // Without a share there is no shift to lead to the hospital, so its rules don't count yet.
    expect(classificationRuleSource(state(), id).label).toBe('your default rules');

    state().setAllocations(id, [{ shiftId: 's1', amountCents: 10_000 }]);
    const [first] = state().allocations;
    expect(first).toMatchObject({ receiptId: id, shiftId: 's1', createdAt: NOW });
    expect(classificationRuleSource(state(), id).label).toBe('Harbour Hospital');
    expect(receipt(id)).toMatchObject({ classification: 'tax_deductible' });
    expect(receipt(id)).not.toHaveProperty('dismissedAt');

    // Dismissed again while it has a share, to see whether taking the shares away also ends a
    // dismissal.
    state().setDismissed([id], true);
    setClock(LATER);
    state().setAllocations(id, []);
    expect(state().allocations).toEqual([]);
    expect(state().deletedRecords.allocations).toMatchObject([{ id: first?.id, deletedAt: LATER }]);
    // It does not: dismissedAt is still NOW although the clock has moved on. With no share left,
    // the default rules make lodging reimbursable again.
    expect(receipt(id)).toMatchObject({ dismissedAt: NOW, classification: 'reimbursable' });
  });

  it('a split one goes by the rules of its first shift', () => {
    // Pays back no category at all, so lodging can only become tax_deductible under these rules.
    const rules = withReimbursedCategories(state().globalRules, []);
    const assignments = [assignment, assignmentOf('a2', { hospitalId: 'h1', title: 'Own', rules })];
    const shifts = [shift('s1', 'a1'), shift('s2', 'a2')];
    useStore.setState({ hospitals: [hospital], assignments, shifts });
    const id = state().saveReceipt(lodging);
    const share = { amountCents: 5_000 };
    // The order of this list decides, not that of the shifts in the store: s2 is second there but
    // first here, so the rules of a2 win.
    state().setAllocations(id, [
      { ...share, shiftId: 's2' },
      { ...share, shiftId: 's1' },
    ]);
    expect(classificationRuleSource(state(), id).label).toBe('Own');
    expect(receipt(id)?.classification).toBe('tax_deductible');
  });

  it('the shares follow a new amount', () => {
    withShifts();
    const id = state().saveReceipt(lodging);
    state().setAllocations(id, [
      { shiftId: 's1', amountCents: 6_000 },
      { shiftId: 's2', amountCents: 4_000 },
    ]);
    setClock(LATER);
    state().setReceiptFields(id, { amountCents: 5_000 });
    // Shares are scaled in proportion. The amount halves from 10,000 to 5,000, so 6,000 becomes
    // 3,000 and 4,000 becomes 2,000.
    expect(state().allocations).toMatchObject([{ amountCents: 3_000 }, { amountCents: 2_000 }]);
  });

  it('moves the counted choice for the merchant along, and may propose a rule', () => {
    withShifts();
    const ids = [state().saveReceipt(lodging), state().saveReceipt(lodging)];
    // The first choice is counted silently; the second brings the count to 2 and returns a
    // proposal.
    expect(ids.map((id) => state().learnMerchantChoice(id)?.count)).toEqual([undefined, 2]);
    const [proposal] = state().merchantRuleCandidates;
    if (!proposal) throw new Error('Nothing was counted');

    state().acceptMerchantRule(proposal);
    expect(state().merchantRuleCandidates).toEqual([]);
    expect(state().merchantRules).toMatchObject([{ merchantKey: 'harbour inn', updatedAt: NOW }]);
    // The candidate leaves a deleted record behind when it turns into a rule.
    expect(state().deletedRecords.merchantRuleCandidates).toHaveLength(1);

    const before = state().merchantRuleCandidates;
    state().setAllocations(ids[0] ?? '', [{ shiftId: 's1', amountCents: 1 }], {
      countChoice: false,
    });
    // Checks identity, so even writing an equal list would fail: with countChoice off, giving
    // shares must not touch the candidates.
    expect(state().merchantRuleCandidates).toBe(before);
  });

  it('a declined candidate carries the time of that, and proposes nothing more', () => {
    // The third receipt is kept back for a choice made after the proposal was declined.
    const ids = [1, 2, 3].map(() => state().saveReceipt(lodging));
    state().learnMerchantChoice(ids[0] ?? '');
    const proposal = state().learnMerchantChoice(ids[1] ?? '');
    setClock(LATER);
    if (proposal) state().declineMerchantRule(proposal);
    expect(state().merchantRuleCandidates).toMatchObject([{ declined: true, updatedAt: LATER }]);
    // The declined candidate stays in the list, and that is what keeps a further choice from
    // proposing it again.
    expect(state().learnMerchantChoice(ids[2] ?? '')).toBeUndefined();
  });
});

describe('getting the money back', () => {
  const claim = { via: 'portal', on: '2026-03-01' } as const;

  it('a submitted receipt that goes back to "none" forgets how it was sent', () => {
    const id = state().saveReceipt(lodging);
    // An id without a receipt must not stop the others from being marked.
    state().markSubmitted([id, 'unknown'], claim);
    expect(receipt(id)).toMatchObject({ reimbursement: 'submitted', submittedVia: 'portal' });
    state().setReimbursement([id], 'reimbursed');
    expect(receipt(id)).toMatchObject({ reimbursement: 'reimbursed', submittedOn: '2026-03-01' });
    state().setReimbursement([id], 'none');
    expect(receipt(id)).not.toHaveProperty('submittedOn');
    // Going back to "none" logs three entries, the state itself and the two fields cleared with
    // it.
    expect(
      edits(id)
        ?.slice(-3)
        .map(([field]) => field),
    ).toEqual(['reimbursement', 'submittedVia', 'submittedOn']);

    state().markSubmitted([id], claim);
    // The same clearing must happen when the state is set as a plain field.
    state().setReceiptFields(id, { reimbursement: 'none' });
    expect(receipt(id)).not.toHaveProperty('submittedOn');
  });

  it('an assignment takes its shares along, and reopening it makes them claimable again', () => {
    withShifts();
    const id = state().saveReceipt(lodging);
    state().setAllocations(id, [{ shiftId: 's1', amountCents: 10_000 }]);
    state().markSubmitted([id], claim);

    setClock(LATER);
    state().setAssignmentStatus('a1', 'closed');
    // Closing the assignment counts as the user's edit, so the receipt and its share both get the
    // new time.
    expect(receipt(id)).toMatchObject({ reimbursement: 'reimbursed', userEditedAt: LATER });
    expect(state().allocations).toMatchObject([
      { reimbursement: 'reimbursed', userEditedAt: LATER },
    ]);

    // Reopening clears how the receipt was sent as well, though the receipt was marked as
    // submitted before the assignment closed.
    state().setAssignmentStatus('a1', 'active');
    expect(receipt(id)?.reimbursement).toBe('none');
    expect(receipt(id)).not.toHaveProperty('submittedOn');
  });

  it('a receipt left with nothing but paid shares is paid, and can be reset', () => {
    withShifts();
    const id = state().saveReceipt(lodging);
    // No stored shift is called 'elsewhere', so closing a1 pays only one of the two halves.
    const [paid, open] = ['s1', 'elsewhere'].map((shiftId) => ({ shiftId, amountCents: 5_000 }));
    state().setAllocations(id, [paid!, open!]);
    state().setAssignmentStatus('a1', 'closed');
    expect(receipt(id)?.reimbursement).toBe('none');

    // The shares are replaced, but the one for s1 keeps its paid state. As it is now the only one,
    // the receipt becomes paid too.
    state().setAllocations(id, [paid!]);
    expect(receipt(id)?.reimbursement).toBe('reimbursed');
    state().setAllocations(id, []);
    // Taking away the last share does not turn a paid receipt back into an open one.
    expect(receipt(id)?.reimbursement).toBe('reimbursed');
  });

  it('a state set for a receipt holds for all its shares', () => {
    withShifts();
    const id = state().saveReceipt(lodging);
    state().setAllocations(id, [{ shiftId: 's1', amountCents: 10_000 }]);
    state().setAssignmentStatus('a1', 'submitted');
    state().setReimbursement([id], 'reimbursed');
    // The share must not keep a state of its own, or it could contradict the one just set for the
    // receipt.
    expect(state().allocations[0]).not.toHaveProperty('reimbursement');

    state().setReimbursement([id], 'submitted');
    expect(state().allocations[0]).not.toHaveProperty('reimbursement');

    // Repeats the assignment's step, so that the removal is also tested when the state is set as a
    // plain field.
    state().setAssignmentStatus('a1', 'submitted');
    state().setReceiptFields(id, { reimbursement: 'none' });
    expect(state().allocations[0]).not.toHaveProperty('reimbursement');
  });
});

test('new rules of an assignment reach its receipts without counting as the user’s edit', () => {
  withShifts();
  const id = state().saveReceipt(lodging);
  state().setAllocations(id, [{ shiftId: 's1', amountCents: 10_000 }]);
  setClock(LATER);
  const rules = { reimbursableCategories: [], taxDeductibleCategories: [] };
  state().saveAssignment({ ...assignment, rules });
  // Two empty lists on an assignment lead to 'personal', while on a hospital the same lists gave
  // 'tax_deductible'. userEditedAt stays at NOW because a rule made the change.
  expect(receipt(id)).toMatchObject({ classification: 'personal', userEditedAt: NOW });
  expect(edits(id)).toEqual([['classification', 'reimbursable', 'personal', 'rule']]);

  const { receipts } = state();
  state().reclassifyForShifts(['s1', 's2']);
  // A pass that changes no class must return the very same list, not a copy.
  expect(state().receipts).toBe(receipts);
});

test('what was claimed and paid back is not deducted, too, under rules that came later', () => {
  withShifts();
  // Both receipts are for 10,000, but the second has only half of it on the shift.
  const ids = [10_000, 5000].map((amountCents) => {
    const id = state().saveReceipt(lodging);
    state().setAllocations(id, [{ shiftId: 's1', amountCents }]);
    return id;
  });
  const carried = () =>
    ids.map((id) => [
      receipt(id)?.classification,
      unreimbursedCents(receipt(id)!, state().allocations),
    ]);
  state().setGlobalRules(withReimbursedCategories(state().globalRules, []));
  state().setAssignmentStatus('a1', 'submitted');
  state().setAssignmentStatus('a1', 'closed');
  // Closing pays back what the assignment's shares cover: all of the first receipt, leaving 0, and
  // 5,000 of the second, leaving 5,000.
  expect(carried()).toEqual([
    ['reimbursable', 0],
    ['reimbursable', 5000],
  ]);
  const rules = withReimbursedCategories(state().globalRules, ['meals']);
  // The constant dates from before the closing, so the status is given again.
  state().saveAssignment({ ...assignment, status: 'closed', rules });
  // Lodging is no longer paid back under the new rules. The first receipt stays reimbursable
  // because nothing of it is left to deduct; the second turns deductible, but only for its open
  // 5,000.
  expect(carried()).toEqual([
    ['reimbursable', 0],
    ['tax_deductible', 5000],
  ]);
});

test('what was deducted is claimed once it is sent, where it is paid back since', () => {
  // Meals are tax_deductible under the default rules, which hold when this is saved.
  const id = state().saveReceipt({ ...lodging, category: 'meals' });
  state().setGlobalRules(withReimbursedCategories(state().globalRules, ['meals']));
  // The rules now pay meals back, and a claim needs no 'via'.
  state().markSubmitted([id], { on: '2026-03-01' });
  expect(receipt(id)).toMatchObject({ classification: 'reimbursable', reimbursement: 'submitted' });
});

test('a deleted receipt leaves with its shares', () => {
  withShifts();
  const id = state().saveReceipt(lodging);
  state().setAllocations(id, [{ shiftId: 's1', amountCents: 10_000 }]);
  setClock(LATER);
  state().deleteReceipt(id);
  expect(state()).toMatchObject({ receipts: [], allocations: [] });
  // The receipt and its share each leave a deleted record of their own.
  expect(state().deletedRecords).toMatchObject({
    receipts: [{ id, deletedAt: LATER, userEditedAt: LATER }],
    allocations: [{ receiptId: id, deletedAt: LATER }],
  });
});

test('of the consumed drafts the last 500 are remembered, and all of recurring costs', () => {
  state().consumeDraft('autoadd:acep:2024');
  for (let i = 0; i < 501; i += 1) state().consumeDraft(`draft_${i}`);
  // The loop consumes draft_0 to draft_500, which is 501 ids, so draft_0 drops out. The 'autoadd:'
  // id is not counted in the 500: 500 and 1 make 501.
  expect(state().consumedDraftIds).toHaveLength(501);
  expect(state().consumedDraftIds.slice(0, 2)).toEqual(['autoadd:acep:2024', 'draft_1']);
});

test('a discarded draft comes back whole, newer than its end on other phones', () => {
  state().addDrafts([draft]);
  // This state object still lists the draft after it is consumed, so it can serve for the
  // comparison below.
  const before = state();
  state().consumeDraft(draft.id);
  expect(state().drafts).toEqual([]);
  state().restoreDraft(draft);
  expect(state().drafts).toMatchObject(before.drafts);
  // The clock stands still in this test, so discarding and restoring happen at the same time. The
  // extra millisecond makes the restored draft the newer of the two.
  expect(state().drafts[0]?.userEditedAt).toBe('2026-03-02T16:00:00.001Z');
  // Both traces of the discarding must go, the consumed id and the deleted record, as the id would
  // keep the draft from being added.
  expect(state().consumedDraftIds).toEqual([]);
  expect(state().deletedRecords.drafts).toEqual([]);
});
