import { useMemo, useState } from 'react';
import type { AssignmentWork } from '@/domain/billing/assignment-work';
import type { DateRange } from '@/domain/dates/local-dates';
import type { Assignment } from '@/domain/records/assignment';
import type { Timesheet } from '@/domain/records/timesheet';
import { timesheetTotals } from '@/domain/timesheets/hours';
import { presentTimesheet, timesheetLinesFromShifts } from '@/domain/timesheets/lines';
import { timesheetOfWeek } from '@/domain/timesheets/pay-weeks';
import { forgottenWeeks, workedWeeks } from '@/domain/timesheets/worked-weeks';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { useToday } from '@/ui/now';
import { useAssignmentWork } from '../assignments/use-assignments';

/** A pay week, with the timesheet that it has or what one would hold. */
export type TimesheetWeek = {
  period: DateRange;
  timesheet?: Timesheet;
  workedHours: number;
  callHours: number;
  shifts: number;
};

/** So many weeks are listed before and after the present one, and more each time it is asked. */
const AROUND = 4;
const MORE = 26;

/** The pay weeks of an assignment. Some last for years: then it is those around today. */
export function useAssignmentTimesheets(assignmentId: Id): {
  assignment: Assignment | undefined;
  weeks: readonly TimesheetWeek[];
  /** Absent when no week is left out there. */
  showEarlier: (() => void) | undefined;
  /** How many weeks that are left out there should have been signed, like others. */
  forgottenEarlier: number;
  showLater: (() => void) | undefined;
} {
  const work = useAssignmentWork(assignmentId);
  const today = useToday();
  const [asked, setAsked] = useState({ earlier: AROUND, later: AROUND });

  return useMemo(() => {
    const periods = work ? workedWeeks(work) : [];
    const present = indexAt(periods, today);
    const first = Math.max(0, present - asked.earlier);
    const after = present + asked.later + 1;
    const shown = periods.slice(first, after);
    return {
      assignment: work?.assignment,
      weeks: work ? weeksOf(work, shown) : [],
      showEarlier:
        first > 0 ? () => setAsked({ ...asked, earlier: asked.earlier + MORE }) : undefined,
      forgottenEarlier: work ? forgottenWeeks(work, periods.slice(0, first)) : 0,
      showLater:
        after < periods.length
          ? () => setAsked({ ...asked, later: asked.later + MORE })
          : undefined,
    };
  }, [asked, today, work]);
}

/** The week of a day, or the nearest there is. */
function indexAt(periods: readonly DateRange[], day: DateKey): number {
  const at = periods.findIndex(({ to }) => day <= to);
  return at === -1 ? periods.length - 1 : at;
}

function weeksOf(work: AssignmentWork, periods: readonly DateRange[]): TimesheetWeek[] {
  const { id } = work.assignment;
  const shifts = work.shifts.filter(({ assignmentId }) => assignmentId === id);
  const own = { ...work, shifts };
  return periods.map((week) => {
    const stored = timesheetOfWeek(work.timesheets, id, week);
    const timesheet = stored && presentTimesheet(stored, own);
    const period = timesheet ? { from: timesheet.periodStart, to: timesheet.periodEnd } : week;
    const lines = timesheet?.lines ?? timesheetLinesFromShifts(own, period);
    const { workedHours, callHours, shifts: count } = timesheetTotals(lines);
    return { period, timesheet, workedHours, callHours, shifts: count };
  });
}
