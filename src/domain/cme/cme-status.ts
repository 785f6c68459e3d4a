import { z } from 'zod';
import { daysBetween, laterDay } from '../dates/calendar-days';
import { clamp } from '../values/clamp';
import type { DateKey } from '../values/date-key';
import { CME_TOPIC_SHORT_LABELS } from './cme-labels';
import {
  cmeHoursMet,
  type CmeCycleWindow,
  type CmeMandateProgress,
  type LicenseCmeProgress,
} from './cme-progress';
import { CME_ALERT_DAYS } from './cme-reminders';
import {
  CME_HOURS_NONE_SET,
  cmeHoursStatus,
  type CmeHoursRequirement,
  type CmeMinimumHours,
  type CmeRecurrence,
} from './cme-rule';

// Whether the user is in time with what a renewal asks for.

export const CmeStatusSchema = z.enum(['done', 'on_track', 'behind', 'check', 'no_deadline']);
export type CmeStatus = z.infer<typeof CmeStatusSchema>;

/** This close to the renewal, whatever is missing is late. */
export const CME_BEHIND_DAYS = CME_ALERT_DAYS[1];

/** How far the share of the hours may trail the share of the time. */
export const CME_PACE_SLACK = 0.25;

/** How much of the cycle is over, from 0 to 1. */
export function cmeCycleElapsed(
  { from, to }: Pick<CmeCycleWindow, 'from' | 'to'>,
  today: DateKey,
): number {
  const length = daysBetween(from, to);
  return length <= 0 ? 1 : clamp(daysBetween(from, today) / length, 0, 1);
}

export function cmeRequirementStatus(
  doneHours: number,
  hours: CmeMinimumHours,
  cycle: CmeCycleWindow,
  today: DateKey,
): CmeStatus {
  const met = cmeHoursMet(hours, doneHours);
  if (met === undefined) return 'check';
  if (met) return 'done';
  if (!cycle.anchored) return 'no_deadline';
  if (daysBetween(today, cycle.to) <= CME_BEHIND_DAYS) return 'behind';
  const required = cmeHoursStatus(hours);
  if (required.kind !== 'hours') return 'on_track';
  const isSlow = doneHours / required.hours < cmeCycleElapsed(cycle, today) - CME_PACE_SLACK;
  return isSlow ? 'behind' : 'on_track';
}

/** The status of hours that are counted from the first day of the cycle to its last. */
function cycleHoursStatus(
  doneHours: number,
  hours: CmeMinimumHours,
  cycle: CmeCycleWindow,
  today: DateKey,
): CmeStatus {
  const status = cmeRequirementStatus(doneHours, hours, cycle, today);
  // Which courses count is only known with the length of the cycle.
  if (!cycle.lengthKnown && status !== 'no_deadline') return 'check';
  // They may be due only at a later renewal.
  return cycle.renewedOn && status === 'behind' ? 'check' : status;
}

export function cmeTopicStatus(
  { mandate, doneHours, from }: CmeMandateProgress,
  cycle: CmeCycleWindow,
  today: DateKey,
): CmeStatus {
  const { hours, recurrence } = mandate;
  if (recurrence.kind === 'cycle') return cycleHoursStatus(doneHours, hours, cycle, today);
  // Nobody is late with hours that don't count before a later day, or before they had the licence.
  const counted = { ...cycle, from: laterDay(cycle.from, from ?? cycle.renewedOn ?? cycle.from) };
  return cmeRequirementStatus(doneHours, hours, counted, today);
}

/** One requirement of a licence beside its general hours. */
export type CmeChecklistRow = {
  readonly key: string;
  readonly label: string;
  readonly qualifier?: string;
  readonly doneHours: number;
  readonly hours: CmeHoursRequirement;
  readonly status: CmeStatus;
};

export function cmeChecklist(
  { rule, category1Hours, mandates, cycle }: LicenseCmeProgress,
  today: DateKey,
): CmeChecklistRow[] {
  const category1: CmeChecklistRow[] =
    !rule || rule.category1Hours === CME_HOURS_NONE_SET
      ? []
      : [
          {
            key: 'category1',
            label: 'Category 1',
            doneHours: category1Hours,
            hours: cmeHoursStatus(rule.category1Hours),
            status: cycleHoursStatus(category1Hours, rule.category1Hours, cycle, today),
          },
        ];
  const topics = mandates.map((progress): CmeChecklistRow => {
    const { source, doneHours } = progress;
    const { topic, hours, recurrence } = progress.mandate;
    const qualifier = [source === 'federal' && 'DEA', recurrenceText(recurrence)];
    return {
      key: `${source}-${topic}-${recurrence.kind}`,
      label: CME_TOPIC_SHORT_LABELS[topic],
      qualifier: qualifier.filter(Boolean).join(' · ') || undefined,
      doneHours,
      hours: cmeHoursStatus(hours),
      status: cmeTopicStatus(progress, cycle, today),
    };
  });
  return [...category1, ...topics];
}

function recurrenceText(recurrence: CmeRecurrence): string | undefined {
  if (recurrence.kind === 'cycle') return undefined;
  if (recurrence.kind === 'once') return 'Once';
  return recurrence.years === 1 ? 'Every year' : `Every ${recurrence.years} years`;
}

/** What the user should hear first. */
const URGENCY: readonly CmeStatus[] = ['behind', 'no_deadline', 'check', 'on_track'];

export function cmeLicenseStatus(progress: LicenseCmeProgress, today: DateKey): CmeStatus {
  const { rule, doneHours, requiredHours = null, cycle } = progress;
  if (!rule) return 'check';
  const statuses = [
    cycleHoursStatus(doneHours, requiredHours, cycle, today),
    ...cmeChecklist(progress, today).map(({ status }) => status),
  ];
  return URGENCY.find((status) => statuses.includes(status)) ?? 'done';
}
