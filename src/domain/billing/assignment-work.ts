import { sumCents } from '../money/sums';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { timesheetsOf } from '../timesheets/approved-lines';
import { appendTo } from '../values/append-to';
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
  /** What its payer was asked for a shift on the invoices of other assignments. */
  askedOnOthers?: (shiftId: Id) => Cents;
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
  remembered((hospitals: WorkRecords['hospitals']) => {
    const askedBeside = askedOnOthers({ assignments, hospitals });
    return remembered((shifts: WorkRecords['shifts']) =>
      remembered((timesheets: WorkRecords['timesheets']) =>
        rememberedByText((assignmentId): AssignmentWork | undefined => {
          const assignment = findById(assignments, assignmentId);
          if (!assignment) return undefined;
          const hospital = findById(hospitals, assignment.hospitalId);
          return {
            assignment,
            hospital,
            shifts,
            timesheets: timesheetsOf(assignments, timesheets),
            askedOnOthers: askedBeside(assignment),
          };
        }),
      ),
    );
  }),
);

/**
 * For an assignment, what the invoices of others have asked its payer for a shift that was theirs, as
 * when a stay becomes two. Another payer hasn't been asked yet.
 */
function askedOnOthers({
  assignments,
  hospitals,
}: Pick<WorkRecords, 'assignments' | 'hospitals'>): (own: Assignment) => (shiftId: Id) => Cents {
  const payerOf = (assignment: Assignment) =>
    payerKey(payerLabel(assignment, findById(hospitals, assignment.hospitalId)));
  const asked = new Map<Id, { by: Assignment; cents: Cents }[]>();
  for (const by of assignments) {
    for (const { billedShifts = [], addedTo = [] } of by.invoices ?? []) {
      // Without a price, the invoice asked for all of it.
      for (const { id, cents = Infinity } of [...billedShifts, ...addedTo]) {
        appendTo(asked, id, { by, cents });
      }
    }
  }
  return (own) => (shiftId) => {
    const others = asked.get(shiftId)?.filter(({ by }) => by !== own) ?? [];
    return sumCents(
      others.filter(({ by }) => payerOf(by) === payerOf(own)).map(({ cents }) => cents),
    );
  };
}
