/*
 * Lets the user choose an assignment's hospital from chips, or add or edit one in the same place.
 * What is typed and which mode is on live in the assignment's form: chips and buttons change it
 * through the editor's methods, the fields through its control. The only state kept here is which
 * chip comes first.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { hospitalState } from '@/domain/places/hospital-state';
import { timeZoneChoices } from '@/domain/places/hospital-time-zones';
import { parseUsState, stateFromLocation } from '@/domain/places/locations';
import { SUBMISSION_METHOD_CHOICES } from '@/domain/receipts/reimbursement/submission-methods';
import type { Id } from '@/domain/values/id';
import { clock } from '@/platform/clock';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { Disclosure } from '@/ui/components/disclosure';
import { FormChoiceChips } from '@/ui/forms/form-choices';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useIsUnreadable } from '@/ui/forms/unreadable-amounts';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { PayTermsFields } from './pay-card';
import type { AssignmentFormState } from './use-assignment-form';

/** Chooses the hospital of an assignment, or adds or changes one in place. */
export function HospitalPicker({ editor }: { editor: AssignmentFormState }) {
  const { values, hospitals } = editor;
  const { hospitalMode, hospitalId } = values;
  // While adding, no chip is selected, even if the form still holds an id; while editing, the chip
  // of that hospital stays selected.
  const isAdding = hospitalMode === 'add';
  // An id that isn't in the list gives undefined, and then there is no Edit button.
  const chosen = hospitals.find(({ id }) => id === hospitalId);
  // The one chosen when the editor opens comes first: the others are a swipe away.
  const [firstId] = useState(hospitalId);
  // Compares with the id held since the first render, not with the current choice, so the chips
  // don't jump about when another one is picked.
  const isFirst = ({ id }: { id: Id }) => id === firstId;
  // With hospitals A, B and C and C chosen at the start, the order is C, A, B, and it stays so
  // after B is picked. If none matches, the list keeps its own order.
  const ordered = [...hospitals.filter(isFirst), ...hospitals.filter((each) => !isFirst(each))];

  return (
    <View style={styles.picker}>
      <View style={styles.header}>
        <Text style={type.label}>Hospital</Text>
        {hospitalMode === 'pick' && chosen ? (
          <View style={styles.edit}>
            <Button
              label="Edit"
              accessibilityLabel={`Edit ${chosen.name}`}
              variant="link"
              size="sm"
              labelAt="end"
              onPress={editor.editHospital}
            />
          </View>
        ) : null}
      </View>
      {hospitals.length > 0 ? (
        <ChipRow role="radiogroup" accessibilityLabel="Hospital" scroll>
          {ordered.map((hospital) => (
            <Chip
              key={hospital.id}
              label={hospital.name}
              selected={!isAdding && hospital.id === hospitalId}
              onPress={() => editor.pickHospital(hospital)}
            />
          ))}
        </ChipRow>
      ) : null}
      {isAdding ? null : (
        <View style={styles.add}>
          <Button
            label="New hospital"
            icon="add"
            variant="link"
            size="sm"
            onPress={editor.addHospital}
          />
        </View>
      )}
      {hospitalMode === 'pick' ? null : <HospitalFields key={hospitalMode} editor={editor} />}
    </View>
  );
}

/**
 * The picker keys this by mode, so going from editing to adding mounts it anew and what was folded
 * out for one hospital doesn't stay open for the next.
 */
function HospitalFields({ editor }: { editor: AssignmentFormState }) {
  const { control, values, hospital } = editor;
  const { location, state, timeZone } = values.hospital;
  // Not so where the form itself opened with them, to ask for the city.
  const isChosen = editor.form.formState.dirtyFields.hospitalMode === true;
  // Used for the placeholder alone: a city that yields GA shows "GA (from city)" in the empty
  // field, and nothing is written to the form.
  const cityState = stateFromLocation(location);
  // The field is optional, so blanks are no error; only text that can't be read as a state is.
  const isUnknownState = state.trim() !== '' && !parseUsState(state);
  // Together with the unknown state this forces the folded part open, since a mistake in a hidden
  // field couldn't be found.
  const isUnreadable = useIsUnreadable(control, 'hospital.pay');
  // The choices are worked out again on each render, so they follow the city while it is typed.
  // The zone now in the form is passed along with what suggests the others.
  const zones = timeZoneChoices(
    { state: hospitalState(hospital), location, deviceZone: clock.timeZone() },
    timeZone,
  );
  // Built once and placed in one of two spots below: openly when the user chose to edit, otherwise
  // behind a fold. Adding a hospital thus starts with just the name and the city.
  const more = (
    <>
      <FormTextField
        control={control}
        name="hospital.agency"
        label="Agency (optional)"
        placeholder="Northstar Staffing, Atlas Locums…"
        autoCapitalize="words"
        onChange={editor.followAgency}
      />
      <FormTextField
        control={control}
        name="hospital.state"
        label="State (optional)"
        placeholder={cityState ? `${cityState} (from city)` : 'GA'}
        autoCapitalize="characters"
        autoCorrect={false}
        error={isUnknownState ? 'Use a two-letter US state code, e.g. GA.' : undefined}
      />
      <FormChoiceChips
        control={control}
        name="hospital.timeZone"
        label="Shift times are in"
        options={zones}
      />
      <FormChoiceChips
        control={control}
        name="hospital.submissionMethod"
        label="Receipts go through"
        options={SUBMISSION_METHOD_CHOICES}
      />
      <Text style={type.section}>Default pay for assignments here</Text>
      <PayTermsFields editor={editor} prefix="hospital.pay" />
    </>
  );

  return (
    <Card mode="content">
      <FormTextField
        control={control}
        name="hospital.name"
        label="Hospital name"
        placeholder="Lakeshore General"
        autoCapitalize="words"
      />
      <FormTextField
        control={control}
        name="hospital.location"
        label="City (optional)"
        placeholder="Savannah, GA"
        autoCapitalize="words"
      />
      {values.hospitalMode === 'edit' && isChosen ? (
        more
      ) : (
        <Disclosure
          label="Agency, time zone and default pay"
          forced={isUnknownState || isUnreadable}
        >
          <View style={styles.more}>{more}</View>
        </Disclosure>
      )}
    </Card>
  );
}

/**
 * The negative margin on the edit button takes back the height it would add to the header.
 */
const styles = themedStyles(() => ({
  picker: { gap: space.sm },
  header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  // The button is taller than the label and must not make the line taller.
  edit: { marginVertical: -space.sm },
  add: { alignSelf: 'flex-start' },
  more: { gap: space.md, paddingTop: space.xs },
}));
