/*
 * Shows a choice of vehicle for receipts whose category calls for one, and saves a new choice at
 * once. The domain functions decide whether the card applies, which option is shown and whether a
 * choice changes anything.
 */
import {
  FUEL_VEHICLE_LABELS,
  receiptVehicle,
  vehicleApplies,
  vehicleChange,
} from '@/domain/receipts/fuel-vehicle';
import { FuelVehicleSchema, type FuelVehicle, type Receipt } from '@/domain/records/receipt';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { Segmented } from '@/ui/components/segmented';
import { settleUndo } from '@/ui/feedback/undo';
import { type } from '@/ui/theme/text-styles';
import { unchangedFields } from './receipt-form';

/**
 * Taken from the schema, so the options and their order follow the values that a receipt may hold.
 */
const OPTIONS = FuelVehicleSchema.options.map((value) => ({
  value,
  label: FUEL_VEHICLE_LABELS[value],
}));

/** Asks whose car a fuel receipt filled. Other receipts have no such card. */
export function ReceiptVehicleCard({ receipt }: { receipt: Receipt }) {
  // No hook is called in this component, so leaving early can't upset their order.
  if (!vehicleApplies(receipt.category)) return null;

  const choose = (chosen: FuelVehicle) => {
    const vehicle = vehicleChange(receipt, chosen);
    // A choice that changes nothing ends here, before it could settle a pending undo or save.
    if (!vehicle) return;
    settleUndo();
    // Without a type, so that one the rules gave goes on following them.
    useStore.getState().saveReceipt({ ...unchangedFields(receipt), vehicle });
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
        Personal-vehicle fuel on days with logged mileage is covered by the mileage rate. Rental-car
        fuel stays deductible.
      </Text>
    </Card>
  );
}
