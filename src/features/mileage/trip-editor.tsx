/*
 * Edits one trip, or a new one, which starts from what the path says of it. `TripEditor` finds the
 * record and decides what follows saving and deleting, while `Editor` holds the form. The shift
 * choices and the deduction are worked out from the form's values as they stand, so both follow
 * the date before anything is saved. Saving hands the changed fields, all the fields and the
 * chosen shift to `saveTripEdit`, and only then leaves the screen.
 */
import { Stack } from 'expo-router';
import { useMemo } from 'react';
import { pathTo } from '@/domain/paths';
import type { Trip } from '@/domain/records/trip';
import {
  irsRateCentsPerMile,
  irsRatesYear,
  mileageRateNotes,
  tripDeductionCents,
  tripMiles,
} from '@/domain/tax/mileage';
import { joinAnd } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isValidDateKey } from '@/domain/values/valid-date-key';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { Chip } from '@/ui/components/chip';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { confirmDelete } from '@/ui/feedback/dialog';
import { deleteUndoably } from '@/ui/feedback/undo';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { PickerField } from '@/ui/forms/picker-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { todayKey } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { useActiveShifts, useShiftLabel } from '../shifts/use-shifts';
import { saveTripEdit, tripShiftChoices } from './trip-edit';
import { parseMiles, tripFormDefaults, tripFormSchema, type TripForm } from './trip-form';

/** What is known of a new trip: when it was, and where it went. */
type TripStart = { date?: string; to?: string };

/** Adds a trip to the mileage log, or changes one. */
export function TripEditor() {
  // `date` and `to` only fill the form of a new trip; for a stored one the record counts and they
  // are not used.
  const { id = '', date, to } = usePathParams<{ id: string } & TripStart>();
  const leave = useLeave(pathTo('mileage'));
  const stored = useStore(({ trips }) => findById(trips, id));
  const { record: trip, close } = useClosingRecord(stored, () => leave());

  // Only the id "new" may go without a record. It gets the form for a new trip, and any other id
  // without one is told as not found.
  if (!trip && id !== 'new') return <RecordNotFound kind="trip" />;

  // Each step is handed to the one before it: the dialog gets what closes the record, and `close`
  // gets what deletes it. So `deleteTrip` must stay in the innermost function, where the undo
  // wraps it; called further out, it would run before the user is asked.
  const askToRemove = () =>
    confirmDelete('Delete trip?', undefined, () =>
      close(() => deleteUndoably('Trip', () => useStore.getState().deleteTrip(id))),
    );
  return (
    <>
      <Stack.Screen options={{ title: trip ? 'Edit trip' : 'New trip' }} />
      <Editor trip={trip} start={{ date, to }} onSaved={() => leave()} onDelete={askToRemove} />
    </>
  );
}

type EditorProps = {
  trip: Trip | undefined;
  start: TripStart;
  onSaved: () => void;
  onDelete: () => void;
};

function Editor({ trip, start, onSaved, onDelete }: EditorProps) {
  // `stored` is undefined for a new trip, and the form then starts from `initial`.
  const form = useRecordForm(tripFormSchema, {
    stored: trip && tripFormDefaults(trip, trip.date),
    // The date comes from the path and can be any text, so one that is missing or not valid gives
    // way to today.
    initial: () => {
      const date = start.date && isValidDateKey(start.date) ? start.date : todayKey();
      return { ...tripFormDefaults(undefined, date), to: start.to ?? '' };
    },
  });
  const { control, values, issues } = form;
  const { date, shiftChoice } = values;
  const shifts = useActiveShifts();
  // While `shiftChoice` is undefined, the suggestion is made anew whenever the date or the shifts
  // change. Once the user taps a chip, the choice is an id or null and stays, also on another
  // date. The stored shift is passed along so that it remains on offer.
  const choices = useMemo(
    () => tripShiftChoices({ date, shiftChoice }, shifts, trip?.shiftId),
    [date, shiftChoice, shifts, trip?.shiftId],
  );

  /** The keyboard leads on from field to field. */
  const then = (next: keyof TripForm) =>
    ({
      returnKeyType: 'next',
      submitBehavior: 'submit',
      // Moves on to the next field. The submit behavior above keeps the keyboard open meanwhile,
      // where the default for a single line would close it first.
      onSubmitEditing: () => form.setFocus(next),
    }) as const;

  // The messages are put into "Add … to save.", so each message of the schema has to name a thing
  // to add rather than be a sentence of its own.
  const missing = joinAnd(issues.map(({ message }) => message));
  return (
    <Screen
      footerNote={missing ? `Add ${missing} to save.` : undefined}
      footer={
        <Button
          label={trip ? 'Save' : 'Add trip'}
          disabled={issues.length > 0}
          haptic="success"
          onPress={form.saveChanges((changes, all) => {
            // Passes the shift that the picker shows as chosen, not the form's `shiftChoice`. A
            // suggestion that the user left alone is saved this way too, although its field is
            // still undefined.
            saveTripEdit(trip?.id, changes, all, choices.chosen);
            onSaved();
          })}
        />
      }
    >
      <FormDateField control={control} name="date" label="Date" />
      <FormTextField
        control={control}
        name="from"
        label="From"
        placeholder="Hotel, home, airport"
        autoCapitalize="words"
        {...then('to')}
      />
      <FormTextField
        control={control}
        name="to"
        label="To"
        placeholder="Hospital, clinic"
        autoCapitalize="words"
        {...then('miles')}
      />
      <FormTextField
        control={control}
        name="miles"
        label="Miles (one way)"
        placeholder="0.0"
        keyboardType="decimal-pad"
        {...then('purpose')}
      />
      <FormSwitch control={control} name="roundTrip" label="Round trip" />
      <FormTextField
        control={control}
        name="purpose"
        label="Business purpose"
        placeholder="Travel to temporary assignment"
        autoCapitalize="sentences"
      />
      <ShiftPicker
        {...choices}
        date={date}
        onChange={(chosen) => form.setValue('shiftChoice', chosen, { shouldDirty: true })}
      />
      <FormTextField
        control={control}
        name="notes"
        label="Notes"
        multiline
        autoCapitalize="sentences"
      />
      <DeductionCard values={values} />
      {trip ? (
        <Button label="Delete trip" icon="trash-outline" variant="dangerGhost" onPress={onDelete} />
      ) : null}
    </Screen>
  );
}

type ShiftPickerProps = ReturnType<typeof tripShiftChoices> & {
  date: string;
  onChange: (shiftId: Id | null) => void;
};

/**
 * Offers the shifts as chips, with null as the chip "None". Tapping that one reports null and not
 * undefined, because undefined would let the suggestion come back.
 */
function ShiftPicker({ chosen, isSuggested, offered, date, onChange }: ShiftPickerProps) {
  const shiftLabel = useShiftLabel();
  // The offer includes null in each case, so a length of 1 means that "None" stands alone. A
  // stored shift that is far from the date makes it 2, and then there is no note.
  const note = isSuggested
    ? 'Suggested from your shifts around this date.'
    : offered.length === 1
      ? 'No shifts within a day of this trip.'
      : undefined;
  // React needs a key for "None" as well, and null can't serve as one, so it gets the empty text.
  return (
    <PickerField label="Shift" note={note}>
      {offered.map((shiftId) => (
        <Chip
          key={shiftId ?? ''}
          label={shiftId === null ? 'None' : shiftLabel(shiftId, date)}
          selected={shiftId === chosen}
          onPress={() => onChange(shiftId)}
        />
      ))}
    </PickerField>
  );
}

/**
 * Values the trip while it is being typed, before the form needs to be valid. Miles that can't be
 * parsed leave no trip to value, and the card then asks for them beside an amount of zero.
 */
function DeductionCard({ values: { date, miles: typed, roundTrip } }: { values: TripForm }) {
  const miles = parseMiles(typed);
  const trip = miles === undefined ? undefined : { date, miles, roundTrip };
  // The rate, its year and the notes all go by the date of the trip and not by today, so choosing
  // another date can change the amount with the same miles.
  return (
    <Card title="Deduction" mode="content">
      <AmountLine
        label={trip ? `${tripMiles(trip)} mi × ${irsRateCentsPerMile(date)}¢` : 'Enter miles'}
        cents={trip ? tripDeductionCents(trip) : 0}
      />
      <Text style={type.small}>
        {[
          `IRS standard business rate for ${irsRatesYear(date)}.`,
          ...mileageRateNotes([date]),
        ].join(' ')}
      </Text>
      <Text style={type.small}>
        Don’t log miles in a rental car: its rent and fuel are deducted instead. Miles for a job
        with a W-2 aren’t deductible.
      </Text>
    </Card>
  );
}
