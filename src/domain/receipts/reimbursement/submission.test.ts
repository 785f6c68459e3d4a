/*
 * Checks how receipts and their shares are marked as sent, when a share still has to go out, how
 * far a receipt claimed as a whole has come, and which way of sending is preselected. The records
 * come from builders with defaults, so a case names little more than the fields it turns on.
 * `SENT` serves several tests, which copy it or pass it on and leave it unchanged.
 */
import { expect, test } from 'vitest';
import type { AssignmentStatus } from '../../records/assignment';
import type { Receipt, ReimbursementState } from '../../records/receipt';
import { hospitalOf } from '../../shifts/test-records';
import { allocationOf, receiptOf, shiftOn } from '../test-records';
import {
  allocationsAfterSubmission,
  isShareNotYetSubmitted,
  preferredSubmissionMethod,
  wholeClaim,
  withoutSubmission,
  withSubmission,
} from './submission';

const SENT = receiptOf({
  reimbursement: 'submitted',
  submittedVia: 'mail',
  submittedOn: '2025-03-06',
});

test('submitting records how and when, taking it back leaves neither', () => {
  const unsent = withoutSubmission(SENT);
  const { submittedVia: _via, submittedOn: _on, ...rest } = SENT;
  expect(unsent).toStrictEqual({ ...rest, reimbursement: 'none' });

  // Without a `via`, the earlier 'mail' is dropped, so that it doesn't stand beside the date of
  // another sending.
  const again = withSubmission(SENT, { on: '2025-04-02' });
  expect(again).toStrictEqual({ ...rest, submittedOn: '2025-04-02' });
  const paid = withSubmission(
    { ...SENT, reimbursement: 'reimbursed' },
    { via: 'email', on: '2025-04-02' },
  );
  expect(paid).toMatchObject({ reimbursement: 'reimbursed', submittedVia: 'email' });
});

test('shares held at "none" follow their receipt once it is submitted', () => {
  const share = (id: string, receiptId: string, reimbursement: ReimbursementState) =>
    allocationOf({ id, receiptId, reimbursement });
  const paid = share('2', 'r1', 'reimbursed');
  const elsewhere = share('3', 'r2', 'none');
  const after = allocationsAfterSubmission(new Set(['r1']), [
    share('1', 'r1', 'none'),
    paid,
    elsewhere,
  ]);
  expect(after[0]).not.toHaveProperty('reimbursement');
  expect(after.slice(1)).toEqual([paid, elsewhere]);
});

// The share held back has its own 'none', which counts before the receipt's 'submitted'. Its
// closed assignment makes no difference, because the default receipt is reimbursable.
test.each<[string, Partial<Receipt>, ReimbursementState | undefined, AssignmentStatus?]>([
  ['a new share', {}, undefined],
  ['one of a sent assignment', {}, undefined, 'submitted'],
  ['one held back', { reimbursement: 'submitted' }, 'none', 'closed'],
  ['a meal that nobody pays back', { classification: 'tax_deductible' }, undefined, 'active'],
])('%s is left to send', (_what, fields, reimbursement, status) => {
  expect(isShareNotYetSubmitted(...shareOf(fields, reimbursement, status))).toBe(true);
});

// For the sent receipt, its `submittedOn` alone decides. The personal meal is still at 'none' and
// counts as gone out only because its assignment is no longer active.
test.each<[string, Partial<Receipt>, ReimbursementState | undefined, AssignmentStatus?]>([
  ['a sent share', {}, 'submitted'],
  ['one of a sent receipt', SENT, undefined],
  ['a meal that went out with the report', { classification: 'personal' }, undefined, 'submitted'],
])('%s is not', (_what, fields, reimbursement, status) => {
  expect(isShareNotYetSubmitted(...shareOf(fields, reimbursement, status))).toBe(false);
});

function shareOf(
  fields: Partial<Receipt>,
  reimbursement?: ReimbursementState,
  status?: AssignmentStatus,
) {
  // Without a status the last item is undefined, which is taken as an active assignment. `as
  // const` keeps this a tuple, so that it can be spread into the three parameters.
  return [allocationOf({ reimbursement }), receiptOf(fields), status && { status }] as const;
}

// The receipt comes to 1000. With 600 paid and 400 held back on a shift, the claim is still whole,
// but not all paid: 'submitted'. With 600 sent and the other 400 on no shift, there is no whole
// claim.
test.each<[string, ReimbursementState | undefined, [number, ReimbursementState?][]]>([
  ['a receipt that is sent whole', 'submitted', [[1000]]],
  ['one that belongs to no shift', 'submitted', []],
  [
    'one that a payer has paid, and another not',
    'submitted',
    [
      [600, 'reimbursed'],
      [400, 'none'],
    ],
  ],
  [
    'one that both have paid',
    'reimbursed',
    [
      [600, 'reimbursed'],
      [400, 'reimbursed'],
    ],
  ],
  ['one of which a part was sent', undefined, [[600, 'submitted']]],
  ['one that was not sent', undefined, [[1000, 'none']]],
])('%s is claimed as a whole: %s', (_what, claim, shares) => {
  const allocations = shares.map(([amountCents, reimbursement], i) =>
    allocationOf({ id: `a${i}`, shiftId: `s${i}`, amountCents, reimbursement }),
  );
  expect(wholeClaim(SENT, allocations)).toBe(claim);
});

test('what is deducted is claimed only where a payer has paid its part', () => {
  const deducted = receiptOf({ ...SENT, classification: 'tax_deductible' });
  const paid = allocationOf({ amountCents: 600, reimbursement: 'reimbursed' });
  const unpaid = allocationOf({ id: 'a2', amountCents: 400, reimbursement: 'none' });
  expect(wholeClaim(deducted, [])).toBeUndefined();
  // The 600 paid back make it a claim; the 400 at 'none' keep it from 'reimbursed'.
  expect(wholeClaim(deducted, [paid, unpaid])).toBe('submitted');
});

test('the way to send is preselected only where all hospitals agree', () => {
  // One text is the id of shift, hospital and receipt alike, so a receipt id leads straight to its
  // hospital.
  const at = (hospitalId: string) => shiftOn('2025-03-05', { id: hospitalId, hospitalId });
  const context = {
    assignments: [],
    receipts: [],
    shifts: ['portal', 'too', 'mail', 'unset'].map(at),
    hospitals: [
      hospitalOf('portal', { submissionMethod: 'portal' }),
      hospitalOf('too', { submissionMethod: 'portal' }),
      hospitalOf('mail', { submissionMethod: 'mail' }),
      hospitalOf('unset'),
    ],
    allocations: ['portal', 'too', 'mail', 'unset', 'no shift'].map((shiftId) =>
      allocationOf({ id: shiftId, receiptId: shiftId, shiftId }),
    ),
  };
  const preferred = (...receiptIds: string[]) => preferredSubmissionMethod(receiptIds, context);
  expect(preferred('portal', 'too', 'no shift')).toBe('portal');
  expect(preferred('portal', 'mail')).toBeUndefined();
  // A hospital without a method adds undefined as a second value, whereas a share without a known
  // shift adds nothing.
  expect(preferred('portal', 'unset')).toBeUndefined();
  expect(preferred('no shift')).toBeUndefined();
});
