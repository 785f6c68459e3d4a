import { hospitalState } from '../places/hospital-state';
import type { UsState } from '../places/us-states';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { TaxHome } from '../records/tax-settings';
import { findById } from '../values/find-by-id';

/** Whether work lies away from the tax home; undefined when it can't be told. */
export function isAwayFromTaxHome(
  workState: UsState | undefined,
  taxHome: TaxHome | undefined,
  choice?: boolean,
): boolean | undefined {
  if (choice !== undefined) return choice;
  return workState && taxHome?.state ? workState !== taxHome.state : undefined;
}

export function assignmentAwayFromTaxHome(
  { hospitalId, awayFromTaxHome }: Pick<Assignment, 'hospitalId' | 'awayFromTaxHome'>,
  hospitals: readonly Hospital[],
  taxHome: TaxHome | undefined,
): boolean | undefined {
  const hospital = findById(hospitals, hospitalId);
  return isAwayFromTaxHome(hospitalState(hospital), taxHome, awayFromTaxHome);
}

/** Those whose travel may count: away from the tax home, or not known to be at home. */
export function assignmentsNotAtHome(
  assignments: readonly Assignment[],
  hospitals: readonly Hospital[],
  taxHome: TaxHome | undefined,
): Assignment[] {
  return assignments.filter(
    (each) => assignmentAwayFromTaxHome(each, hospitals, taxHome) !== false,
  );
}

/** "9 Pecan St, Austin · TX"; empty until the user has filled it in. */
export function taxHomeLabel({ address, state }: TaxHome = {}): string {
  return [address?.trim(), state].filter(Boolean).join(' · ');
}
