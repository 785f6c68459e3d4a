/*
 * Draws one form for both adding and editing a shift; the two exported screens differ in what they
 * hand to it. The edit screen looks up the stored shift and its calendar entry by the id in the
 * path, and shows a not-found page when there is nothing to edit. Inside the editor the form
 * values lead: the span, the conflicts, the pay estimate and the notes between the fields are
 * worked out from them again as the user types. Edits are written when the save button hands them
 * to saveShiftEdit, and the screen is left after that.
 */
import { useNavigation } from 'expo-router';
import { useEffect, useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { nearestFirst } from '@/domain/assignments/assignments-by-day';
import { callRateLabel, pricedBy, termsOfShift } from '@/domain/billing/pay';
import { editedPayEstimate } from '@/domain/billing/priced-shifts';
import { addDays } from '@/domain/dates/calendar-days';
import { dateKeyToDate, timestampToDateKey, toDateKey } from '@/domain/dates/local-dates';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import type { Shift } from '@/domain/records/shift';
import { isOnCall } from '@/domain/shifts/one-job';
import { wholeDays } from '@/domain/shifts/shift-days';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { isValidDateKey } from '@/domain/values/valid-date-key';
import { clock, nowIso } from '@/platform/clock';
import { Text } from '@/platform/text';
import { createId } from '@/store/edits/records';
import { selectWorkRecords } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Callout } from '@/ui/components/callout';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { SwitchLine } from '@/ui/components/switch-line';
import { confirmDelete } from '@/ui/feedback/dialog';
import { showToast } from '@/ui/feedback/toast';
import { FieldError } from '@/ui/forms/field-error';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { AssignmentPicker } from '../assignments/assignment-picker';
import { useNewAssignment } from '../assignments/open-assignment';
import { RECEIPTS_STAY } from '../calendar/entry-actions';
import { removeShifts } from '../calendar/shift-review-actions';
import { useShiftEntry } from '../calendar/use-calendar-entries';
import { ConflictFlags } from '../time-off/conflict-flags';
import { useSpanConflicts } from '../time-off/use-booking-conflicts';
import { payNote, PayRow } from './pay-row';
import {
  editedTimes,
  endForStart,
  hospitalIdWith,
  lostReceiptsText,
  otherHospitalNamed,
  saveShiftEdit,
  timeAtHospital,
} from './shift-edit';
import { shiftFormDefaults, shiftFormSchema } from './shift-form';
import { useShiftReceipts } from './use-shifts';

/** The day of a new shift, and the assignment that one without any is added to. */
type ShiftStart = { startDate?: string; assignmentId?: Id | undefined };

/** Adds a shift by hand. */
export function NewShiftScreen() {
  // The day and the assignment in the path are both optional: without a usable day the form starts
  // tomorrow, and without a known assignment it starts with none.
  return <ShiftEditor start={usePathParams<ShiftStart>()} />;
}

/**
 * The shift comes from the store and the two flags from its calendar entry, so a subject is made
 * only when both are found.
 */
type Subject = {
  readonly shift: Shift;
  readonly cancelled: boolean;
  readonly listedTwice?: boolean;
};

/** Changes a shift, whether it was entered by hand or found in a calendar. */
export function EditShiftScreen() {
  const { id = '', assignmentId } = usePathParams<{ id: string; assignmentId?: Id }>();
  // The target is the list and not the shift's own page, which has nothing to show once the shift
  // is deleted. Saving has a leave of its own in the editor.
  const leave = useLeave(pathTo('shifts'));
  const navigation = useNavigation();
  const entry = useShiftEntry(id);
  const stored = useStore(({ shifts }) => findById(shifts, id));
  const receipts = useShiftReceipts(id);
  const { record: subject, close } = useClosingRecord<Subject>(
    entry &&
      stored && { shift: stored, cancelled: entry.cancelled, listedTwice: entry.listedTwice },
    () => {
      // The state may be missing, so both parts have defaults; routes[-1] is then undefined and
      // one screen is left. With a list, the shift's page and this editor, index is 2, routes[1]
      // is the shift's page, and leave gets 2.
      const { routes = [], index = 0 } = navigation.getState() ?? {};
      // The screen of the shift lies beneath this one, unless a list has led straight here.
      leave(routes[index - 1]?.name === 'shift/[id]/index' ? 2 : 1);
    },
  );

  // This return has to stay below the hooks, which must run in the same order on every render.
  if (!subject) return <RecordNotFound kind="shift" />;

  // Not run directly but handed to close once the user confirms, so that deleting and leaving go
  // through the same hook.
  const remove = () => removeShifts([id], 'Shift deleted');
  const askToRemove = () => {
    // Used for a shift that is listed twice: the note that receipts stay appears only when it
    // holds some.
    const kept = receipts.length > 0 ? RECEIPTS_STAY : undefined;
    // Allocations are read when the button is pressed, so the text fits the store at that moment
    // and this screen needn't follow their changes.
    const lost = lostReceiptsText(receipts, useStore.getState().allocations);
    confirmDelete('Delete shift?', subject.listedTwice ? kept : lost, () => close(remove));
  };
  // The assignment in the path goes along as a proposal; it takes effect only when the stored
  // shift has none.
  return <ShiftEditor {...subject} start={{ assignmentId }} onDelete={askToRemove} />;
}

/**
 * Without a shift the editor adds a new one, and without onDelete it draws no delete button.
 */
type EditorProps = Partial<Subject> & { start?: ShiftStart; onDelete?: () => void };

function ShiftEditor({
  shift,
  cancelled = false,
  listedTwice = false,
  start: asked = {},
  onDelete,
}: EditorProps) {
  const records = useStore(selectWorkRecords);
  const { assignments, hospitals } = records;
  // A new shift has its id from the start: once saved, it doesn't collide with itself.
  const [id] = useState(() => shift?.id ?? createId('shift'));
  const leave = useLeave(shift ? pathTo('shift', id) : pathTo('shifts'));
  /** The shift with the change of the calendar that saving answers; not one that arrives later. */
  const [seen] = useState(() =>
    cancelled || useStore.getState().changedShiftIds.includes(id) ? shift : undefined,
  );

  // An id from the path counts only when there is such an assignment; an unknown one becomes
  // undefined here, and the form never sees it.
  const askedId = findById(assignments, asked.assignmentId)?.id;
  const form = useRecordForm(shiftFormSchema, {
    stored: shift && shiftFormDefaults(withKnownAssignment(shift, assignments), atSeven()),
    // The asked assignment is laid over the defaults, which have none for a new shift.
    initial: () => ({
      ...shiftFormDefaults(undefined, atSeven(asked.startDate)),
      assignmentId: askedId,
    }),
  });
  const { values, issues } = form;
  const { control, setValue } = form;
  const { start, end, location, assignmentId } = values;

  const hospitalId = hospitalIdWith(findById(assignments, assignmentId), shift);
  // The shift as the form now has it, under its own id. The object stays the same until one of the
  // listed values changes. The conflict check and the terms read it, and opening the start field
  // keeps it for moveEnd.
  const span = useMemo(
    () => ({
      ...editedTimes(shift, { start, end }),
      shiftId: id,
      location: location.trim(),
      hospitalId,
    }),
    [end, hospitalId, id, location, shift, start],
  );
  const conflicts = useSpanConflicts(span);
  // A choice of the user wins, also when it is false, since ?? passes on only undefined. A new
  // shift starts undefined, so its title decides while it is typed; a stored one starts with true
  // or false, so its title has no say.
  const onCall = values.onCall ?? isOnCall({ title: values.title });
  // Estimates the form before it is saved: the typed values are spread last, over the stored shift
  // or, for a new one, over a blank with the remaining fields. Nothing made here is stored.
  const pay = useMemo(() => {
    const now = nowIso();
    const added = { title: '', source: 'manual', createdAt: now, updatedAt: now } as const;
    // The same function gives the span its times, so the estimate and the conflict check work from
    // the same edit.
    const { sourceDates } = editedTimes(shift, { start, end });
    // Undefined has to overwrite the stored type: a shift stored as 'call' whose switch is turned
    // off would otherwise still be estimated as on call.
    const type = onCall ? 'call' : undefined;
    const typed = { id, start, end, sourceDates, assignmentId, type } as const;
    return editedPayEstimate({ ...(shift ?? added), ...typed }, records);
  }, [assignmentId, end, id, onCall, records, shift, start]);
  // Read for the on-call switch alone. Without a call rate, or with one of zero, the switch isn't
  // drawn.
  const terms = termsOfShift(span, pricedBy({ assignmentId }, assignments, hospitals));

  // Of a stored shift only what was changed is saved: what is proposed for it counts as a choice.
  const proposedId = shift && !shift.assignmentId ? askedId : undefined;
  // Marking the field as changed puts the proposal among the values to save, even when the user
  // touches nothing else. The effect doesn't follow the field itself, so a user who clears the
  // assignment doesn't get the proposal back.
  useEffect(() => {
    if (proposedId) setValue('assignmentId', proposedId, { shouldDirty: true });
  }, [proposedId, setValue]);
  // Serves the picker and the creation of a new assignment alike; undefined takes the assignment
  // away.
  const chooseAssignment = (chosen: Id | undefined) =>
    setValue('assignmentId', chosen, { shouldDirty: true });
  const createAssignment = useNewAssignment(chooseAssignment);
  // Follows the start in the form, so a shift moved to another day gets its choices sorted anew. A
  // new hour on the same day gives an equal key and leaves the order alone.
  const day = timestampToDateKey(start);
  const choices = useMemo(() => nearestFirst(assignments, day), [assignments, day]);

  const hospital = findById(hospitals, hospitalId);
  // Without an assignment there is nothing to contradict, so the location is compared only when
  // one is chosen.
  const named = assignmentId ? otherHospitalNamed(location, hospital, hospitals) : undefined;
  // Whole days have no clock time to tell: the empty list leaves both names undefined, and no line
  // is drawn under either field.
  const [startThere, endThere] = wholeDays(span)
    ? []
    : [start, end].map((time) => timeAtHospital(time, hospital, location));

  // The span from the moment the start field was opened. Each new end is worked out from it and
  // not from the step before, however often the start changes meanwhile.
  const spanBefore = useRef(span);
  const moveEnd = (next: Timestamp) => {
    const moved = endForStart(spanBefore.current, next, shift && wholeDays(shift));
    // Compares with what the form holds now, which may be newer than the values of this render. An
    // equal end isn't set, so it isn't marked as changed.
    if (moved !== form.getValues('end')) setValue('end', moved, { shouldDirty: true });
  };

  return (
    <Screen
      footerNote={issues[0]?.message}
      footer={
        <Button
          label={shift ? 'Save' : 'Add shift'}
          disabled={issues.length > 0}
          haptic="success"
          onPress={form.saveChanges((changes, all) => {
            // The id is the one made on opening, so a new shift is stored under the same id that
            // its conflicts were checked with.
            saveShiftEdit(id, changes, all, seen);
            leave();
            // Where the user comes back to, it may stand far down the list.
            if (!shift) showToast('Shift added');
          })}
        />
      }
    >
      {cancelled ? (
        <Callout
          tone="warn"
          title={
            listedTwice
              ? 'You have this shift twice.'
              : 'This event was cancelled in your calendar.'
          }
        />
      ) : null}
      <FormTextField
        control={control}
        name="title"
        label="Title"
        placeholder="ED day @ Lakeshore"
        autoCapitalize="sentences"
      />
      <View style={styles.time}>
        <FormDateField
          control={control}
          name="start"
          label="Starts"
          mode="datetime"
          onOpen={() => {
            // Has to be taken before the first change of the start. Without it the end would be
            // worked out from the span of the first render, and any times edited since would be
            // ignored.
            spanBefore.current = span;
          }}
          onChange={moveEnd}
        />
        {startThere ? <Text style={type.small}>{startThere}</Text> : null}
      </View>
      <View style={styles.time}>
        <FormDateField control={control} name="end" label="Ends" mode="datetime" />
        {endThere ? <Text style={type.small}>{endThere}</Text> : null}
        {Date.parse(end) <= Date.parse(start) ? (
          <FieldError error="End must be after start. Multi-day blocks can span several days." />
        ) : cancelled ? null : (
          <ConflictFlags conflicts={conflicts} />
        )}
      </View>
      <FormTextField
        control={control}
        name="location"
        label="Location"
        placeholder="Hospital, city"
        autoCapitalize="words"
      />
      <AssignmentPicker
        placement="footer"
        assignments={choices}
        value={assignmentId}
        onChange={chooseAssignment}
        onCreate={() => createAssignment(day, shift?.id)}
      />
      {hospital && named ? (
        <Callout
          tone="warn"
          title={`The location names ${named.name}`}
          body={`The shift still counts for ${hospital.name}, with its pay. Choose another assignment, or none.`}
        />
      ) : null}
      {terms?.callRateCents ? (
        <SwitchLine
          label="On call"
          detail={`Paid ${callRateLabel(terms)}, unless you are called in.`}
          toggle={{
            value: onCall,
            // From the first touch the field is true or false, and the title no longer decides.
            onValueChange: (chosen) => setValue('onCall', chosen, { shouldDirty: true }),
          }}
        />
      ) : null}
      {pay.kind === 'unassigned' ? null : (
        <View style={styles.pay}>
          {payNote(pay) ? <Text style={type.small}>{payNote(pay)}</Text> : null}
          <PayRow estimate={pay} />
        </View>
      )}
      <FormTextField
        control={control}
        name="notes"
        label="Notes"
        multiline
        autoCapitalize="sentences"
        style={styles.notes}
      />
      {onDelete ? (
        <Button
          label="Delete shift"
          icon="trash-outline"
          variant="dangerGhost"
          onPress={onDelete}
        />
      ) : null}
    </Screen>
  );
}

/** Without an assignment that is gone. */
function withKnownAssignment(shift: Shift, assignments: readonly Assignment[]): Shift {
  // An id that leads to no assignment becomes undefined in a copy; the stored shift keeps its own.
  return { ...shift, assignmentId: findById(assignments, shift.assignmentId)?.id };
}

/** Seven in the morning of the given day, or of tomorrow. */
function atSeven(day = ''): Date {
  // With today at March 2, a missing or invalid day gives March 3.
  const date = isValidDateKey(day) ? day : addDays(toDateKey(clock.now()), 1);
  const morning = dateKeyToDate(date);
  // Sets the hour on the local clock, which also holds on a day when the clocks change, where
  // adding seven hours to midnight would not. The minutes stay as dateKeyToDate gave them.
  morning.setHours(7);
  return morning;
}

const styles = themedStyles(() => ({
  time: { gap: space.sm },
  pay: { gap: space.sm },
  notes: { minHeight: 80 },
}));
