import { z } from 'zod';
import { daysBetween, yearOf } from '../dates/calendar-days';
import { DateKeySchema, type DateKey } from '../values/date-key';

export const retirementDeadlineIdSchema = z.enum(['solo_setup', 'solo_contributions', 'sep_setup']);
export type RetirementDeadlineId = z.infer<typeof retirementDeadlineIdSchema>;

/** The last day to do something about a retirement plan for a tax year. */
export const retirementDeadlineSchema = z.object({
  /** Of the step and the tax year: what was reminded of once is remembered by it. */
  key: z.string(),
  id: retirementDeadlineIdSchema,
  taxYear: z.int(),
  date: DateKeySchema,
  label: z.string(),
  detail: z.string(),
});
export type RetirementDeadline = z.infer<typeof retirementDeadlineSchema>;

export type UpcomingRetirementDeadline = RetirementDeadline & { daysLeft: number };

/** How many days ahead of a deadline its reminder is due. */
export const RETIREMENT_REMINDER_LEAD_DAYS = 30;

export function retirementDeadlines(taxYear: number): RetirementDeadline[] {
  const deadline = (
    id: RetirementDeadlineId,
    date: DateKey,
    label: string,
    detail: string,
  ): RetirementDeadline => ({ key: `${id}:${taxYear}`, id, taxYear, date, label, detail });
  return [
    deadline(
      'solo_setup',
      `${taxYear}-12-31`,
      `Open a Solo 401(k) for ${taxYear}`,
      'Sign the plan and your employee deferral election by December 31. SECURE 2.0 lets some sole proprietors open a new plan later; confirm with your provider.',
    ),
    deadline(
      'solo_contributions',
      `${taxYear + 1}-04-15`,
      `Fund ${taxYear} Solo 401(k) contributions`,
      'Employee and employer amounts are due by your tax filing deadline, or October 15 with an extension.',
    ),
    deadline(
      'sep_setup',
      `${taxYear + 1}-04-15`,
      `Open and fund a ${taxYear} SEP-IRA`,
      'A SEP can be opened and funded up to your tax filing deadline, or October 15 with an extension.',
    ),
  ];
}

/** What is still to be done for last year and this one, the next deadline first. */
export function upcomingRetirementDeadlines(today: DateKey): UpcomingRetirementDeadline[] {
  const year = yearOf(today);
  return [...retirementDeadlines(year - 1), ...retirementDeadlines(year)]
    .map((deadline) => ({ ...deadline, daysLeft: daysBetween(today, deadline.date) }))
    .filter(({ daysLeft }) => daysLeft >= 0)
    .sort((a, b) => a.daysLeft - b.daysLeft);
}

export function dueRetirementReminders(
  today: DateKey,
  remindedKeys: readonly string[],
  leadDays = RETIREMENT_REMINDER_LEAD_DAYS,
): UpcomingRetirementDeadline[] {
  return upcomingRetirementDeadlines(today).filter(
    ({ key, daysLeft }) => daysLeft <= leadDays && !remindedKeys.includes(key),
  );
}
