/*
 * Keeps receipts and the allocations that give them to shifts, in one store with the drafts and
 * merchant rules that two smaller slices add. The larger edits read a snapshot, work out new
 * receipts and shares from it, and store both in one `set`. Saves and field edits pass through
 * `commitEdit`, which writes the history and classifies the receipt anew; changes of reimbursement
 * for several receipts go through `moveMoney`, and splits through `splitReceipts`. A share without
 * a reimbursement of its own follows its receipt, so the two lists have to change together.
 */
import {
  assignmentReimbursementChange,
  type StatusStep,
} from '@/domain/assignments/assignment-reimbursement';
import {
  auditValues,
  diffValues,
  NEVER_EMPTY,
  originalFromDraft,
  originalFromReceipt,
  recordEdits,
  withFieldValues,
  withOriginalPhoto,
} from '@/domain/receipts/history';
import { allocationReimbursement } from '@/domain/receipts/matching/allocations';
import { rescaleAllocations } from '@/domain/receipts/matching/rescale-allocations';
import type { SplitShare } from '@/domain/receipts/matching/splits';
import {
  moveForwardTo,
  moveShares,
  type ReimbursementChange,
} from '@/domain/receipts/reimbursement/share-states';
import {
  allocationsAfterSubmission,
  withoutSubmission,
  withReimbursement,
  withSubmission,
  type Submission,
} from '@/domain/receipts/reimbursement/submission';
import type { Allocation } from '@/domain/records/allocation';
import type { MerchantRuleCandidate } from '@/domain/records/merchant-rule';
import type { AuditValues, EditActor, Receipt, ReimbursementState } from '@/domain/records/receipt';
import type { Tracked } from '@/domain/records/tracked';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import { createId, edited, idInCommon, withReplaced } from '../edits/records';
import type { CreateSlice } from '../slice';
import type { StoreState } from '../state';
import { createDraftsSlice, type DraftsSlice } from './receipts/drafts';
import { createMerchantRulesSlice, type MerchantRulesSlice } from './receipts/merchant-rules';
import { classified, commitEdit, reclassified } from './receipts/receipt-rules';
import { splitReceipts, undismissed, type Splits } from './receipts/split-receipts';

type RequiredField = 'merchant' | 'amountCents' | 'date' | 'category' | 'source';
type OwnField = keyof Tracked | 'original' | 'history' | 'collapsedHistory';

/** A receipt as a screen saves it, new without an id. */
export type ReceiptInput = Pick<Receipt, RequiredField> &
  Partial<Omit<Receipt, RequiredField | OwnField>> & {
    id?: Id;
    /** The photo as first taken, when the user has changed it. */
    originalImageUri?: string;
    /** The charge of a statement that a new receipt is of. */
    transactionId?: Id;
  };

export type ReceiptsSlice = DraftsSlice &
  MerchantRulesSlice & {
    /** The newest first. */
    receipts: Receipt[];
    /** Which shifts the receipts belong to. */
    allocations: Allocation[];
    /** Consumes the draft that the receipt was made from. */
    saveReceipt(input: ReceiptInput): Id;
    deleteReceipt(receiptId: Id): void;
    deleteReceipts(receiptIds: readonly Id[]): void;
    /**
     * Gives a receipt to shifts. May give a merchant rule to propose, unless `countChoice` is off.
     */
    setAllocations(
      receiptId: Id,
      shares: readonly SplitShare[],
      options?: { countChoice?: boolean },
    ): MerchantRuleCandidate | undefined;
    /** The same for several receipts at once. */
    splitReceipts(splits: Splits): MerchantRuleCandidate | undefined;
    setReimbursement(receiptIds: readonly Id[], reimbursement: ReimbursementState): void;
    markSubmitted(receiptIds: readonly Id[], submission: Submission): void;
    /** Records that a report went out which held these shares. */
    markSharesSubmitted(shareIds: readonly Id[]): void;
    setAssignmentReimbursement(
      assignmentId: Id,
      step: StatusStep,
      sentShareIds?: readonly Id[],
    ): void;
    /** Takes receipts off the list of unmatched ones, or puts them back. */
    setDismissed(receiptIds: readonly Id[], dismissed: boolean): void;
    /** Applies the rules now in force to the receipts of these shifts. */
    reclassifyForShifts(shiftIds: readonly Id[]): void;
    /** Null clears a field. */
    setReceiptFields(receiptId: Id, fields: AuditValues, by?: EditActor): void;
  };

/** The shares of these receipts without states of their own: what a receipt says holds for all. */
function followingReceipts(
  receiptIds: ReadonlySet<Id>,
  allocations: readonly Allocation[],
): Allocation[] {
  return allocations.map((share) => {
    if (!receiptIds.has(share.receiptId)) return share;
    const { reimbursement: _own, ...rest } = share;
    return rest;
  });
}

/**
 * Marks the shares whose money is somewhere else now: when another phone changes their receipt at
 * the same time, they stay where it went.
 */
function withMovesMarked(
  before: Pick<StoreState, 'allocations' | 'receipts'>,
  after: readonly Allocation[],
  changed: readonly Receipt[],
  now: Timestamp,
): Allocation[] {
  const receipts = new Map(changed.map((receipt) => [receipt.id, receipt]));
  const previous = new Map(
    before.receipts.filter(({ id }) => receipts.has(id)).map((receipt) => [receipt.id, receipt]),
  );
  // Walks the shares as they were and looks up each new one at the same position, so `after` must
  // list the same shares in the same order; one added at its end would be lost.
  return before.allocations.map((share, position) => {
    const [receiptBefore, receipt] = [previous.get(share.receiptId), receipts.get(share.receiptId)];
    if (!receiptBefore || !receipt) return share;
    const next = after[position] ?? share;
    // Compares the states that hold in effect, not the share's own field: a share with its own
    // 'submitted' that now follows a receipt that is 'submitted' has not moved, so it gets no new
    // edit time.
    const isStill =
      allocationReimbursement(next, receipt) === allocationReimbursement(share, receiptBefore);
    return isStill ? next : { ...next, userEditedAt: now };
  });
}

/** A draft or a charge may wait on several phones. */
function idFromSource(state: StoreState, sourceId: Id | undefined): Id | undefined {
  // Phones that save the same source start from the same id, such as `rcpt_d1` for a draft `d1`.
  // Without a source the result is undefined, and `saveReceipt` falls back to a new id.
  return sourceId && idInCommon(state, 'receipts', `rcpt_${sourceId}`);
}

/** A first version to compare with, and what the user corrected in it before saving. */
function firstVersion(state: StoreState, receipt: Receipt, now: Timestamp): Receipt {
  // Looks in the snapshot taken before the draft is consumed; if the draft isn't there, the
  // receipt itself becomes the first version.
  const draft = receipt.draftId && state.drafts.find(({ id }) => id === receipt.draftId);
  if (!draft) return { ...receipt, original: originalFromReceipt(receipt), history: [] };
  const original = originalFromDraft(draft);
  // If 1200 cents were read and the user saves 1250, the first version keeps 1200 and the history
  // starts with that correction.
  const history = diffValues(original.values, auditValues(receipt), 'user', now);
  return { ...receipt, original, history };
}

export const createReceiptsSlice: CreateSlice<ReceiptsSlice> = (set, get) => {
  /** Moves the money of receipts as the user's edit, each with an entry in its history. */
  function moveMoney(
    receiptIds: ReadonlySet<Id>,
    allocations: Allocation[],
    change: (receipt: Receipt) => Receipt,
  ): void {
    const state = get();
    const now = nowIso();
    // Looking up the rules of many receipts among all the allocations would take too long.
    const own = allocations.filter((share) => receiptIds.has(share.receiptId));
    const changed = state.receipts
      .filter(({ id }) => receiptIds.has(id))
      .map((receipt) => {
        const next = edited(change(receipt), now);
        // What a report has claimed is paid back also under newer rules.
        return receipt.classification === 'reimbursable'
          ? recordEdits(next, receipt, 'user', now)
          : commitEdit(state, receipt, next, now, { allocations: own });
      });
    // One `set` for both lists, so that no subscriber sees a receipt's new state beside the old
    // states of its shares. The snapshot from before gives `withMovesMarked` the states to compare
    // with.
    set({
      allocations: withMovesMarked(state, allocations, changed, now),
      receipts: withReplaced(state.receipts, changed),
    });
  }

  // The ids in `receipts` decide what is stored: a share changed in `allocations` whose receipt
  // isn't in that map keeps its old state, because `withMovesMarked` passes it over.
  function applyShares({ allocations, receipts }: ReimbursementChange): void {
    moveMoney(new Set(receipts.keys()), allocations, (receipt) =>
      withReimbursement(receipt, receipts.get(receipt.id) ?? receipt.reimbursement),
    );
  }

  function split(splits: Splits, countChoice: boolean): MerchantRuleCandidate | undefined {
    const { change, proposal } = splitReceipts(get(), splits, countChoice);
    set(change);
    return proposal;
  }

  return {
    ...createDraftsSlice(set, get),
    ...createMerchantRulesSlice(set, get),
    receipts: [],
    allocations: [],

    saveReceipt({ originalImageUri, transactionId, ...input }) {
      const state = get();
      const now = nowIso();
      const previous = state.receipts.find(({ id }) => id === input.id);
      // The input goes over the stored receipt, so a key given as undefined overwrites its field,
      // except where a `??` below falls back to the old value or a default. A class in the input
      // counts as the user's choice, and later saves without one keep that mark, so the rules no
      // longer change it.
      const next: Receipt = {
        ...previous,
        ...input,
        id: input.id ?? idFromSource(state, input.draftId ?? transactionId) ?? createId('rcpt'),
        reimbursement: input.reimbursement ?? previous?.reimbursement ?? 'none',
        currency: input.currency ?? previous?.currency ?? 'USD',
        draftId: input.draftId ?? previous?.draftId,
        classification: input.classification ?? previous?.classification ?? 'personal',
        classificationSetByUser:
          input.classification !== undefined || (previous?.classificationSetByUser ?? false),
        original: previous?.original,
        history: previous?.history,
        collapsedHistory: previous?.collapsedHistory,
        createdAt: previous?.createdAt ?? now,
        updatedAt: now,
        userEditedAt: now,
      };
      // A new receipt is classified before its first version is made, so that version starts from
      // the class that the rules gave. An edit gets its class within `commitEdit`, as an entry by
      // the rules.
      const receipt = withOriginalPhoto(
        previous
          ? commitEdit(state, previous, next, now)
          : firstVersion(state, classified(state, next), now),
        originalImageUri,
      );
      // A changed amount has to reach the shares, so an edit stores both lists; a new receipt goes
      // to the front and leaves the allocations alone.
      set(
        previous
          ? {
              receipts: withReplaced(state.receipts, [receipt]),
              allocations: rescaleAllocations(previous, receipt, state.allocations),
            }
          : { receipts: [receipt, ...state.receipts] },
      );
      // Comes after the receipt is stored, so that the draft doesn't leave the list before its
      // receipt is there. An edit that passes no `draftId` consumes nothing, even if the stored
      // receipt has one.
      if (input.draftId) state.consumeDraft(input.draftId);
      return receipt.id;
    },

    deleteReceipt: (receiptId) => get().deleteReceipts([receiptId]),

    deleteReceipts(receiptIds) {
      const ids = new Set(receiptIds);
      // Shares go with their receipts, or shifts would hold allocations that point to nothing.
      set(({ allocations, receipts }) => ({
        receipts: receipts.filter(({ id }) => !ids.has(id)),
        allocations: allocations.filter((share) => !ids.has(share.receiptId)),
      }));
    },

    setAllocations: (receiptId, shares, { countChoice = true } = {}) =>
      split(new Map([[receiptId, shares]]), countChoice),

    splitReceipts: (splits) => split(splits, true),

    setReimbursement(receiptIds, reimbursement) {
      const ids = new Set(receiptIds);
      // Shares lose their own states first; otherwise one marked by itself would keep its old
      // state and not follow the receipt.
      const allocations = followingReceipts(ids, get().allocations);
      moveMoney(ids, allocations, (receipt) => withReimbursement(receipt, reimbursement));
    },

    markSubmitted(receiptIds, submission) {
      const ids = new Set(receiptIds);
      const allocations = allocationsAfterSubmission(ids, get().allocations);
      moveMoney(ids, allocations, (receipt) => withSubmission(receipt, submission));
    },

    markSharesSubmitted(shareIds) {
      const ids = new Set(shareIds);
      // Picks single shares, so one part of a split receipt can be sent while another waits;
      // `applyShares` then writes the receipts that this touches.
      applyShares(moveShares(get(), ({ id }) => ids.has(id), moveForwardTo('submitted')));
    },

    setAssignmentReimbursement(assignmentId, step, sentShareIds) {
      // An empty list becomes an empty set and stays different from no list, which is passed on as
      // undefined.
      const sentIds = sentShareIds && new Set(sentShareIds);
      applyShares(assignmentReimbursementChange(assignmentId, step, get(), sentIds));
    },

    setDismissed(receiptIds, dismissed) {
      const ids = new Set(receiptIds);
      const now = nowIso();
      set(({ receipts }) => ({
        receipts: receipts.map((receipt) => {
          if (!ids.has(receipt.id)) return receipt;
          // Dismissing a receipt twice renews its time. No history entry is written, since this
          // doesn't go through `commitEdit`.
          const next = dismissed ? { ...receipt, dismissedAt: now } : undismissed(receipt);
          return edited(next, now);
        }),
      }));
    },

    reclassifyForShifts: (shiftIds) => set((state) => reclassified(state, shiftIds, nowIso())),

    setReceiptFields(receiptId, fields, by) {
      const state = get();
      const previous = state.receipts.find(({ id }) => id === receiptId);
      if (!previous) return;

      const now = nowIso();
      const values = { ...fields };
      for (const field of NEVER_EMPTY) {
        // Null would clear the field, so for these it is dropped and the old value stays; `==`
        // catches undefined as well.
        if (values[field] == null) delete values[field];
      }
      const changed = withFieldValues(previous, values);
      // Back at 'none', what was noted about a submission goes too. A given class is marked as the
      // user's before `commitEdit` runs, or the rules could replace it at once.
      const next = {
        ...(values.reimbursement === 'none' ? withoutSubmission(changed) : changed),
        ...(values.classification !== undefined && { classificationSetByUser: true }),
      };
      const receipt = commitEdit(state, previous, edited(next, now), now, { by });
      const { allocations } = state;
      // With a state given, the shares drop their own and follow the receipt. `withMovesMarked`
      // pairs by position, so it gets them before they are rescaled.
      const shares = values.reimbursement
        ? withMovesMarked(
            state,
            followingReceipts(new Set([receiptId]), allocations),
            [receipt],
            now,
          )
        : allocations;
      set({
        receipts: withReplaced(state.receipts, [receipt]),
        allocations: rescaleAllocations(previous, receipt, shares),
      });
    },
  };
};
