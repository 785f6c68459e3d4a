/*
 * Draws a chip per specialty with the stored one selected. A tap writes straight to the store
 * through saveSpecialty, and the store hook then redraws the chips, so no local state is needed.
 */
import { SPECIALTY_LABELS } from '@/domain/availability/profile-texts';
import { SPECIALTIES } from '@/domain/records/availability-profile';
import { Chip } from '@/ui/components/chip';
import { PickerField } from '@/ui/forms/picker-field';
import { saveSpecialty, useSpecialty } from './specialty';

/** Saves itself. */
export function SpecialtySetting() {
  const specialty = useSpecialty();
  return (
    <PickerField label="Specialty">
      {SPECIALTIES.map((value) => (
        <Chip
          key={value}
          label={SPECIALTY_LABELS[value]}
          selected={value === specialty}
          onPress={() => saveSpecialty(value)}
        />
      ))}
    </PickerField>
  );
}
