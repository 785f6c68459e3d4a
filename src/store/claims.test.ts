/*
 * Follows what two payers owe for shared receipts while these are split, sent, paid, reopened,
 * refunded or lose a shift. Each step works on the state that the step before it left, so the
 * order of the calls matters. expectClaims reads the same cents in three ways, from the claims of
 * each assignment, the owed balances and the submitted total, and they must agree. fileFor gives
 * the ids of the unsent shares, which the tests hand back to the store as the ones that were sent.
 */
import { expect, test } from 'vitest';
import { sentClaims } from '@/domain/assignments/close-out';
import { fullAllocation } from '@/domain/receipts/matching/splits';
import { debtsTogether } from '@/domain/receipts/reimbursement/owed-balances';
import { assignmentOf, hospitalOf, shiftOf } from '@/domain/shifts/test-records';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { selectOwedBalances, selectReportContext, selectSubmittedCents } from './selectors';
import { useStore } from './store';
import { NOW, startFresh, state } from './test-store';

startFresh();

const PAYERS = ['elm', 'cedar'];

function saveReceipt(merchant: string, amountCents: number): Id {
  const date = '2026-02-10';
  return state().saveReceipt({
    merchant,
    amountCents,
    date,
    category: 'lodging',
    source: 'manual',
  });
}

/** What of a payer's shares is not sent, due and paid. */
function claimsOf(payer: string): number[] {
  const assignment = findById(state().assignments, payer)!;
  const { sent, notYetSubmitted } = sentClaims(assignment, selectReportContext(state()), NOW);
  // A paid cent among the unsent ones would be missing from the three figures returned, so there
  // must be none.
  expect(notYetSubmitted.totals.paidBackCents).toBe(0);
  return [notYetSubmitted.totals.dueCents, sent.totals.dueCents, sent.totals.paidBackCents];
}

/** The shares that a report of what is left to send holds. */
function fileFor(payer: string): Id[] {
  const assignment = findById(state().assignments, payer)!;
  const { notYetSubmitted } = sentClaims(assignment, selectReportContext(state()), NOW);
  return notYetSubmitted.rows.map(({ allocationId }) => allocationId);
}

function expectClaims(elm: number[], cedar: number[]): void {
  expect(PAYERS.map(claimsOf)).toEqual([elm, cedar]);
  // The balances are found by label, so a test that calls this has to name its hospitals by their
  // ids.
  const owed = Object.fromEntries(
    selectOwedBalances(state()).map(({ label, owedCents }) => [label, owedCents]),
  );
  // Owed is the unsent and the sent together. Cedar may be absent while it has no share, but Elm
  // must be listed even when it owes 0.
  expect([owed.elm, owed.cedar ?? 0]).toEqual([elm[0]! + elm[1]!, cedar[0]! + cedar[1]!]);
  expect(selectSubmittedCents(state())).toBe(elm[1]! + cedar[1]!);
}

test('of a shared hotel and a late taxi, every cent is not sent, due or paid', () => {
  useStore.setState({
    hospitals: PAYERS.map((id) => hospitalOf(id, { name: id })),
    assignments: PAYERS.map((id) => assignmentOf(id, { hospitalId: id })),
    shifts: PAYERS.map((id) =>
      shiftOf(id, '2026-02-10 07:00', '2026-02-10 19:00', { assignmentId: id, hospitalId: id }),
    ),
  });
  const hotel = saveReceipt('Hotel', 15_000);
  const elmShare = { shiftId: 'elm', amountCents: 9_000 };
  state().setAllocations(hotel, [elmShare]);
  expectClaims([9_000, 0, 0], [0, 0, 0]);

  state().setAssignmentStatus('elm', 'submitted', fileFor('elm'));
  expectClaims([0, 9_000, 0], [0, 0, 0]);
  // Closing without a list pays the 9,000 that were sent before.
  state().setAssignmentStatus('elm', 'closed');
  expectClaims([0, 0, 9_000], [0, 0, 0]);

  state().setAllocations(hotel, [elmShare, { shiftId: 'cedar', amountCents: 6_000 }]);
  expectClaims([0, 0, 9_000], [6_000, 0, 0]);
  // Elm has paid its 9,000, but the unsent 6,000 of Cedar hold the receipt as a whole at 'none'.
  expect(findById(state().receipts, hotel)?.reimbursement).toBe('none');

  // The report is out, and a taxi is linked before the user says that it was sent.
  const file = fileFor('cedar');
  const taxi = saveReceipt('Taxi', 3_100);
  state().setAllocations(taxi, fullAllocation({ amountCents: 3_100 }, ['cedar']));
  // The list is older than the taxi, so the 6,000 of the hotel go out and the 3,100 stay unsent.
  state().setAssignmentStatus('cedar', 'submitted', file);
  expectClaims([0, 0, 9_000], [3_100, 6_000, 0]);

  state().setAssignmentStatus('cedar', 'approved');
  // Only the 6,000 that were sent are paid. Going back to approved makes them due again and leaves
  // the taxi alone.
  state().setAssignmentStatus('cedar', 'closed');
  expectClaims([0, 0, 9_000], [3_100, 0, 6_000]);
  state().setAssignmentStatus('cedar', 'approved');
  expectClaims([0, 0, 9_000], [3_100, 6_000, 0]);
  state().setAssignmentStatus('cedar', 'closed');

  // The assignment is closed by now, so the late taxi is sent by its share and falls due beside
  // the paid 6,000. It takes another closing to pay it.
  state().markSharesSubmitted(fileFor('cedar'));
  expectClaims([0, 0, 9_000], [0, 3_100, 6_000]);
  state().setAssignmentStatus('cedar', 'closed');
  expectClaims([0, 0, 9_000], [0, 0, 9_100]);
  expect(state().receipts.map(({ reimbursement }) => reimbursement)).toEqual([
    'reimbursed',
    'reimbursed',
  ]);

  // Reopening takes back sent and paid alike: 6,000 and 3,100 are unsent again.
  state().setAssignmentStatus('cedar', 'active');
  expectClaims([0, 0, 9_000], [9_100, 0, 0]);
});

test('what was refunded is claimed no more, and paid back to who paid for it', () => {
  useStore.setState({
    hospitals: PAYERS.map((id) => hospitalOf(id, { name: id })),
    assignments: PAYERS.map((id) => assignmentOf(id, { hospitalId: id })),
    shifts: PAYERS.map((id) =>
      shiftOf(id, '2026-02-10 07:00', '2026-02-10 19:00', { assignmentId: id, hospitalId: id }),
    ),
  });
  const link = (merchant: string, amountCents: number, shiftIds: string[]) => {
    const id = saveReceipt(merchant, amountCents);
    state().setAllocations(id, fullAllocation({ amountCents }, shiftIds));
    return id;
  };
  // The odd cent falls to the first shift: of 64,001, Elm bears 32,001 and Cedar 32,000. The hotel
  // brings Cedar to 41,000.
  link('Flight', 64_001, PAYERS);
  link('Hotel', 9_000, ['cedar']);
  expectClaims([32_001, 0, 0], [41_000, 0, 0]);
  // With a list, closing sends and pays in one step.
  state().setAssignmentStatus('elm', 'closed', fileFor('elm'));
  state().setAssignmentStatus('cedar', 'submitted', fileFor('cedar'));
  expectClaims([0, 0, 32_001], [0, 41_000, 0]);

  // A refund is a receipt of its own with negative shares. It starts unsent, so what was paid or
  // sent for the first flight stands until the refund is sent, too.
  const refund = link('Flight', -64_001, PAYERS);
  expectClaims([-32_001, 0, 32_001], [-32_000, 41_000, 0]);
  state().markSharesSubmitted(fileFor('elm'));
  // What Elm gets back lowers nothing that Cedar owes.
  expect(selectSubmittedCents(state())).toBe(41_000);
  // Cedar owes 41,000 less 32,000. Were the -32,001 of Elm set against that, the sum would be
  // -23,001.
  expect(debtsTogether(selectOwedBalances(state()).map(({ owedCents }) => owedCents))).toBe(9_000);
  state().setAssignmentStatus('elm', 'closed');
  state().markSharesSubmitted(fileFor('cedar'));
  expectClaims([0, 0, 0], [0, 9_000, 0]);

  // It was a charge after all.
  state().setReceiptFields(refund, { amountCents: 64_001 });
  // The shares turn positive but keep their standing: Elm has now paid 32,001 twice, and Cedar
  // owes 41,000 and 32,000.
  expectClaims([0, 0, 64_002], [0, 73_000, 0]);
});

test('without the shift of the payer who still owes, a receipt is paid', () => {
  useStore.setState({
    hospitals: PAYERS.map((id) => hospitalOf(id)),
    assignments: PAYERS.map((id) => assignmentOf(id, { hospitalId: id })),
    shifts: PAYERS.map((id) =>
      shiftOf(id, '2026-02-10 07:00', '2026-02-10 19:00', { assignmentId: id }),
    ),
  });
  const hotel = saveReceipt('Hotel', 15_000);
  state().setAllocations(hotel, fullAllocation({ amountCents: 15_000 }, PAYERS));
  state().setAssignmentStatus('elm', 'closed');
  expect(findById(state().receipts, hotel)?.reimbursement).toBe('none');
  // The share of 7,500 goes with its shift. Only the paid one of Elm is left to decide how the
  // receipt stands, and it does not grow to the full 15,000.
  state().deleteShift('cedar');
  expect(findById(state().receipts, hotel)).toMatchObject({ reimbursement: 'reimbursed' });
  expect(claimsOf('elm')).toEqual([0, 0, 7_500]);
});
