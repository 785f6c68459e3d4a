import { timestampToDateKey } from '../dates/local-dates';
import type { InboxItem } from '../records/inbox-item';
import { compareNames, compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import { MAX_SCHEDULED_ALERTS, type LocalAlert } from './local-alert';
import {
  CATEGORY_PRIORITY_RANK,
  categoryPriority,
  digestCopy,
  type NotificationCategory,
  type NotificationPriority,
} from './notification-categories';
import type { NotificationEvent } from './notification-event';
import type { EffectivePreferences } from './notification-settings';
import { outsideQuietHours, timedAlertTime } from './quiet-hours';

export type NotificationPlan = {
  /** The new items, the latest first. */
  readonly inbox: InboxItem[];
  /** To alert about at once. */
  readonly present: LocalAlert[];
  /** What is to wait on the phone, the earliest first. */
  readonly scheduled: LocalAlert[];
  /** The events of which the user needn't hear again. */
  readonly delivered: NotificationEvent[];
};

/**
 * Decides what the user is told, and when. An event with a time of its own is planned anew each
 * time, and enters the inbox once its alert has come. All others enter it at once, those of a
 * category as one item, and alert if the day has room for it.
 */
export function planNotifications({
  events,
  preferences,
  inbox,
  suppressedKeys = [],
  hasReason = () => true,
  now,
}: {
  readonly events: readonly NotificationEvent[];
  readonly preferences: EffectivePreferences;
  readonly inbox: readonly InboxItem[];
  readonly suppressedKeys?: readonly string[];
  /** Whether an item whose alert still waits is worth it. */
  readonly hasReason?: (item: InboxItem) => boolean;
  readonly now: Timestamp;
}): NotificationPlan {
  const { categories, quietHours, dailyCap } = preferences;
  const isPast = (time: Timestamp) => Date.parse(time) <= Date.parse(now);

  const wanted = acceptedEvents(
    events.filter(({ category, expiresAt }) => categories[category] && !(expiresAt && isPast(expiresAt))),
    [...inbox.flatMap(({ keys }) => keys), ...suppressedKeys],
  );
  const timed = wanted.flatMap((event) => {
    const { notBefore, expiresAt } = event;
    if (notBefore === undefined) return [];
    const end = expiresAt === undefined ? undefined : new Date(expiresAt);
    return { event, fireAt: toTimestamp(timedAlertTime(new Date(notBefore), end, quietHours)) };
  });
  const due = timed.filter(({ fireAt }) => isPast(fireAt));
  // Its alert is the one that an earlier plan left on the phone.
  const dueItems = due.map(({ event, fireAt }) => ({
    ...itemOf([event], fireAt),
    alertAt: fireAt,
  }));

  const untimed = wanted.filter(({ notBefore }) => notBefore === undefined);
  const groupAt = toTimestamp(outsideQuietHours(new Date(now), quietHours));
  const groupItems = groupsOf(untimed).map((group) => itemOf(group, now));

  const waitingItems = inbox.filter(
    (item) =>
      item.alertAt !== undefined &&
      !isPast(item.alertAt) &&
      item.readAt === undefined &&
      categories[item.category] &&
      hasReason(item),
  );
  const candidates: Candidate[] = [
    ...waitingItems.map((item) => candidateOf(item, item.alertAt!)),
    ...groupItems.map((item) => candidateOf(item, groupAt)),
    ...timed
      .filter(({ fireAt }) => !isPast(fireAt))
      .map(({ event, fireAt }) => candidateOf({ ...event, id: event.key }, fireAt)),
  ];
  const fired = [...inbox, ...dueItems].flatMap(({ alertAt }) =>
    alertAt !== undefined && isPast(alertAt) ? timestampToDateKey(alertAt) : [],
  );
  const alerts = withinDailyCap(candidates, fired, dailyCap).map(({ alert }) => alert);
  const alerting = new Set(alerts.map(({ id }) => id));

  return {
    inbox: [
      ...groupItems.map((item) => (alerting.has(item.id) ? { ...item, alertAt: groupAt } : item)),
      ...dueItems,
    ].sort((a, b) => compareText(b.createdAt, a.createdAt)),
    present: alerts.filter(({ fireAt }) => isPast(fireAt)).map((alert) => ({ ...alert, fireAt: now })),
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

function itemOf(events: readonly NotificationEvent[], createdAt: Timestamp): InboxItem {
  const first = events[0]!;
  const { category, key } = first;
  const isAlone = events.length === 1;
  const { title, body, url } = isAlone ? first : digestCopy(category, events);
  return {
    id: isAlone ? key : `digest:${key}:${events.length}`,
    category,
    title,
    body,
    url,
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
