import { expect, test } from 'vitest';
import type { ReimbursementState } from '../../records/receipt';
import { hospitalOf } from '../../shifts/test-records';
import { allocationOf, receiptOf, shiftOn } from '../test-records';
import {
  allocationsAfterSubmission,
  notYetSubmittedContext,
  preferredSubmissionMethod,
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

const CONTEXT = { shifts: [], assignments: [], hospitals: [], receipts: [], allocations: [] };

test('what is left to send leaves out receipts whose shares were all sent', () => {
  const share = (receiptId: string, shiftId: string, reimbursement?: ReimbursementState) =>
    allocationOf({ id: `${receiptId} ${shiftId}`, receiptId, shiftId, reimbursement });
  const open = notYetSubmittedContext({
    ...CONTEXT,
    receipts: [
      receiptOf({ id: 'unmatched' }),
      receiptOf({ id: 'half' }),
      receiptOf({ id: 'shares sent' }),
      { ...SENT, id: 'sent' },
    ],
    allocations: [
      share('half', 's1', 'submitted'),
      share('half', 's2'),
      share('shares sent', 's1', 'submitted'),
      share('sent', 's1', 'none'),
      share('gone', 's1'),
    ],
    more: 1,
  });
  expect(open.receipts.map(({ id }) => id)).toEqual(['unmatched', 'half']);
  expect(open.allocations.map(({ id }) => id)).toEqual(['half s2']);
  expect(open.more).toBe(1);
});

test('the way to send is preselected only where all hospitals agree', () => {
  const at = (hospitalId: string) => shiftOn('2025-03-05', { id: hospitalId, hospitalId });
  const context = {
    ...CONTEXT,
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
  expect(preferred('portal', 'unset')).toBeUndefined();
  expect(preferred('no shift')).toBeUndefined();
});
