/*
 * Turns calendar finds, calendar changes, e-mailed receipts, offers and the state of the cloud
 * backup into notification events. The functions read no clock and no storage: records and times
 * are handed in, and an empty list means there is nothing to tell. What tells one piece of news
 * from another is its `key`, made from a record's id, from the start of a failure streak or from
 * the time of the sync. `offerEvents` and `backupFailedEvents` are run over stored state by
 * `stored-events`; the others need to be given what a sync or an import has just brought.
 */
import type { SyncNotice, SyncNoticeKind } from '../../calendar/sync-records';
import { pathTo } from '../../paths';
import type { CandidateShift } from '../../records/candidate-shift';
import type { CloudBackupSettings } from '../../records/cloud-backup-settings';
import type { ReceiptDraft } from '../../records/draft';
import type { Offer } from '../../records/offer';
import { plural } from '../../text/phrases';
import type { Timestamp } from '../../values/timestamp';
import { offerNotificationKey } from '../notification-categories';
import type { NotificationEvent } from '../notification-event';

// What came in from outside, or failed to get out.

export function candidateEvents(
  candidates: readonly Pick<CandidateShift, 'id'>[],
): NotificationEvent[] {
  // The key holds nothing but the category and the candidate's id, so telling of the same
  // candidate again yields the same key.
  return candidates.map(({ id }) => ({
    category: 'shift_discovered',
    key: `shift_discovered:${id}`,
    title: plural(1, 'new possible shift'),
    body: 'Review to accept or ignore.',
    url: pathTo('review'),
    priority: 'normal',
    candidateId: id,
  }));
}

/** Begins the key of what a sync has added; its time follows. */
export const AUTO_ADDED_KEY = 'shift_discovered:auto:';

/** One event for all shifts that a sync added without asking. */
export function autoAddedShiftEvents(
  candidates: readonly Pick<CandidateShift, 'id'>[],
  now: Timestamp,
): NotificationEvent[] {
  // Three candidates give a single event whose title counts 3 and whose `candidateId` is that of
  // the first. No candidates give no event, so the title can't announce zero shifts.
  const [first] = candidates;
  if (!first) return [];
  return [
    {
      category: 'shift_discovered',
      key: AUTO_ADDED_KEY + now,
      title: `Added ${plural(candidates.length, 'shift')} from your calendar`,
      body: 'Marked “Added automatically”. Review to confirm or undo.',
      url: pathTo('calendar'),
      priority: 'normal',
      isGroup: true,
      candidateId: first.id,
    },
  ];
}

/**
 * A changed shift is reported as moved. The `Record` over `SyncNoticeKind` makes the compiler ask
 * for an entry when a kind is added.
 */
const PROBLEMS: Readonly<Record<SyncNoticeKind, 'shift_moved' | 'shift_cancelled'>> = {
  moved: 'shift_moved',
  changed: 'shift_moved',
  cancelled: 'shift_cancelled',
};

/**
 * Only of shifts with receipts: their claims may have to change. A sync may note several changes of
 * one shift, which is still one shift to look at.
 */
export function shiftChangeEvents(
  notices: readonly SyncNotice[],
  now: Timestamp,
): NotificationEvent[] {
  // A later notice of a shift replaces an earlier one in the map, so the last in the list wins:
  // moved and then cancelled gives one event, with the problem `shift_cancelled`. The filter runs
  // after this, which means that the last notice also decides whether the shift counts as having
  // receipts.
  const latest = new Map(notices.map((notice) => [notice.shiftId, notice]));
  return [...latest.values()]
    .filter(({ hasLinkedReceipts }) => hasLinkedReceipts)
    .map(({ shiftId, kind }) => ({
      category: 'sync_problem',
      key: `sync_problem:${shiftId}:${kind}:${now}`,
      title: 'Shift changed in your calendar',
      body: '1 shift with receipts was moved or cancelled.',
      url: pathTo('shifts'),
      priority: 'high',
      shiftId,
      problem: PROBLEMS[kind],
    }));
}

/** Of receipts that came by e-mail. */
export function draftEvents(drafts: readonly Pick<ReceiptDraft, 'id'>[]): NotificationEvent[] {
  // Keyed by the draft's id alone, so one draft keeps one key.
  return drafts.map(({ id }) => ({
    category: 'receipt_forwarded',
    key: `receipt_forwarded:${id}`,
    title: `${plural(1, 'forwarded receipt')} to confirm`,
    body: 'Check the details before they are saved.',
    url: pathTo('drafts'),
    priority: 'normal',
    draftId: id,
  }));
}

export function offerEvents(
  offers: readonly Offer[],
  notificationsSince: Timestamp,
): NotificationEvent[] {
  // Times are compared as numbers, and strictly: an offer created at the very moment of
  // `notificationsSince` is left out, like those before it.
  const since = Date.parse(notificationsSince);
  return offers
    .filter(
      ({ status, deletedAt, createdAt }) =>
        status === 'open' && !deletedAt && Date.parse(createdAt) > since,
    )
    .map(({ id, facility }) => ({
      category: 'offer_received',
      key: offerNotificationKey(id),
      title: `New offer: ${facility}`,
      body: 'Compare it by what it really pays.',
      url: pathTo('offer', id),
      priority: 'normal',
      offerId: id,
    }));
}

export function backupFailedEvents({
  enabled,
  failureStreak,
}: Pick<CloudBackupSettings, 'enabled' | 'failureStreak'>): NotificationEvent[] {
  // A streak that is marked as notified stays silent. Since the key is made of the streak's start,
  // further failures in the same streak keep the key, and a new streak gets another.
  if (!enabled || !failureStreak || failureStreak.notified) return [];
  return [
    {
      category: 'backup_failed',
      key: `backup_failed:${failureStreak.since}`,
      title: 'Cloud backup failed',
      body: 'Your latest changes aren’t backed up yet. Open Cloud backup to try again.',
      url: pathTo('cloud-backup'),
      priority: 'normal',
    },
  ];
}
