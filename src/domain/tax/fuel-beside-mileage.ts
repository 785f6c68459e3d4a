import { receiptVehicle } from '../receipts/fuel-vehicle';
import type { Allocation } from '../records/allocation';
import type { Receipt } from '../records/receipt';
import type { TaxSummaryOptions } from '../records/tax-settings';
import type { Trip } from '../records/trip';
import type { Cents } from '../values/cents';
import type { Id } from '../values/id';
import { rememberedByText } from '../values/remembered';
import { paidBackInDollars, receiptsOf, totalOf, type Cost, type Costs } from './own-costs';

// In a year with a logged trip, the standard mileage rate covers all that was spent on the user's
// own car, whatever day it was filled up. Only fuel for a rental car counts beside it.

/** The fuel of years with a trip. */
export type TaxSummaryFuel = {
  /** For the user's own car, which the mileage rate covers. */
  excludedFuel: { receipts: number; cents: Cents; receiptIds: Id[] };
  /** For a rental car, which counts. */
  rentalFuelReceiptIds: Id[];
  /** What was paid back: for the user's own car, it lowers the mileage. */
  reimbursedFuelReceiptIds: Id[];
};

type FuelBesideMileage = {
  fuel: TaxSummaryFuel;
  /** The receipts that the mileage rate stands for. */
  covered: Cost[];
  /** What came back of such receipts. */
  paidBack: Costs;
};

/** `costs` are those of the same receipts. The trips of all periods tell which years have one. */
export function fuelBesideMileage(
  receipts: readonly Receipt[],
  costs: readonly Cost[],
  allocations: readonly Allocation[],
  trips: readonly Trip[],
  options: TaxSummaryOptions,
): FuelBesideMileage {
  const hasTrip = rememberedByText((year) => trips.some(({ date }) => date.startsWith(year)));
  const isBesideMileage = ({ category, date }: Receipt) =>
    category === 'fuel' && hasTrip(date.slice(0, 4));
  const all = costs.filter(({ receipt }) => isBesideMileage(receipt));
  const covered = all.filter(({ receipt }) => !isForRental(receipt));
  const paidBack = paidBackInDollars(receipts.filter(isBesideMileage), allocations, options);
  const fuel = {
    excludedFuel: {
      receipts: covered.length,
      cents: totalOf(covered),
      receiptIds: idsOf(receiptsOf(covered)),
    },
    rentalFuelReceiptIds: idsOf(receiptsOf(all).filter(isForRental)),
    reimbursedFuelReceiptIds: idsOf([...receiptsOf(paidBack.costs), ...paidBack.withoutRate]),
  };
  return {
    fuel,
    covered,
    paidBack: {
      costs: paidBack.costs.filter(({ receipt }) => !isForRental(receipt)),
      withoutRate: paidBack.withoutRate.filter((receipt) => !isForRental(receipt)),
    },
  };
}

function isForRental(receipt: Receipt): boolean {
  return receiptVehicle(receipt) === 'rental';
}

function idsOf(receipts: readonly Receipt[]): Id[] {
  return receipts.map(({ id }) => id);
}
