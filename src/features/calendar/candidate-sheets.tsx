import { memo, useEffect } from 'react';
import { identityOfEvent, identityOfShift } from '@/domain/calendar/event-links';
import type { IgnorePatternKind } from '@/domain/records/ignore-pattern';
import type { Shift } from '@/domain/records/shift';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { haptic } from '@/ui/feedback/haptic';
import { useThemeKey } from '@/ui/theme/follows-theme';
import { openNewAssignment } from '../assignments/open-assignment';
import { AcceptSheet } from '../review/accept-sheet';
import { ignoreEvents } from '../review/decide-events';
import { IgnoreSheet } from '../review/ignore-sheet';
import { useCalendarEntries } from './use-calendar-entries';

/** What the user is about to do with an event that may be a shift. */
export type CandidateQuestion = { readonly kind: 'accept' | 'ignore'; readonly candidateId: Id };

type Props = {
  question: CandidateQuestion | null;
  onClose: () => void;
  /** Runs the change so that the list moves with it. */
  animated: (change: () => void) => void;
};

/** Asks what is left to know before an event becomes a shift, or is ignored. */
export const CandidateSheets = memo(function CandidateSheets(props: Props) {
  useThemeKey();
  const { question, onClose, animated } = props;
  const { acceptCandidates } = useStore.getState();
  // A sync or another screen may decide about the event first: there is nothing left to ask then.
  const entries = useCalendarEntries();
  const isAsked = ({ candidateId, verification }: CalendarEntry) =>
    candidateId === question?.candidateId && verification === 'detected';
  const entry = question ? entries.find(isAsked) : undefined;
  const isSettled = question !== null && entry === undefined;
  useEffect(() => {
    // For good: the event may wait for the user again later, who has not asked for a sheet then.
    if (isSettled) onClose();
  }, [isSettled, onClose]);
  const ignore = (remember: IgnorePatternKind) => {
    if (question) animated(() => ignoreEvents([question.candidateId], remember));
    onClose();
  };
  const acceptForNewAssignment = ({ candidateId, from }: CalendarEntry) => {
    if (!candidateId) return;
    acceptCandidates([candidateId], null);
    haptic('success');
    openNewAssignment(from, shiftOfCandidate(candidateId)?.id);
  };
  return (
    <>
      <AcceptSheet
        entry={question?.kind === 'accept' ? entry : undefined}
        onClose={onClose}
        onAccept={({ candidateId }, assignmentId) => {
          if (candidateId) animated(() => acceptCandidates([candidateId], assignmentId));
          onClose();
        }}
        onCreateAssignment={acceptForNewAssignment}
      />
      <IgnoreSheet
        visible={question?.kind === 'ignore' && entry !== undefined}
        titles={entry ? [entry.title] : []}
        onClose={onClose}
        onIgnore={ignore}
      />
    </>
  );
});

function shiftOfCandidate(candidateId: Id): Shift | undefined {
  const { candidates, shifts } = useStore.getState();
  const event = findById(candidates, candidateId)?.event;
  if (!event) return undefined;
  const identity = identityOfEvent(event);
  return shifts.find((shift) => !shift.deletedAt && identityOfShift(shift) === identity);
}
