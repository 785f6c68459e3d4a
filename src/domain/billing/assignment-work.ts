import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { timesheetsOf } from '../timesheets/approved-lines';
import type { Cents } from '../values/cents';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { remembered, rememberedByText } from '../values/remembered';
import { payerKey, payerLabel } from './payers';

// Billing and income begin with the work of assignments.
//
// - `pay` prices a shift by the terms of its day; `raises` keeps those of earlier days.
// - `signed-shifts` finds what approvers have signed, `counted-shifts` tells which shifts reports
//   count, `priced-shifts` what those brought, and `income-summary` adds it up.
// - `invoice-work` lists what invoices may bill, `invoice-lines` prices it, and `invoice-ledger` tells
//   what invoices have asked for each shift. So `invoice-amount` proposes a new one, and
//   `invoice-document` is what the payer reads.
// - `deposits` pay invoices: `deposit-matches` finds which of the `open-invoices` one may be for, and
//   `overdue-step` what to do about those that are late.

/** What the work of an assignment is told by. */
export type AssignmentWork = {
  assignment: Assignment;
  /** Also one that is being typed. */
  hospital?: Pick<Hospital, 'name' | 'agency' | 'location' | 'state' | 'timeZone' | 'pay'>;
  shifts: readonly Shift[];
  timesheets: readonly Timesheet[];
  /** What its payer was asked for shifts before they came here, by shift. */
  askedBefore?: ReadonlyMap<Id, Cents>;
};

export type WorkRecords = {
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  shifts: readonly Shift[];
  timesheets: readonly Timesheet[];
};

/**
 * The same one until its records change: what it comes to and what is open of it are worked out once,
 * whoever asks.
 */
export function workOfAssignment(
  { assignments, hospitals, shifts, timesheets }: WorkRecords,
  assignmentId: Id | undefined,
): AssignmentWork | undefined {
  if (assignmentId === undefined) return undefined;
  return worksOf(assignments)(hospitals)(shifts)(timesheets)(assignmentId);
}

const worksOf = remembered((assignments: WorkRecords['assignments']) =>
  remembered((hospitals: WorkRecords['hospitals']) =>
    remembered((shifts: WorkRecords['shifts']) => {
      const askedBefore = askedForMovedShifts({ assignments, hospitals, shifts });
      return remembered((timesheets: WorkRecords['timesheets']) =>
        rememberedByText((assignmentId): AssignmentWork | undefined => {
          const assignment = findById(assignments, assignmentId);
          if (!assignment) return undefined;
          const hospital = findById(hospitals, assignment.hospitalId);
          return {
            assignment,
            hospital,
            shifts,
            timesheets: timesheetsOf(assignments, timesheets),
            askedBefore,
          };
        }),
      );
    }),
  ),
);

/**
 * What invoices have asked for shifts that are in another assignment by now, as when a stay becomes
 * two. Another payer hasn't been asked yet.
 */
function askedForMovedShifts({
  assignments,
  hospitals,
  shifts,
}: Omit<WorkRecords, 'timesheets'>): Map<Id, Cents> {
  const payerOf = (assignment: Assignment) =>
    payerKey(payerLabel(assignment, findById(hospitals, assignment.hospitalId)));
  const asked = new Map<Id, Cents>();
  for (const assignment of assignments) {
    const notes = (assignment.invoices ?? []).flatMap(({ billedShifts = [], addedTo = [] }) => [
      ...billedShifts,
      ...addedTo,
    ]);
    // Without a price, the invoice asked for all of it.
    for (const { id, cents = Infinity } of notes) {
      const present = findById(assignments, findById(shifts, id)?.assignmentId);
      if (!present || present === assignment || payerOf(present) !== payerOf(assignment)) continue;
      asked.set(id, (asked.get(id) ?? 0) + cents);
    }
  }
  return asked;
}
