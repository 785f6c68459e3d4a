import { FuelVehicleSchema, type FuelVehicle, type Receipt } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';

// Fuel for the user's own car is covered by the mileage rate; that for a rental car is deducted.
export const FUEL_VEHICLE_LABELS: Readonly<Record<FuelVehicle, string>> = {
  personal: 'Personal',
  rental: 'Rental car',
};

/** Any other value, as a newer app may store it, is shown as it is. */
export function fuelVehicleLabel(value: unknown): string {
  const vehicle = FuelVehicleSchema.safeParse(value);
  return vehicle.success ? FUEL_VEHICLE_LABELS[vehicle.data] : String(value);
}

export function vehicleApplies(category: ReceiptCategory): boolean {
  return category === 'fuel';
}

export function receiptVehicle(receipt: Pick<Receipt, 'vehicle'>): FuelVehicle {
  return receipt.vehicle ?? 'personal';
}

/** The chosen vehicle, if the receipt doesn't have it already. */
export function vehicleChange(
  receipt: Pick<Receipt, 'vehicle'>,
  chosen: FuelVehicle,
): FuelVehicle | undefined {
  return chosen === receiptVehicle(receipt) ? undefined : chosen;
}
