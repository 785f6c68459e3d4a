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
import { payersByAssignment, type PaidRecords } from './payers';

// Billing and income begin with the work of assignments.
//
// - `pay` prices a shift by the terms of its day; `raises` keeps those of earlier days.
// - `signed-shifts` finds what approvers have signed, `counted-shifts` tells which shifts reports
//   count, `priced-shifts` what those brought, and `income-summary` adds it up.
// - `invoice-work` lists what invoices may bill, `invoice-lines` prices it, and `invoice-ledger` tells
//   what invoices have asked for each shift. So `invoice-amount` proposes a new one,
//   `invoice-doubts` says what the user is to know of it, and `invoice-document` is what the payer
//   reads. `open-pay` is what nobody was asked for yet.
// - `deposits` pay invoices: `deposit-matches` finds which of the `open-invoices` one may be for,
//   `invoice-for-deposit` what to bill where there is none, and `overdue-step` what to do about those
//   that are late.

/** What the work of an assignment is told by. */
export type AssignmentWork = {
  assignment: Assignment;
  /** Also one that is being typed. */
  hospital?: Pick<Hospital, 'name' | 'agency' | 'location' | 'state' | 'timeZone' | 'pay'>;
  shifts: readonly Shift[];
  timesheets: readonly Timesheet[];
  others?: PayerOthers;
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
    const othersOf = othersOfPayer({ assignments, hospitals });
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
            others: othersOf(assignmentId),
          };
        }),
      ),
    );
  }),
);

/** The other assignments of a payer. A shift may go to one of them, as when a stay becomes two. */
type PayerOthers = {
  includes: (assignmentId: Id | undefined) => boolean;
  /** What their invoices have asked for a shift. */
  askedCents: (shiftId: Id) => Cents;
};

function othersOfPayer(places: PaidRecords): (assignmentId: Id) => PayerOthers {
  const payers = payersByAssignment(places);
  const asked = new Map<Id, { by: Id; cents: Cents }[]>();
  for (const { id: by, invoices = [] } of places.assignments) {
    for (const { billedShifts = [], addedTo = [] } of invoices) {
      // Without a price, the invoice asked for all of it.
      for (const { id, cents = Infinity } of [...billedShifts, ...addedTo]) {
        appendTo(asked, id, { by, cents });
      }
    }
  }
  return (own) => {
    const includes = (id: Id | undefined) =>
      id !== undefined && id !== own && payers.get(id)?.key === payers.get(own)?.key;
    const askedCents = (shiftId: Id) =>
      sumCents((asked.get(shiftId) ?? []).map(({ by, cents }) => (includes(by) ? cents : 0)));
    return { includes, askedCents };
  };
}
