import type { CandidateShift } from '../../records/candidate-shift';
import type { InboxItem } from '../../records/inbox-item';
import { isAwaitingConfirmation } from '../../shifts/confirmation';
import type { GroupedWords } from '../notification-categories';
import type { NotificationEvent } from '../notification-event';
import { wordsFor } from '../plan-notifications';
import { AUTO_ADDED_KEY, candidateEvents, draftEvents, shiftChangeEvents } from './news-events';
import { storedEvents, type NotifiedState } from './stored-events';
import { TOLD_LISTS } from './told-lists';

type ToldState = NotifiedState & { readonly candidates: readonly CandidateShift[] };

/** As if the user had not heard of anything yet. */
function untold(state: ToldState): ToldState {
  const { cloudBackup } = state;
  const { failureStreak } = cloudBackup;
  return {
    ...state,
    ...Object.fromEntries(TOLD_LISTS.map((list) => [list, []] as const)),
    lastAgingNoticeAt: null,
    cloudBackup: {
      ...cloudBackup,
      failureStreak: failureStreak && { ...failureStreak, notified: false },
    },
  };
}

/** Whether an item tells of the same: some keys name the occasion on which it was told, too. */
function tellsOf({ category, keys }: InboxItem, event: NotificationEvent): boolean {
  if (event.category !== category) return false;
  if (event.category === 'receipt_unmatched') return true;
  if (event.category !== 'sync_problem') return keys.includes(event.key);
  return keys.some((key) => key.startsWith(`sync_problem:${event.shiftId}:`));
}

/**
 * Gives the test of whether there is still reason for what an inbox item tells, and what it has to
 * say then. Its alert may wait a night, in which a backup goes through or the user reviews a shift.
 */
export function reasonTest(
  state: ToldState,
  moment: Parameters<typeof storedEvents>[1],
): (item: InboxItem) => GroupedWords | undefined {
  let events: readonly NotificationEvent[] | undefined;
  const eventsNow = () => [
    ...candidateEvents(state.candidates.filter(({ status }) => status === 'pending')),
    ...draftEvents(state.drafts.filter(({ deletedAt }) => !deletedAt)),
    ...shiftChangeEvents(
      state.changedShiftIds.map((shiftId) => ({
        shiftId,
        kind: 'changed',
        hasLinkedReceipts: true,
      })),
      moment.now,
    ),
    ...storedEvents(untold(state), moment),
  ];
  return (item) => {
    if (item.keys.some((key) => key.startsWith(AUTO_ADDED_KEY))) {
      const isToConfirm = state.shifts.some(
        (shift) => !shift.deletedAt && isAwaitingConfirmation(shift),
      );
      return isToConfirm ? item : undefined;
    }
    events ??= eventsNow();
    const remaining = events.filter((event) => tellsOf(item, event));
    return remaining.length > 0 ? wordsFor(remaining) : undefined;
  };
}
