/*
 * Lets the user say which vehicle a fuel receipt was for, on receipts whose category takes that
 * choice. The selected value and the change to store are both worked out by the domain functions,
 * and a pick reaches the receipt through `changeReceipt`.
 */
import {
  FUEL_VEHICLE_LABELS,
  receiptVehicle,
  vehicleApplies,
  vehicleChange,
} from '@/domain/receipts/fuel-vehicle';
import { FuelVehicleSchema, type FuelVehicle, type Receipt } from '@/domain/records/receipt';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { Segmented } from '@/ui/components/segmented';
import { type } from '@/ui/theme/text-styles';
import { changeReceipt } from '../change-receipt';

/**
 * Follows the order of the schema, so a value added there appears here too.
 */
const OPTIONS = FuelVehicleSchema.options.map((value) => ({
  value,
  label: FUEL_VEHICLE_LABELS[value],
}));

/** Asks whose car a fuel receipt filled. Other receipts have no such card. */
export function ReceiptVehicleCard({ receipt }: { receipt: Receipt }) {
  if (!vehicleApplies(receipt.category)) return null;

  const choose = (chosen: FuelVehicle) => {
    // May come back empty; then nothing is written to the receipt.
    const vehicle = vehicleChange(receipt, chosen);
    if (vehicle) changeReceipt(receipt.id, { vehicle });
  };
  return (
    <Card title="Vehicle" mode="content">
      <Segmented
        accessibilityLabel="Vehicle"
        options={OPTIONS}
        value={receiptVehicle(receipt)}
        onChange={choose}
      />
      <Text style={type.small}>
        In a year with logged mileage, the mileage rate covers all fuel of your own car. Turn on
        “Rental car” for any car that isn’t yours.
      </Text>
    </Card>
  );
}
