import { markBackupFailureNotified } from '@/domain/backup/failure-streak';
import type { SyncNotice } from '@/domain/calendar/sync-records';
import type { HandledErrorLevel } from '@/domain/error-reports/report-context';
import { reasonTest } from '@/domain/notifications/events/lasting-reasons';
import {
  autoAddedShiftEvents,
  candidateEvents,
  draftEvents,
  shiftChangeEvents,
} from '@/domain/notifications/events/news-events';
import { legacyNoticeMarks } from '@/domain/notifications/events/notice-marks';
import { storedEvents } from '@/domain/notifications/events/stored-events';
import { unreadCount } from '@/domain/notifications/inbox';
import type { NotificationEvent } from '@/domain/notifications/notification-event';
import { notificationPreferencesOf } from '@/domain/notifications/notification-settings';
import { planNotifications } from '@/domain/notifications/plan-notifications';
import { isOutdatedReminder } from '@/domain/notifications/shift-reminder-key';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { ReceiptDraft } from '@/domain/records/draft';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { notAmong } from '@/domain/values/merge-by-id';
import { appActivity } from '@/platform/app-activity';
import { clock, nowIso } from '@/platform/clock';
import { whenQuiet } from '@/platform/when-quiet';
import type { StoreState } from '@/store/state';
import { saveNow, useStore } from '@/store/store';
import { settleWithin } from '@/store/time-limits';
import { config } from '../config';
import { reportHandledAs } from '../error-reports/reporter';
import { addDueRecurringDrafts } from '../receipts/recurring-drafts';
import { deliverPlan, syncBadge } from './deliver-plan';
import { inDeliveryTurn } from './delivery-turns';
import { localChannel } from './local-channel';

// The one way by which the user hears of anything. Each delivery looks at all that is stored, so
// that nothing has to remember to take a reminder back.

type News = (state: StoreState) => NotificationEvent[];

const NO_NEWS: News = () => [];

const SAVE_MS = 20_000;

function deliver(news: News): Promise<void> {
  return inDeliveryTurn(async () => {
    // A sync that ends after the user has signed out would bring all reminders back.
    if (!useStore.getState().session) return;
    const now = nowIso();
    addDueRecurringDrafts(now);
    const rung = useStore
      .getState()
      .alertsOnPhone.filter(({ fireAt }) => Date.parse(fireAt) <= Date.parse(now));
    useStore.getState().forgetOtherStarts(rung.map(({ id }) => id));
    const state = useStore.getState();
    const preferences = notificationPreferencesOf(state);
    const { agingReceiptDays } = config;
    const { notificationInbox: inbox, notificationSuppressedKeys: suppressedKeys } = state;
    const phone = {
      alerts: state.alertsOnPhone,
      timeZone: clock.timeZone(),
      told: [...inbox.flatMap(({ keys }) => keys), ...suppressedKeys],
    };
    const moment = { now, preferences, phone, agingReceiptDays };
    const events = [...news(state), ...storedEvents(state, moment)];
    const plan = planNotifications({
      events,
      preferences,
      inbox,
      suppressedKeys,
      wordsNow: reasonTest(state, moment),
      phone,
      now,
    });
    state.changeInboxItems(plan.changedItems);
    state.addInboxItems(plan.inbox);
    noteDelivered(plan.delivered);
    // On the first day of a shift of whole days nothing tells of its reminder any more. Across the date
    // line, that day is yet to come once more.
    const { notificationInbox } = useStore.getState();
    const untold = rung.filter(({ id }) => !findById(notificationInbox, id));
    state.suppressNotifications(untold.map(({ id }) => id));
    state.forgetOtherStarts(plan.delivered.map(({ key }) => key));
    // Each is told now: should the phone fail, the next delivery would take it for the latest word.
    state.noteAlertsOnPhone(notAmong(phone.alerts, rung));

    // The next start would begin from what is saved, and alert about the same again. What was to come
    // later comes now in any case, as it no longer waits on the phone, and so does a reminder: the hour
    // of a shift is better told twice than not at all.
    const isSaved = plan.present.length === 0 || (await isSavedInTime());
    const reminders = plan.delivered.flatMap((event) => (event.notBefore ? event.key : []));
    const present = plan.present.filter(
      ({ id }) => isSaved || findById(phone.alerts, id) || reminders.includes(id),
    );
    const keys = events.map(({ key }) => key);
    const isOutdated = (id: string) => isOutdatedReminder(id, keys);
    await deliverPlan(localChannel, { ...plan, present }, state.noteAlertsOnPhone, isOutdated);
    await syncNotificationBadge();
  });
}

/** A file that never answers would hold up all later deliveries, and the reminders of shifts. */
async function isSavedInTime(): Promise<boolean> {
  const saved = await settleWithin(saveNow, SAVE_MS, clock, 'Saving what is told');
  return saved.ok && saved.value;
}

/** What is noted stays told when its item has left the inbox. */
function noteDelivered(events: readonly NotificationEvent[]): void {
  const marks = legacyNoticeMarks(events);
  const state = useStore.getState();
  if (marks.agingReceipts) state.markAgingNotice();
  if (marks.closeoutIds.length > 0) state.markCloseoutNotices(marks.closeoutIds);
  if (marks.invoiceIds.length > 0) state.markOverdueNotices(marks.invoiceIds);
  if (marks.timesheetKeys.length > 0) state.markTimesheetNotices(marks.timesheetKeys);
  if (marks.retirementKeys.length > 0) state.markRetirementReminders(marks.retirementKeys);
  if (marks.backupFailure) {
    const { failureStreak = null } = state.cloudBackup;
    state.setCloudBackup({ failureStreak: markBackupFailureNotified(failureStreak) });
  }
}

/** Brings all reminders in line with what is stored. */
export function refreshNotifications(): Promise<void> {
  return deliver(NO_NEWS);
}

/** The same for who doesn't wait for it: a failure is reported, with what it came after. */
export function refreshNotificationsAfter(operation: string, level?: HandledErrorLevel): void {
  refreshNotifications().catch(reportHandledAs('notifications', { level, detail: { operation } }));
}

/** As it is stored now: the user may have deleted everything while the news waited. */
function storedNow<T extends { id: Id }>(news: readonly { id: Id }[], records: readonly T[]): T[] {
  return news.flatMap(({ id }) => findById(records, id) ?? []);
}

/** Tells what a sync found: shifts to review, changes of known ones, and those it added itself. */
export function notifyCalendarSync(
  newCandidates: readonly CandidateShift[],
  notices: readonly SyncNotice[],
  autoAdded: readonly CandidateShift[] = [],
): Promise<void> {
  const now = nowIso();
  return deliver(({ candidates, shifts }) => [
    ...candidateEvents(
      storedNow(newCandidates, candidates).filter(({ status }) => status === 'pending'),
    ),
    ...autoAddedShiftEvents(storedNow(autoAdded, candidates), now),
    ...shiftChangeEvents(
      notices.filter(({ shiftId }) => findById(shifts, shiftId)),
      now,
    ),
  ]);
}

export function notifyNewDrafts(newDrafts: readonly ReceiptDraft[]): Promise<void> {
  return deliver(({ drafts }) => draftEvents(storedNow(newDrafts, drafts)));
}

export function syncNotificationBadge(): Promise<void> {
  return syncBadge(localChannel, unreadCount(useStore.getState().notificationInbox));
}

/** Takes every alert off the phone, in turn: a delivery that runs would bring some of them back. */
export function clearNotifications(): Promise<void> {
  return inDeliveryTurn(async () => {
    useStore.getState().noteAlertsOnPhone([]);
    await localChannel.clearAll();
  });
}

const QUIET_MS = 1_000;

/** Keeps the reminders of shifts in step with the shifts, until the returned function is called. */
export function watchShiftReminders(): () => void {
  const refreshSoon = whenQuiet(QUIET_MS, () => refreshNotificationsAfter('shiftReminders'));
  const stopWatching = useStore.subscribe((state, previous) => {
    if (state.shifts === previous.shifts) return;
    if (notificationPreferencesOf(state).categories.shift_starting) refreshSoon.ask();
  });
  return () => {
    stopWatching();
    refreshSoon.stop();
  };
}

/**
 * What the user has settled needs no alert in the morning, and once they leave the app only the phone
 * can know. Until the returned function is called.
 */
export function watchLeaving(): () => void {
  return appActivity.subscribe((activity) => {
    const isWaiting = useStore.getState().alertsOnPhone.length > 0;
    if (activity === 'background' && isWaiting) refreshNotificationsAfter('leaving');
  });
}
