import type { HeldAlert } from '../records/held-alert';
import type { QuietHours } from '../records/notification-preferences';
import { findById } from '../values/find-by-id';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import type { NotificationEvent } from './notification-event';
import { timedAlertTime } from './quiet-hours';
import { isOfOtherStart, isOfSameShift } from './shift-reminder-key';

/** The phone as a plan finds it. */
export type AlertingPhone = {
  /** What earlier plans left on it. */
  readonly alerts: readonly HeldAlert[];
  /** Where it is. After a flight, the app may still reckon in the zone before. */
  readonly timeZone?: string;
  /** The keys of what the user was told, on the phone or in the app. */
  readonly told?: readonly string[];
};

export type Reminder = Pick<NotificationEvent, 'key' | 'expiresAt'> & {
  readonly notBefore: Timestamp;
};

export type ReminderAlert = {
  /** When it comes, came, or would have come. */
  readonly fireAt: Timestamp;
  /** Its time is over where the phone is now, and it has yet to come. */
  readonly isLate: boolean;
};

/**
 * When a reminder comes. Whether it has come is told by the time for which the phone had it: on a
 * flight, the clock of the place skips that time, or reaches it once more.
 */
export function reminderAlert(
  { key, notBefore, expiresAt }: Reminder,
  now: Timestamp,
  quietHours: QuietHours,
  phone: AlertingPhone,
): ReminderAlert {
  const isPast = (time: Timestamp) => Date.parse(time) <= Date.parse(now);
  const held = findById(phone.alerts, key);
  if (held && isPast(held.fireAt)) return { fireAt: held.fireAt, isLate: false };

  const end = expiresAt === undefined ? undefined : new Date(expiresAt);
  const timeFrom = (wanted: Timestamp) =>
    toTimestamp(timedAlertTime(new Date(wanted), end, quietHours, phone.timeZone));
  const fireAt = timeFrom(notBefore);
  const isAwaited = () =>
    phone.alerts.some(
      ({ id, fireAt: heldFor }) => (id === key || isOfSameShift(id, key)) && !isPast(heldFor),
    );
  const isToldOtherwise = () =>
    [...phone.alerts.map(({ id }) => id), ...(phone.told ?? [])].some((id) =>
      isOfOtherStart(id, key),
    );
  // Nobody waits for what was never on the phone, such as the reminder of a shift accepted late. But
  // who was told another start would come at that.
  if (!isPast(fireAt) || !(isAwaited() || isToldOtherwise())) return { fireAt, isLate: false };
  return { fireAt: timeFrom(now), isLate: true };
}
