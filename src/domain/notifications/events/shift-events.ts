import { hospitalOfShift } from '../../assignments/shift-hospital';
import { addDays } from '../../dates/calendar-days';
import { DAY_MS, HOUR_MS } from '../../dates/durations';
import { formatDateKey, formatTime } from '../../dates/format-dates';
import { toDateKey } from '../../dates/local-dates';
import { dateInZone } from '../../dates/zone-times';
import { pathTo } from '../../paths';
import type { TimeZone } from '../../places/time-zones';
import type { Assignment } from '../../records/assignment';
import type { Hospital } from '../../records/hospital';
import type { QuietHours, ShiftStartingLead } from '../../records/notification-preferences';
import type { Shift } from '../../records/shift';
import { takesPlace } from '../../shifts/confirmation';
import { clockNameThere, workTimeZone } from '../../shifts/hospital-days';
import { shiftEndDayOffset, shiftInstants, wholeDays } from '../../shifts/shift-days';
import { foldText } from '../../text/fold-text';
import { plural } from '../../text/phrases';
import type { DateKey } from '../../values/date-key';
import { toTimestamp, type Timestamp } from '../../values/timestamp';
import type { NotificationEvent } from '../notification-event';
import { reminderAlert, type AlertingPhone } from '../reminder-alert';
import { shiftStartingKey } from '../shift-reminder-key';
import { hourOf } from './reminder-time';

type ScheduledShifts = { readonly shifts: readonly Shift[] };

type ShiftTimes = { readonly shift: Shift; readonly start: number; readonly end: number };

/** The shifts that take place and that ended no longer than a day ago. */
function currentShifts({ shifts }: ScheduledShifts, now: number): ShiftTimes[] {
  // Comparing dates first spares reading the times of ten years of shifts.
  const earliest = addDays(toDateKey(new Date(now)), -3);
  return shifts
    .filter((shift) => shift.end >= earliest && takesPlace(shift))
    .map((shift) => ({ shift, ...shiftInstants(shift) }))
    .filter(({ end }) => end > now - DAY_MS);
}

/** Shifts that ended before the app began to notify are left alone. */
export function shiftCompletedEvents(
  records: ScheduledShifts,
  now: Timestamp,
  notificationsSince: Timestamp,
): NotificationEvent[] {
  const nowMs = Date.parse(now);
  const since = Date.parse(notificationsSince);
  return currentShifts(records, nowMs)
    .filter(({ end }) => end <= nowMs && end > since)
    .map(({ shift, end }) => ({
      category: 'shift_completed',
      key: `shift_completed:${shift.id}`,
      title: `${shift.title} is done`,
      body: 'Add receipts and mileage while they’re fresh.',
      url: pathTo('shift', shift.id),
      priority: 'low',
      expiresAt: toTimestamp(new Date(end + DAY_MS)),
      shiftId: shift.id,
    }));
}

const HORIZON_MS = 14 * DAY_MS;
const NIGHT_BEFORE_HOUR = 20;
const LEAD_HOURS = { '1h': 1, '2h': 2, '12h': 12 } as const;

/** The evening before the day on which a shift starts. */
const nightBefore = (start: Date): Date => hourOf(addDays(toDateKey(start), -1), NIGHT_BEFORE_HOUR);

/** When to remind of a shift, if that is in no quiet hours. */
export function shiftReminderTime(start: Date, lead: ShiftStartingLead): Date {
  if (lead === 'night_before') return nightBefore(start);
  return new Date(start.getTime() - LEAD_HOURS[lead] * HOUR_MS);
}

export function shiftStartingEvents(
  records: ScheduledShifts & {
    readonly assignments: readonly Assignment[];
    readonly hospitals: readonly Hospital[];
  },
  now: Timestamp,
  lead: ShiftStartingLead,
  quietHours: QuietHours,
  phone: AlertingPhone,
): NotificationEvent[] {
  const nowMs = Date.parse(now);
  return currentShifts(records, nowMs)
    .filter(({ start }) => start > nowMs && start <= nowMs + HORIZON_MS)
    .map((times) => {
      const { shift } = times;
      const hospital = hospitalOfShift(shift, records);
      const reminder = {
        key: shiftStartingKey(shift, lead),
        notBefore: toTimestamp(reminderTimeOf(times, lead)),
        expiresAt: toTimestamp(new Date(times.start)),
      };
      const { fireAt } = reminderAlert(reminder, now, quietHours, phone);
      const { when, body } = wholeDays(shift)
        ? { when: 'tomorrow', body: shift.location ?? '' }
        : startOfHours(times, lead, new Date(fireAt), workTimeZone(hospital, shift.location));
      return {
        category: 'shift_starting',
        ...reminder,
        title: `${nameOf(shift, hospital)} starts ${when}`,
        body,
        url: pathTo('shift', shift.id),
        priority: 'high',
        shiftId: shift.id,
      };
    });
}

/** Nobody knows when on its first day a shift of whole days begins: hours before midnight is night. */
function reminderTimeOf({ shift, start }: ShiftTimes, lead: ShiftStartingLead): Date {
  const starts = new Date(start);
  const wanted = shiftReminderTime(starts, lead);
  const evening = nightBefore(starts);
  return wholeDays(shift) && evening < wanted ? evening : wanted;
}

/**
 * When a shift starts, as it is called at the moment of the alert, and its hours. These are of the
 * clock there: the alert may have waited on the phone since before the flight there, and would
 * else name the hours from home.
 */
function startOfHours(
  { shift, start }: ShiftTimes,
  lead: ShiftStartingLead,
  alertAt: Date,
  zone: TimeZone | undefined,
): { readonly when: string; readonly body: string } {
  const [from, to] = [shift.start, shift.end].map((time) => formatTime(time, zone));
  const days = shiftEndDayOffset(shift.start, shift.end, zone);
  const clockName = clockNameThere(shift.start, zone);
  const there = clockName ? ` ${clockName}` : '';
  const hours = `${from} – ${to}${days > 0 ? ` +${days}` : ''}${there}`;
  const isOnTime = alertAt.getTime() === shiftReminderTime(new Date(start), lead).getTime();
  return {
    when:
      lead !== 'night_before' && isOnTime
        ? `in ${plural(LEAD_HOURS[lead], 'hour')}`
        : `${dayName(dateInZone(start, zone), alertAt)} at ${from}${there}`,
    body: [hours, shift.location].filter(Boolean).join(' · '),
  };
}

/** A day as it is called at some moment. */
function dayName(day: DateKey, moment: Date): string {
  const today = toDateKey(moment);
  if (day === today) return 'today';
  return day === addDays(today, 1) ? 'tomorrow' : `on ${formatDateKey(day)}`;
}

/** The title, with the hospital unless that names it already. */
function nameOf({ title }: Shift, hospital: Hospital | undefined): string {
  if (!hospital?.name || foldText(title).includes(foldText(hospital.name))) return title;
  return `${title} at ${hospital.name}`;
}
