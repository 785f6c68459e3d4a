import { timestampToDateKey } from '../dates/local-dates';
import type { InboxItem } from '../records/inbox-item';
import { compareNames, compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { isSame } from '../values/is-same';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import { AUTO_ADDED_KEY } from './events/news-events';
import { MAX_SCHEDULED_ALERTS, type LocalAlert } from './local-alert';
import {
  CATEGORY_PRIORITY_RANK,
  categoryPriority,
  digestCopy,
  type GroupedWords,
  type NotificationCategory,
  type NotificationPriority,
} from './notification-categories';
import type { NotificationEvent } from './notification-event';
import type { EffectivePreferences } from './notification-settings';
import { outsideQuietHours } from './quiet-hours';
import { reminderAlert, type AlertingPhone } from './reminder-alert';

export type NotificationPlan = {
  /** The new items, the latest first. */
  readonly inbox: InboxItem[];
  /** The known items whose alert has another time or other words by now. */
  readonly changedItems: InboxItem[];
  /** To alert about at once. */
  readonly present: LocalAlert[];
  /** What is to wait on the phone, the earliest first. */
  readonly scheduled: LocalAlert[];
  /** The events of which the user needn't hear again. */
  readonly delivered: NotificationEvent[];
};

/**
 * Decides what the user is told, and when. An event with a time of its own is planned anew each
 * time, and enters the inbox once its alert comes. All others enter it at once, those of a
 * category as one item, and alert if the day has room for it.
 */
export function planNotifications({
  events,
  preferences,
  inbox,
  suppressedKeys = [],
  wordsNow = (item) => item,
  phone = { alerts: [] },
  now,
}: {
  readonly events: readonly NotificationEvent[];
  readonly preferences: EffectivePreferences;
  readonly inbox: readonly InboxItem[];
  readonly suppressedKeys?: readonly string[];
  /** What an item whose alert waits has to say by now, if there is still reason for it. */
  readonly wordsNow?: (item: InboxItem) => GroupedWords | undefined;
  readonly phone?: AlertingPhone;
  readonly now: Timestamp;
}): NotificationPlan {
  const { categories, quietHours, dailyCap } = preferences;
  const isPast = (time: Timestamp) => Date.parse(time) <= Date.parse(now);

  const wanted = acceptedEvents(
    events.filter(
      ({ category, expiresAt }) => categories[category] && !(expiresAt && isPast(expiresAt)),
    ),
    [...inbox.flatMap(({ keys }) => keys), ...suppressedKeys],
  );
  const reminders = wanted.flatMap((event) => {
    const { notBefore } = event;
    if (notBefore === undefined) return [];
    return { event, ...reminderAlert({ ...event, notBefore }, now, quietHours, phone) };
  });
  const due = reminders
    .filter(({ fireAt }) => isPast(fireAt))
    .map(({ event, fireAt, isLate }) => {
      return { event, isLate, item: { ...itemOf([event], fireAt), alertAt: fireAt } };
    });
  // Their alert is the one that an earlier plan left on the phone.
  const pastItems = due.flatMap(({ isLate, item }) => (isLate ? [] : item));
  const lateItems = due.flatMap(({ isLate, item }) => (isLate ? item : []));

  const untimed = wanted.filter(({ notBefore }) => notBefore === undefined);
  const groups = groupsOf(untimed);
  const groupAt = toTimestamp(outsideQuietHours(new Date(now), quietHours, phone.timeZone));

  const alerted = inbox.flatMap((item) => {
    const alertAt = findById(phone.alerts, item.id)?.fireAt ?? item.alertAt;
    return alertAt === undefined ? [] : { ...item, alertAt };
  });
  const rungItems = alerted.filter(({ alertAt }) => isPast(alertAt));
  const stillWaiting = alerted.flatMap((item) => {
    if (isPast(item.alertAt) || item.readAt !== undefined || !categories[item.category]) return [];
    const words = wordsNow(item);
    return words ? { ...item, ...words, alertAt: groupAt } : [];
  });
  // What comes in one by one at night is one alert in the morning.
  const hostOf = (group: readonly NotificationEvent[]) =>
    stillWaiting.find((item) => canJoin(group, item));
  const waitingItems = stillWaiting.map((item) => {
    const joining = groups.find((group) => hostOf(group) === item);
    if (!joining) return item;
    const joined = { ...item, keys: [...item.keys, ...joining.map(({ key }) => key)] };
    return { ...joined, ...wordsNow(joined) };
  });
  const newItems = [
    ...groups
      .filter((group) => !hostOf(group))
      .map((group) => ({ ...itemOf(group, now), alertAt: groupAt })),
    ...lateItems,
  ];

  const candidates = [
    ...[...waitingItems, ...newItems].map((item) => candidateOf(item, item.alertAt)),
    ...reminders
      .filter(({ fireAt }) => !isPast(fireAt))
      .map(({ event, fireAt }) => candidateOf({ ...event, id: event.key }, fireAt)),
  ];
  const fired = [...rungItems, ...pastItems].map(({ alertAt }) => timestampToDateKey(alertAt));
  const alerts = withinDailyCap(candidates, fired, dailyCap).map(({ alert }) => alert);
  const alerting = new Set(alerts.map(({ id }) => id));

  return {
    inbox: [
      ...newItems.map(({ alertAt, ...item }) =>
        alerting.has(item.id) ? { ...item, alertAt } : item,
      ),
      ...pastItems,
    ].sort((a, b) => compareText(b.createdAt, a.createdAt)),
    changedItems: [...rungItems, ...waitingItems].filter(
      (item) => !isSame(item, findById(inbox, item.id)),
    ),
    present: alerts
      .filter(({ fireAt }) => isPast(fireAt))
      .map((alert) => ({ ...alert, fireAt: now })),
    scheduled: alerts
      .filter(({ fireAt }) => !isPast(fireAt))
      .sort((a, b) => compareText(a.fireAt, b.fireAt))
      .slice(0, MAX_SCHEDULED_ALERTS),
    delivered: [...untimed, ...due.map(({ event }) => event)],
  };
}

/** Each key once, and none that is known. */
function acceptedEvents(
  events: readonly NotificationEvent[],
  knownKeys: readonly string[],
): NotificationEvent[] {
  const seen = new Set(knownKeys);
  return events.filter(({ key }) => {
    const isNew = !seen.has(key);
    seen.add(key);
    return isNew;
  });
}

const PRIORITY_WEIGHT: Readonly<Record<NotificationPriority, number>> = {
  low: 0,
  normal: 1,
  high: 2,
};

function highestPriority(events: readonly NotificationEvent[]): NotificationPriority {
  return events.reduce<NotificationPriority>(
    (highest, { priority }) =>
      PRIORITY_WEIGHT[priority] > PRIORITY_WEIGHT[highest] ? priority : highest,
    'low',
  );
}

/** The events that share an item, the most important first. */
function groupsOf(events: readonly NotificationEvent[]): NotificationEvent[][] {
  const groups = new Map<string, NotificationEvent[]>();
  for (const event of events) appendTo(groups, event.isGroup ? event.key : event.category, event);
  const weightOf = (group: readonly NotificationEvent[]) => PRIORITY_WEIGHT[highestPriority(group)];
  return [...groups.values()].sort((a, b) => weightOf(b) - weightOf(a));
}

/** Words that count what one sync has added can't count anything else. */
function canJoin(group: readonly NotificationEvent[], { category, keys }: InboxItem): boolean {
  const [first] = group;
  if (first?.category !== category || first.isGroup) return false;
  return !keys.some((key) => key.startsWith(AUTO_ADDED_KEY));
}

/** What an item for these events of a category says. */
export function wordsFor(events: readonly NotificationEvent[]): GroupedWords {
  const first = events[0]!;
  const { title, body, url } = events.length === 1 ? first : digestCopy(first.category, events);
  return { title, body, url };
}

function itemOf(events: readonly NotificationEvent[], createdAt: Timestamp): InboxItem {
  const { category, key } = events[0]!;
  return {
    id: events.length === 1 ? key : `digest:${key}:${events.length}`,
    category,
    ...wordsFor(events),
    keys: events.map((event) => event.key),
    priority: highestPriority(events),
    createdAt,
  };
}

/** An alert that comes if its day has room for it. */
type Candidate = {
  readonly alert: LocalAlert;
  readonly category: NotificationCategory;
  readonly priority: NotificationPriority;
};

function candidateOf(
  subject: Omit<LocalAlert, 'fireAt'> & Pick<InboxItem, 'category' | 'priority'>,
  fireAt: Timestamp,
): Candidate {
  const { id, title, body, url, category, priority = 'normal' } = subject;
  return { alert: { id, title, body, url, fireAt }, category, priority };
}

/** The candidates that alert, in their given order. `fired` names the day of each earlier alert. */
function withinDailyCap(
  candidates: readonly Candidate[],
  fired: readonly DateKey[],
  dailyCap: number,
): Candidate[] {
  const counts = new Map<DateKey, number>();
  const count = (day: DateKey) => counts.set(day, (counts.get(day) ?? 0) + 1);
  fired.forEach(count);

  const rankOf = ({ category }: Candidate) => CATEGORY_PRIORITY_RANK[categoryPriority(category)];
  const byImportance = [...candidates].sort(
    (a, b) =>
      rankOf(b) - rankOf(a) ||
      PRIORITY_WEIGHT[b.priority] - PRIORITY_WEIGHT[a.priority] ||
      compareText(a.alert.fireAt, b.alert.fireAt) ||
      compareNames(a.alert.id, b.alert.id),
  );
  const passing = new Set(
    byImportance.filter((candidate) => {
      const day = timestampToDateKey(candidate.alert.fireAt);
      // A shift won't wait, however much else there was to tell on its day.
      const isCritical = categoryPriority(candidate.category) === 'critical';
      if (!isCritical && (counts.get(day) ?? 0) >= dailyCap) return false;
      count(day);
      return true;
    }),
  );
  return candidates.filter((candidate) => passing.has(candidate));
}
