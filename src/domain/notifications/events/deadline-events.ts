/*
 * Turns dates that are known ahead, of credentials, courses, retirement plans and estimated tax,
 * into notification events. The reminder rules live in the imported modules; the functions here
 * add keys, texts, links and times. Nothing is stored in between: the caller passes in today, and
 * for retirement also the keys already told.
 */
import { cmeProgress } from '../../cme/cme-progress';
import { cmeReminders } from '../../cme/cme-reminders';
import { credentialReminders, type CredentialReminder } from '../../credentials/credential-expiry';
import { addDays, yearOf } from '../../dates/calendar-days';
import { formatDateKey } from '../../dates/format-dates';
import { pathTo, pathToYear } from '../../paths';
import type { CmeActivity } from '../../records/cme-activity';
import type { Credential } from '../../records/credential';
import { estimatedTaxDueDates } from '../../tax/estimated-tax';
import { dueRetirementReminders } from '../../tax/retirement-deadlines';
import { plural } from '../../text/phrases';
import type { DateKey } from '../../values/date-key';
import type { NotificationEvent } from '../notification-event';
import { REMINDER_LIFETIME_DAYS, reminderTime, remindOn } from './reminder-time';

/** What runs out, and the courses without which it can't be renewed. */
export function credentialEvents(
  credentials: readonly Credential[],
  activities: readonly CmeActivity[],
  today: DateKey,
): NotificationEvent[] {
  // Reaching back by a reminder's lifetime keeps one whose day has just passed from being lost
  // when nothing ran that day.
  const after = addDays(today, -REMINDER_LIFETIME_DAYS);
  const eventOf = ({ key, date, credentialId, daysBefore, title, body }: CredentialReminder) => ({
    // With its date, or nobody would hear of a renewed credential: the key was there last time.
    key: `${key}:${date}`,
    title,
    body,
    url: pathTo('credential', credentialId),
    priority: 'normal' as const,
    ...remindOn(date),
    credentialId,
    daysBefore,
  });
  // The course reminders set url after the spread, so their own link replaces the credential's
  // page from eventOf.
  return [
    ...credentialReminders(credentials, after, Infinity).map((reminder) => ({
      category: 'credential_expiring' as const,
      ...eventOf(reminder),
    })),
    ...cmeReminders(cmeProgress(credentials, activities, today), after).map((reminder) => ({
      category: 'cme_due' as const,
      ...eventOf(reminder),
      url: reminder.url,
    })),
  ];
}

export function retirementEvents(
  today: DateKey,
  remindedKeys: readonly string[],
): NotificationEvent[] {
  // The event's key has the category in front, while deadlineKey keeps the bare key, the form in
  // which remindedKeys is handed on.
  return dueRetirementReminders(today, remindedKeys).map(
    ({ key, taxYear, label, date, detail }) => ({
      category: 'retirement_deadline',
      key: `retirement_deadline:${key}`,
      title: label,
      body: `Due ${formatDateKey(date)}. ${detail}`,
      url: pathToYear(taxYear, 'retirement'),
      priority: 'normal',
      deadlineKey: key,
    }),
  );
}

/**
 * Sets both when the reminder starts and the number of days in its text, so the two change
 * together.
 */
export const TAX_ESTIMATE_REMINDER_LEAD_DAYS = 7;

export function taxEstimateEvents(today: DateKey): NotificationEvent[] {
  const year = yearOf(today);
  // The last payment for a tax year falls in January of the next, so in January the year before
  // still has a date ahead.
  const dates = [year - 1, year].flatMap((taxYear) =>
    estimatedTaxDueDates(taxYear).map((each) => ({ ...each, taxYear })),
  );
  const lead = plural(TAX_ESTIMATE_REMINDER_LEAD_DAYS, 'day');
  // Date keys compare as text in calendar order. A payment due today is still kept.
  return dates
    .filter(({ dueDate }) => dueDate >= today)
    .map(({ taxYear, quarter, dueDate }) => ({
      category: 'tax_estimate_due',
      key: `tax_estimate_due:${dueDate}`,
      title: `Estimated tax due ${formatDateKey(dueDate)}`,
      body: `Your Q${quarter} ${taxYear} federal estimated tax payment is due in ${lead}.`,
      url: pathToYear(taxYear, 'tax-summary'),
      priority: 'normal',
      notBefore: reminderTime(addDays(dueDate, -TAX_ESTIMATE_REMINDER_LEAD_DAYS)),
      expiresAt: reminderTime(dueDate),
      dueDate,
    }));
}
