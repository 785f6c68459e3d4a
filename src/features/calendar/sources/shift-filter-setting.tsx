/*
 * Renders the fields for the shift filter and saves changes without a submit button. Two records
 * of the store share one form: the defaults merge them into a single set of values, and the save
 * callback splits that set again, so each part goes to its own setter.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from '@/store/store';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { FormTokenField } from '@/ui/forms/form-token-field';
import { useSelfSavingForm } from '@/ui/forms/use-self-saving-form';
import { space } from '@/ui/theme/tokens';
import { shiftFilterFormDefaults, shiftFilterFormSchema } from './shift-filter-form';

/** Which calendar events look like shifts. */
export function ShiftFilterSetting() {
  const filterRules = useStore((state) => state.filterRules);
  const availabilityRules = useStore((state) => state.availabilityRules);
  const { control, issueOf } = useSelfSavingForm(shiftFilterFormSchema, {
    stored: shiftFilterFormDefaults(filterRules, availabilityRules),
    // Has to cope with a partial set of values. If only the switch is handed over, the rest is an
    // empty object and the filter rules are not written; if only hours are, the availability rules
    // stay as they are.
    save: ({ skipFreeEvents, ...rules }) => {
      const { setFilterRules, setAvailabilityRules } = useStore.getState();
      if (Object.keys(rules).length > 0) setFilterRules(rules);
      // Compared with undefined and not tested for truth, because false is a real choice: turning
      // the switch off has to be saved too.
      if (skipFreeEvents !== undefined) setAvailabilityRules({ skipFreeEvents });
    },
  });

  // Called as a plain function and not used as a component. A component defined in here would be a
  // new type at every render, so React would mount the field anew and typing would lose its focus.
  const hoursField = (name: 'minDurationHours' | 'maxDurationHours', label: string) => (
    <View style={styles.half}>
      <FormTextField
        control={control}
        name={name}
        label={label}
        inputMode="decimal"
        error={issueOf(name)}
      />
    </View>
  );

  return (
    <View style={styles.fields}>
      <FormTokenField control={control} name="includeKeywords" label="Shift keywords" />
      <FormTokenField control={control} name="excludeKeywords" label="Never a shift" />
      <FormTokenField control={control} name="locationKeywords" label="Location hints" />
      <View style={styles.row}>
        {hoursField('minDurationHours', 'Min hours')}
        {hoursField('maxDurationHours', 'Max hours')}
      </View>
      <FormSwitch
        control={control}
        name="skipFreeEvents"
        label="Skip events marked Free"
        hint="Events your calendar shows as Free aren't suggested as shifts. Shifts you already added stay."
      />
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: space.lg },
  row: { flexDirection: 'row', gap: space.md },
  half: { flex: 1 },
});
