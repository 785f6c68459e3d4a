import type { CandidateShift } from '../../records/candidate-shift';
import type { InboxItem } from '../../records/inbox-item';
import { NOTIFICATION_CATEGORY_INFO } from '../notification-categories';
import type { NotificationEvent } from '../notification-event';
import { AUTO_ADDED_KEY, candidateEvents, draftEvents } from './news-events';
import { storedEvents, type NotifiedState } from './stored-events';

type ToldState = NotifiedState & { readonly candidates: readonly CandidateShift[] };

/** As if the user had not heard of anything yet. */
function untold(state: ToldState): ToldState {
  const { cloudBackup } = state;
  const { failureStreak } = cloudBackup;
  return {
    ...state,
    lastAgingNoticeAt: null,
    closeoutNoticeIds: [],
    overdueNoticeIds: [],
    timesheetNoticeKeys: [],
    retirementReminderKeys: [],
    cloudBackup: {
      ...cloudBackup,
      failureStreak: failureStreak && { ...failureStreak, notified: false },
    },
  };
}

/**
 * Gives the test of whether there is still reason for what an inbox item tells. Its alert may wait a
 * night, in which a backup goes through or the user reviews the shifts.
 */
export function reasonTest(
  state: ToldState,
  moment: Parameters<typeof storedEvents>[1],
): (item: InboxItem) => boolean {
  let events: readonly NotificationEvent[] | undefined;
  const eventsNow = () => [
    ...candidateEvents(state.candidates.filter(({ status }) => status === 'pending')),
    ...draftEvents(state.drafts.filter(({ deletedAt }) => !deletedAt)),
    ...storedEvents(untold(state), moment),
  ];
  return ({ category, keys }) => {
    const { happened } = NOTIFICATION_CATEGORY_INFO[category];
    // So have shifts that a sync added, whose category otherwise tells of what waits for the user.
    if (happened || keys.some((key) => key.startsWith(AUTO_ADDED_KEY))) return true;
    events ??= eventsNow();
    return events.some(
      (event) =>
        event.category === category &&
        // Its key is the day on which it was told.
        (category === 'receipt_unmatched' || keys.includes(event.key)),
    );
  };
}
