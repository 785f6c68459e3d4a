/*
 * Two sheets that settle a suggested assignment, found as a calendar event that spans several
 * days. One creates a new assignment at a hospital, the other widens an existing one to cover the
 * event. Both keep the user's choice in local state, start it from what was inferred, and write to
 * the store only when the button is pressed. After that they hand the assignment to takeInShifts
 * and close.
 */
import { useState } from 'react';
import { effectivePay, payRateLabel } from '@/domain/billing/pay';
import { startingPay } from '@/domain/billing/starting-pay';
import {
  suggestedAssignmentDates,
  widenedAssignmentDates,
} from '@/domain/calendar/review/assignment-suggestions';
import { formatDateRange } from '@/domain/dates/format-dates';
import { addressParts } from '@/domain/places/locations';
import type { Assignment } from '@/domain/records/assignment';
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { Sheet } from '@/ui/components/sheet';
import { SheetBody } from '@/ui/components/sheet-body';
import { TextField } from '@/ui/forms/text-field';
import { type } from '@/ui/theme/text-styles';
import { AssignmentPicker } from '../assignments/assignment-picker';
import { takeInShifts } from '../assignments/joining-shifts';
import { useAssignmentChoices } from '../assignments/use-assignments';

type Props = {
  suggestion: AssignmentSuggestion;
  visible: boolean;
  onClose: () => void;
  /**
   * Neither sheet calls this itself: it reaches Sheet with the remaining props, while onClose is
   * also called after the button has done its work.
   */
  onDismiss: () => void;
};

type Dates = Pick<Assignment, 'startDate' | 'endDate'>;

const rangeOf = ({ startDate, endDate }: Dates) => formatDateRange(startDate, endDate);

/** Makes an assignment of a calendar event that spans its days. */
export function CreateAssignmentSheet({ suggestion, onClose, ...sheet }: Props) {
  const { id, event, inference } = suggestion;
  const hospitals = useStore((state) => state.hospitals);
  // The inferred hospital counts only if it is still in the store. The lookup runs once, so later
  // changes don't override what the user picked.
  const [hospitalId, setHospitalId] = useState(
    () => findById(hospitals, inference?.hospitalId?.value)?.id,
  );
  /** Of the first hospital, which the user names here. */
  const [suggested] = useState(() => hospitalIn(event.location));
  const [name, setName] = useState(suggested.name);
  // Without dates there is nothing to create, and the sheet stays empty.
  const dates = suggestedAssignmentDates(suggestion);
  // Kept from the first render, because saving the hospital makes the list longer than 0. Read
  // live, it would swap the text field for the chips while the sheet is closing.
  const [isFirst] = useState(hospitals.length === 0);
  const hospital = findById(hospitals, hospitalId);
  // Only a preview of the pay for the chosen hospital and first day; create doesn't pass it on.
  const likely = dates && startingPay(hospital, dates.startDate, useStore.getState());
  const pay = effectivePay(likely, hospital?.pay);

  const create = () => {
    const { createAssignmentFromSuggestion, saveHospital } = useStore.getState();
    // For a first hospital, the typed name replaces the suggested one, and the address taken from
    // the event is kept.
    const chosen = isFirst ? saveHospital({ ...suggested, name: name.trim() }) : hospitalId;
    const created = chosen && createAssignmentFromSuggestion(id, chosen);
    // A new assignment has no earlier state, hence undefined. If nothing was created, no shifts
    // are taken in, but the sheet closes all the same.
    if (created) takeInShifts(created, undefined);
    onClose();
  };

  return (
    <Sheet {...sheet} title="Create assignment" onClose={onClose}>
      {dates ? (
        <>
          <Text style={type.body}>
            {`Creates “${event.title}” from ${rangeOf(dates)}. Which hospital is it at?`}
          </Text>
          {isFirst ? (
            <TextField label="Hospital" value={name} onChangeText={setName} />
          ) : (
            <ChipRow role="radiogroup" accessibilityLabel="Hospital">
              {hospitals.map((choice) => (
                <Chip
                  key={choice.id}
                  label={choice.name}
                  selected={choice === hospital}
                  onPress={() => setHospitalId(choice.id)}
                />
              ))}
            </ChipRow>
          )}
          {isFirst || hospital ? (
            <Text style={type.small}>
              {pay?.rateCents
                ? `Paid ${payRateLabel(pay)}. You can change that in the assignment.`
                : 'Without a rate, no pay is counted.'}
            </Text>
          ) : null}
          <Button
            label="Create assignment"
            icon="checkmark"
            haptic="success"
            disabled={isFirst ? name.trim() === '' : hospitalId === undefined}
            onPress={create}
          />
        </>
      ) : null}
    </Sheet>
  );
}

/** Takes a location such as "Alder Medical Center, Duluth, MN" apart. A street is no name. */
function hospitalIn(location = ''): { name: string; location?: string } {
  const parts = addressParts(location);
  const [first = ''] = parts;
  // Any digit in the first part makes it count as a street. "Alder Medical Center, Duluth, MN"
  // gives that center as the name and "Duluth, MN" as the location; "12 Main St, Duluth" gives no
  // name and keeps the whole address.
  const name = /\d/.test(first) ? '' : first;
  const address = (name ? parts.slice(1) : parts).join(', ');
  // With no address left, the location key is left out instead of being set to an empty text.
  return { name, ...(address && { location: address }) };
}

/** Stretches an assignment over the days of a calendar event. */
export function AttachSheet({ suggestion, onClose, ...sheet }: Props) {
  const { id, assignmentId, inference } = suggestion;
  // A block that goes on may have been paid before.
  const startDate = suggestedAssignmentDates(suggestion)?.startDate;
  const assignments = useAssignmentChoices(startDate, assignmentId);
  // The assignment that the suggestion itself names goes before the inferred one, and either
  // counts only if it is among the choices offered.
  const [chosenId, setChosenId] = useState<Id | undefined>(
    () =>
      findById(assignments, assignmentId)?.id ??
      findById(assignments, inference?.assignmentId?.value)?.id,
  );
  // Looked up on each render, so if the choice drops out of the list, the button is disabled.
  const chosen = findById(assignments, chosenId);

  const attach = () => {
    const { assignments: stored, attachSuggestionToAssignment } = useStore.getState();
    // The record is fetched before the attach, because takeInShifts is given the assignment as it
    // was before its dates changed. If it is gone from the store by now, nothing is written.
    const before = findById(stored, chosenId);
    if (before) {
      attachSuggestionToAssignment(id, before.id);
      takeInShifts(before.id, before);
    }
    onClose();
  };

  return (
    <Sheet {...sheet} title="Attach to assignment" detents={['medium', 'large']} onClose={onClose}>
      <SheetBody
        footer={
          <>
            {chosen ? (
              <Text style={type.small}>
                {outcomeText(chosen, widenedAssignmentDates(chosen, suggestion))}
              </Text>
            ) : null}
            <Button
              label="Update dates"
              icon="checkmark"
              haptic="success"
              disabled={!chosen}
              onPress={attach}
            />
          </>
        }
      >
        <AssignmentPicker
          placement="inline"
          label="Attach to"
          assignments={assignments}
          value={chosen?.id}
          onChange={setChosenId}
        />
      </SheetBody>
    </Sheet>
  );
}

function outcomeText(assignment: Assignment, widened: Dates): string {
  const { title, startDate, endDate } = assignment;
  // Both ends must match. An assignment of 3 to 14 March that would now end on the 20th differs in
  // its end, so the text gives the new range and the present one.
  if (widened.startDate === startDate && widened.endDate === endDate) {
    return `${title} already covers these days.`;
  }
  return `${title} will run ${rangeOf(widened)} (now ${rangeOf(assignment)}).`;
}
