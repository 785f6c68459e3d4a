import { cmeFeeReceipt } from '@/domain/receipts/cme-fee-receipt';
import type { CmeActivity, CmeActivityInput } from '@/domain/records/cme-activity';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { nowIso } from '@/platform/clock';
import { stamp, upsert, without } from '../edits/records';
import type { CreateSlice } from '../slice';

/** A CME activity as its form saves it. */
export type CmeActivityFields = CmeActivityInput & {
  /** Make a receipt for the fee, unless the activity has one. */
  addFeeReceipt: boolean;
};

export type CmeSlice = {
  cmeActivities: CmeActivity[];
  saveCmeActivity(fields: CmeActivityFields): Id;
  /** The receipt of its fee stays. */
  deleteCmeActivity(activityId: Id): void;
};

export const createCmeSlice: CreateSlice<CmeSlice> = (set, get) => ({
  cmeActivities: [],

  saveCmeActivity({ addFeeReceipt, ...input }) {
    const { cmeActivities, receipts, saveReceipt } = get();
    const stored = findById(cmeActivities, input.id);
    const { feeCents } = input;
    let receiptId = input.receiptId ?? stored?.receiptId;
    // A receipt that was deleted is none, though it may come back, and then belongs here again.
    if (!findById(receipts, receiptId) && addFeeReceipt && feeCents) {
      // A dismissed receipt doesn't wait for a shift that this one will never have.
      const receipt = { ...cmeFeeReceipt({ ...input, feeCents }), dismissedAt: nowIso() };
      receiptId = saveReceipt(receipt);
    }
    const activity = stamp({ ...input, ...(receiptId && { receiptId }) }, stored, 'cme');
    set({ cmeActivities: upsert(cmeActivities, activity) });
    return activity.id;
  },

  deleteCmeActivity: (activityId) =>
    set(({ cmeActivities }) => ({ cmeActivities: without(cmeActivities, activityId) })),
});
