import { useCallback, useMemo, useState, type ComponentProps, type ReactNode } from 'react';
import { unacceptedWork } from '@/domain/assignments/shifts-to-assign';
import {
  inferredFieldStatus,
  preselectedAssignmentId,
  sharedPreselectedAssignmentId,
} from '@/domain/calendar/review-rules';
import { firstTicks } from '@/domain/calendar/review/first-ticks';
import type { IgnorePatternKind } from '@/domain/records/ignore-pattern';
import { shiftCalendarDays } from '@/domain/shifts/shift-days';
import type { Id } from '@/domain/values/id';
import { notAmong } from '@/domain/values/merge-by-id';
import { nowIso } from '@/platform/clock';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Screen } from '@/ui/components/screen';
import { useStepByStep } from '@/ui/components/use-step-by-step';
import { type } from '@/ui/theme/text-styles';
import { AssignmentPicker } from '../assignments/assignment-picker';
import { useAssignmentChoices } from '../assignments/use-assignments';
import { useCandidateConflicts } from '../time-off/use-booking-conflicts';
import { AssignmentSuggestions } from './assignment-suggestions';
import { blocksOf, CandidateBlockCard, type CandidateBlock } from './candidate-block';
import { acceptEvents, ignoreEvents } from './decide-events';
import { IgnoreSheet } from './ignore-sheet';
import { NothingToReview } from './nothing-to-review';
import { readPlacedReviewQueue, usePlacedReviewQueue, useReviewPresence } from './use-review-queue';

type Props = {
  /** The user has decided about all that waited, or wants to go on. */
  onDone: () => void;
  /** Who comes for the shifts of one assignment decides about those alone. */
  assignmentId?: Id | undefined;
  /** Whether the user comes for what is over, which else stays folded. */
  isForPast?: boolean;
};

/** Where calendar events become shifts: nothing does until the user accepts it here. */
export function ReviewCandidates({ onDone, assignmentId: onlyOf, isForPast = false }: Props) {
  useReviewPresence();
  const { current, past } = usePlacedReviewQueue(onlyOf);
  // What is found while the screen is open waits for the user's own tick.
  const [selection, setSelection] = useState<ReadonlySet<Id>>(() => {
    const { shifts } = useStore.getState();
    const missed = isForPast ? unacceptedWork(past, shifts, nowIso()) : [];
    return firstTicks([...current, ...missed], shifts);
  });
  /** Counts how often more events followed than a phone can draw at once. */
  const [part, setPart] = useState(0);
  const [pastOpen, setPastOpen] = useState(isForPast);
  const [ignoring, setIgnoring] = useState(false);
  /** What the user picked, perhaps none. Until then, what was inferred decides. */
  const [pick, setPick] = useState<{ assignmentId: Id | undefined }>();

  const all = useMemo(() => [...current, ...past], [current, past]);
  const conflicts = useCandidateConflicts(all);
  const blocks = useMemo(() => blocksOf(current), [current]);
  const pastBlocks = useMemo(() => blocksOf(past), [past]);

  const selected = all.filter(({ id }) => selection.has(id));
  const proposed = sharedPreselectedAssignmentId(selected);
  const assignmentId = pick ? pick.assignmentId : proposed;
  const goApart = !pick && !proposed && selected.some((one) => preselectedAssignmentId(one));
  // What is in doubt goes nowhere until the user has confirmed it.
  const isInDoubt = selected.some(
    ({ inference, confirmedInference }) =>
      inferredFieldStatus(inference, confirmedInference, 'assignmentId') === 'needsReview',
  );
  const apart = isInDoubt ? 'As shown, unless it needs review' : 'As shown for each';
  const [first = all[0]] = selected;
  const firstDay = first && shiftCalendarDays(first.event).from;
  const choices = useAssignmentChoices(firstDay, assignmentId);

  /** Decides about what is ticked. Then the next ones follow, or the review ends. */
  const decide = (act: (candidateIds: readonly Id[]) => void) => {
    act(selected.map(({ id }) => id));
    const left = readPlacedReviewQueue(onlyOf);
    const waiting = pastOpen ? [...left.current, ...left.past] : left.current;
    if (waiting.length === 0) onDone();
    const next = notAmong(left.current, current);
    if (next.length === 0) return;
    const ticked = firstTicks(next, useStore.getState().shifts);
    setSelection((before) => new Set([...before, ...ticked]));
    setPart(part + 1);
  };
  const accept = () => {
    // Without a word on the assignment, each shift goes where it was inferred to belong.
    decide((ids) => acceptEvents(ids, pick ? (pick.assignmentId ?? null) : assignmentId));
    // The pick was for these: what is ticked next may be at another hospital.
    setPick(undefined);
  };
  const ignore = (remember: IgnorePatternKind) => {
    setIgnoring(false);
    decide((ids) => ignoreEvents(ids, remember));
  };

  const select = useCallback((ids: readonly Id[], isSelected: boolean) => {
    setSelection((before) => {
      const next = new Set(before);
      for (const id of ids) {
        if (isSelected) next.add(id);
        else next.delete(id);
      }
      return next;
    });
  }, []);

  if (all.length === 0) return <NothingToReview onDone={onDone} />;
  const cards = { selection, conflicts, onSelect: select };
  const done =
    current.length === 0 ? <Button label="Done" variant="secondary" onPress={onDone} /> : null;

  return (
    <>
      <Screen
        // The next ones begin at the top, and are drawn little by little as the first were.
        key={part}
        footer={
          <>
            {choices.length > 0 ? (
              <AssignmentPicker
                placement="footer"
                label="Add accepted shifts to"
                assignments={choices}
                value={assignmentId}
                unchosen={goApart ? apart : undefined}
                onChange={(id) => setPick({ assignmentId: id })}
              />
            ) : null}
            <ButtonRow>
              <Button
                label={`Ignore (${selected.length})`}
                variant="secondary"
                width="fill"
                disabled={selected.length === 0}
                onPress={() => setIgnoring(true)}
              />
              <Button
                label={`Accept (${selected.length})`}
                icon="checkmark"
                width="fill"
                haptic="success"
                disabled={selected.length === 0}
                onPress={accept}
              />
            </ButtonRow>
          </>
        }
      >
        <Text style={type.body}>
          {current.length > 0 || isForPast
            ? 'These calendar events look like shifts. Nothing is added until you accept.'
            : "You're all caught up. Older events that looked like shifts are kept below; accept any you worked to add their income."}
        </Text>
        <CandidateCards blocks={blocks} {...cards}>
          {onlyOf === undefined ? <AssignmentSuggestions /> : null}
          {past.length > 0 ? (
            <Button
              label={`Past suggestions (${past.length})`}
              icon={pastOpen ? 'chevron-up' : 'chevron-down'}
              variant="ghost"
              expanded={pastOpen}
              onPress={() => setPastOpen(!pastOpen)}
            />
          ) : null}
          {pastOpen ? (
            <CandidateCards blocks={pastBlocks} {...cards}>
              {done}
            </CandidateCards>
          ) : (
            done
          )}
        </CandidateCards>
      </Screen>
      <IgnoreSheet
        visible={ignoring}
        titles={selected.map(({ event }) => event.title)}
        onClose={() => setIgnoring(false)}
        onIgnore={ignore}
      />
    </>
  );
}

type CardsProps = Omit<ComponentProps<typeof CandidateBlockCard>, 'block'> & {
  blocks: readonly CandidateBlock[];
  children: ReactNode;
};

/**
 * A first sync may find a year of shifts: the first ones show at once, and the others follow. What
 * stands below comes last, or it would move away under the finger.
 */
function CandidateCards({ blocks, children, ...card }: CardsProps) {
  const drawn = useStepByStep(blocks.length);
  return (
    <>
      {blocks.slice(0, drawn).map((block) => (
        <CandidateBlockCard key={block.key} block={block} {...card} />
      ))}
      {drawn === blocks.length ? children : null}
    </>
  );
}
