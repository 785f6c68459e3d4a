import { useRef, useState } from 'react';
import { assignmentsOn } from '@/domain/assignments/assignments-by-day';
import { preselectedAssignmentId } from '@/domain/calendar/review-rules';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { placedCandidate } from '@/store/placed-candidates';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Sheet } from '@/ui/components/sheet';
import { SheetBody } from '@/ui/components/sheet-body';
import { entrySpan } from '@/ui/format/spans';
import { type } from '@/ui/theme/text-styles';
import { AssignmentPicker } from '../assignments/assignment-picker';
import { useAssignmentChoices } from '../assignments/use-assignments';
import { InferredFields } from './inferred-fields';

type Props = {
  /** An event that may be a shift. The sheet shows while there is one. */
  entry: CalendarEntry | undefined;
  onClose: () => void;
  /** Null for no assignment. */
  onAccept: (entry: CalendarEntry, assignmentId: Id | null) => void;
  /** Offers to make a new assignment for the shift. Runs once the sheet is gone. */
  onCreateAssignment?: (entry: CalendarEntry) => void;
};

/** Makes a shift of one event, and asks which assignment it belongs to. */
export function AcceptSheet({ entry, onClose, onAccept, onCreateAssignment }: Props) {
  // What the sheet shows stays in it while it leaves.
  const [shown, setShown] = useState(entry);
  if (entry && entry !== shown) setShown(entry);
  /** What the user picked for an entry. Until then, what was inferred decides. */
  const [pick, setPick] = useState<{ entryId: Id; assignmentId: Id | undefined }>();
  const createNext = useRef(false);
  const dismissed = () => {
    setPick(undefined);
    // A sheet lies above every screen: the editor would open out of sight.
    if (createNext.current && shown) onCreateAssignment?.(shown);
    createNext.current = false;
  };

  const candidate = useStore((state) => {
    const found = findById(state.candidates, shown?.candidateId);
    return found && placedCandidate(state, found);
  });
  const proposed = useProposedAssignment(shown, candidate);
  const chosen = pick && pick.entryId === shown?.id ? pick.assignmentId : proposed;
  const assignments = useAssignmentChoices(shown?.from, chosen);

  return (
    <Sheet
      visible={entry !== undefined}
      title="Accept shift"
      detents={assignments.length > 0 ? ['large'] : ['medium', 'large']}
      onClose={onClose}
      onDismiss={dismissed}
    >
      {shown ? (
        <SheetBody
          footer={
            <Button
              label="Accept"
              icon="checkmark"
              haptic="success"
              onPress={() => onAccept(shown, chosen ?? null)}
            />
          }
        >
          <Text style={type.body}>
            {`${shown.title} · ${entrySpan(shown)}. Which assignment is it part of?`}
          </Text>
          {candidate ? (
            <InferredFields
              candidate={candidate}
              onConfirmed={(field) => {
                if (field === 'assignmentId') setPick(undefined);
              }}
            />
          ) : null}
          <AssignmentPicker
            placement="inline"
            assignments={assignments}
            value={chosen}
            onChange={(assignmentId) => setPick({ entryId: shown.id, assignmentId })}
            onCreate={
              onCreateAssignment &&
              (() => {
                createNext.current = true;
                onClose();
              })
            }
          />
        </SheetBody>
      ) : null}
    </Sheet>
  );
}

/** The assignment that an event was inferred to belong to, or else the one on whose days it is. */
function useProposedAssignment(
  entry: CalendarEntry | undefined,
  candidate: CandidateShift | undefined,
): Id | undefined {
  const covering = useStore(
    ({ assignments }) => entry && assignmentsOn(entry.from, assignments)[0]?.id,
  );
  return candidate ? preselectedAssignmentId(candidate, covering) : covering;
}
