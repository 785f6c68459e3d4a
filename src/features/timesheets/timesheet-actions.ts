import { workOfAssignment } from '@/domain/billing/assignment-work';
import { payerLabel } from '@/domain/billing/payers';
import type { DateRange } from '@/domain/dates/local-dates';
import type { Timesheet } from '@/domain/records/timesheet';
import { billingTimeZone } from '@/domain/shifts/hospital-days';
import {
  presentTimesheet,
  timesheetLinesFromShifts,
  withLinesNoted,
} from '@/domain/timesheets/lines';
import { timesheetOfWeek } from '@/domain/timesheets/pay-weeks';
import { timesheetTitle, timesheetToHtml } from '@/domain/timesheets/timesheet-page';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { presentFields } from '@/domain/values/present-fields';
import { nowIso } from '@/platform/clock';
import { sharePdf } from '@/services/exports/share-file';
import { useStore } from '@/store/store';
import type { TimesheetFormOutput } from './timesheet-form';

/** The timesheet of a week, made now if there is none; nothing once the assignment is deleted. */
export function startTimesheet(assignmentId: Id, week: DateRange): Id | undefined {
  const state = useStore.getState();
  const work = workOfAssignment(state, assignmentId);
  if (!work) return undefined;
  return (
    timesheetOfWeek(work.timesheets, assignmentId, week)?.id ??
    state.saveTimesheet({
      assignmentId,
      periodStart: week.from,
      periodEnd: week.to,
      lines: timesheetLinesFromShifts(work, week),
    })
  );
}

/** Saves what was changed in a draft, and gives the timesheet as it is stored then. */
export function saveDraft(
  timesheetId: Id,
  changes: Partial<TimesheetFormOutput>,
): Timesheet | undefined {
  const state = useStore.getState();
  const stored = findById(state.timesheets, timesheetId);
  // It may have been signed on another phone meanwhile.
  if (stored?.status !== 'draft') return stored;
  const work = workOfAssignment(state, stored.assignmentId);
  const now = nowIso();
  const edit = { ...changes, updatedAt: now, userEditedAt: now };
  state.replaceTimesheet(
    work
      ? withLinesNoted({ ...presentTimesheet(stored, work), ...edit }, work, now)
      : { ...stored, ...edit },
  );
  return findById(useStore.getState().timesheets, timesheetId);
}

/** Prints a timesheet and shares it. Resolves once the share sheet has closed. */
export async function shareTimesheet(timesheet: Timesheet): Promise<void> {
  const state = useStore.getState();
  const work = workOfAssignment(state, timesheet.assignmentId);
  const assignmentTitle = work?.assignment.title ?? 'Assignment';
  const context = presentFields({
    assignmentTitle,
    hospitalName: work?.hospital?.name,
    payer: work && payerLabel(work.assignment, work.hospital),
    physicianName: state.billingIdentity?.name,
    zone: billingTimeZone(work?.hospital),
  });
  await sharePdf(timesheetTitle(timesheet, assignmentTitle), timesheetToHtml(timesheet, context));
}
