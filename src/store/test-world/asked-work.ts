import { workOfAssignment, type AssignmentWork } from '@/domain/billing/assignment-work';
import { uninvoicedCents } from '@/domain/billing/invoice-amount';
import { itemCents } from '@/domain/billing/invoice-lines';
import { workItems } from '@/domain/billing/invoice-work';
import { sumCents } from '@/domain/money/sums';
import type { Cents } from '@/domain/values/cents';
import type { Id } from '@/domain/values/id';
import type { StoreState } from '../state';

// What invoices ask for work, as whoever pays them adds it up.

/** By shift. */
function askedCents({ assignment }: AssignmentWork): Map<Id, Cents> {
  const asked = new Map<Id, Cents>();
  for (const { addedTo = [], billedShifts = [] } of assignment.invoices ?? []) {
    for (const { cents = 0, id } of [...billedShifts, ...addedTo]) {
      asked.set(id, (asked.get(id) ?? 0) + cents);
    }
  }
  return asked;
}

function worksOf(state: StoreState): AssignmentWork[] {
  return state.assignments.map(({ id }) => workOfAssignment(state, id)!);
}

/** The work for which more is asked than it comes to. */
export function overbilledWork(state: StoreState): Set<Id> {
  const overbilled = worksOf(state).flatMap((work) => {
    const asked = askedCents(work);
    return workItems(work).filter((item) => asked.get(item.id)! > (itemCents(work, item) ?? 0));
  });
  return new Set(overbilled.map(({ id }) => id));
}

/** Where the app has other pay open than invoices leave. */
export function openPayFaults(state: StoreState): string[] {
  return worksOf(state).flatMap((work) => {
    const asked = askedCents(work);
    const left = workItems(work).map((item) => {
      const cents = itemCents(work, item) ?? 0;
      return { cents, openCents: Math.max(0, cents - (asked.get(item.id) ?? 0)) };
    });
    const openCents = sumCents(left.map((item) => item.openCents));
    const paidCents = sumCents(left.map((item) => item.cents)) - openCents;
    // What was asked for twice, or for a shift that was entered anew since, may pay for others.
    const spareCents = sumCents([...asked.values()]) - paidCents;
    const found = uninvoicedCents(work);
    return found > openCents || found < openCents - spareCents
      ? `${work.assignment.id} has ${found} open instead of ${openCents} less ${spareCents}`
      : [];
  });
}
