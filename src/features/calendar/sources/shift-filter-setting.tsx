import { useImperativeHandle, useRef, type Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from '@/store/store';
import { haptic } from '@/ui/feedback/haptic';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { FormTokenField } from '@/ui/forms/form-token-field';
import type { TokenFieldHandle } from '@/ui/forms/token-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { space } from '@/ui/theme/tokens';
import { shiftFilterFormDefaults, shiftFilterFormSchema } from './shift-filter-form';

type HoursField = 'minDurationHours' | 'maxDurationHours';

export interface ShiftFilterHandle {
  /** Saves what is still being typed, for who closes the setting with a field in use. */
  commit(): void;
}

/** Which calendar events look like shifts. Every change that can be saved is saved at once. */
export function ShiftFilterSetting({ ref }: { ref?: Ref<ShiftFilterHandle> }) {
  const filterRules = useStore((state) => state.filterRules);
  const availabilityRules = useStore((state) => state.availabilityRules);
  const stored = shiftFilterFormDefaults(filterRules, availabilityRules);
  const form = useRecordForm(shiftFilterFormSchema, { stored, initial: () => stored });
  const { setFilterRules, setAvailabilityRules } = useStore.getState();
  const { control, issues } = form;

  const lists = {
    includeKeywords: useRef<TokenFieldHandle>(null),
    excludeKeywords: useRef<TokenFieldHandle>(null),
    locationKeywords: useRef<TokenFieldHandle>(null),
  };

  const saveHours = (name: HoursField) => {
    const hours = shiftFilterFormSchema.shape[name].safeParse(form.getValues(name));
    if (!hours.success) {
      haptic('warning');
      return;
    }
    if (hours.data !== useStore.getState().filterRules[name]) {
      setFilterRules({ [name]: hours.data });
    }
    form.setValue(name, String(hours.data), { shouldDirty: true });
  };

  useImperativeHandle(ref, () => ({
    commit() {
      for (const list of Object.values(lists)) list.current?.commit();
      saveHours('minDurationHours');
      saveHours('maxDurationHours');
    },
  }));

  const wordsField = (name: keyof typeof lists, label: string) => (
    <FormTokenField
      ref={lists[name]}
      control={control}
      name={name}
      label={label}
      onChange={(words) => setFilterRules({ [name]: words })}
    />
  );
  const hoursField = (name: HoursField, label: string) => (
    <View style={styles.half}>
      <FormTextField
        control={control}
        name={name}
        label={label}
        inputMode="decimal"
        error={issues.find((issue) => issue.field === name)?.message}
        onBlur={() => saveHours(name)}
      />
    </View>
  );

  return (
    <View style={styles.fields}>
      {wordsField('includeKeywords', 'Shift keywords')}
      {wordsField('excludeKeywords', 'Never a shift')}
      {wordsField('locationKeywords', 'Location hints')}
      <View style={styles.row}>
        {hoursField('minDurationHours', 'Min hours')}
        {hoursField('maxDurationHours', 'Max hours')}
      </View>
      <FormSwitch
        control={control}
        name="skipFreeEvents"
        label="Skip events marked Free"
        hint="Events your calendar shows as Free aren't suggested as shifts. Shifts you already added stay."
        onChange={(skipFreeEvents) => setAvailabilityRules({ skipFreeEvents })}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: space.lg },
  row: { flexDirection: 'row', gap: space.md },
  half: { flex: 1 },
});
