/*
 * Draws the review screen for the time when no shift waits. Waiting assignment blocks come first
 * and set the heading; without them a held sync shows just its notice, and only when neither
 * applies does the screen say that all is done. Ignored events sit folded behind a button below.
 * Restoring one writes to the store, and the list follows through its selector.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { formatDateKey } from '@/domain/dates/format-dates';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { shiftCalendarDays } from '@/domain/shifts/shift-days';
import { Text } from '@/platform/text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { useCapped } from '@/ui/components/capped-list';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useTitleLines } from '@/ui/theme/use-text-scale';
import { AssignmentSuggestions } from './assignment-suggestions';
import { SyncHoldNotice, useIsSyncHeld } from './sync-hold-notice';
import { usePendingAssignmentSuggestions } from './use-review-queue';

/** The latest first. */
const selectIgnored = selector(['candidates'], ({ candidates }): readonly CandidateShift[] =>
  candidates
    .filter(({ status }) => status === 'ignored')
    .sort((a, b) => Date.parse(b.event.start) - Date.parse(a.event.start)),
);

/**
 * The limit handed to `useCapped` for the list of ignored events.
 */
const IGNORED_SHOWN = 20;

/**
 * The review screen when no shift waits: perhaps an assignment does, a calendar has a question, or
 * an event was ignored.
 */
export function NothingToReview({ onDone }: { onDone: () => void }) {
  // The number of blocks also picks the heading: 1 gives “One more thing to confirm”, 3 gives “3
  // assignment blocks to confirm”.
  const assignmentBlocks = usePendingAssignmentSuggestions().length;
  // Together with the block count this decides the layout: the content is centred only when the
  // “all caught up” text stands there.
  const isHeld = useIsSyncHeld();
  // The selector sorts in place, which is harmless to the store because `filter` has already made
  // a new array.
  const ignored = useStore(selectIgnored);
  // Kept apart from the list itself, so restoring one event leaves the others open for the next.
  const [ignoredOpen, setIgnoredOpen] = useState(false);
  // Called even while the list is folded, as hooks must run on every render; its results are drawn
  // only when open. The button counts `ignored` and not `shown`, so with 25 events it says 25
  // whatever the cap.
  const { shown, toggle } = useCapped(ignored, IGNORED_SHOWN);
  return (
    <Screen
      centered={assignmentBlocks === 0 && !isHeld}
      footer={<Button label="Done" onPress={onDone} />}
    >
      <SyncHoldNotice />
      {assignmentBlocks > 0 ? (
        <View style={styles.texts}>
          <Text accessibilityRole="header" style={type.h2}>
            {assignmentBlocks === 1
              ? 'One more thing to confirm'
              : `${assignmentBlocks} assignment blocks to confirm`}
          </Text>
          <Text style={type.body}>
            No shifts are waiting. Confirm or ignore the assignment dates below, then tap Done.
          </Text>
        </View>
      ) : isHeld ? null : (
        <EmptyState
          icon="checkmark-done-outline"
          title="You're all caught up"
          message="New calendar events that look like shifts will appear here. Nothing becomes a shift without your OK."
        />
      )}
      <AssignmentSuggestions />
      {ignored.length > 0 ? (
        <Button
          label={`Show ${ignored.length} ignored`}
          variant="ghost"
          expanded={ignoredOpen}
          onPress={() => setIgnoredOpen(!ignoredOpen)}
        />
      ) : null}
      {ignoredOpen ? shown.map((one) => <IgnoredRow key={one.id} candidate={one} />) : null}
      {ignoredOpen ? toggle : null}
    </Screen>
  );
}

/**
 * Gives only the first calendar day: a night from March 3 to March 4 is listed under March 3.
 */
function IgnoredRow({ candidate }: { candidate: CandidateShift }) {
  const { id, event } = candidate;
  const lines = useTitleLines(1);
  return (
    <View style={styles.row}>
      <View style={styles.event}>
        <Text numberOfLines={lines} style={type.body}>
          {event.title}
        </Text>
        <Text style={type.small}>{formatDateKey(shiftCalendarDays(event).from)}</Text>
      </View>
      <Button
        label="Restore"
        variant="secondary"
        size="sm"
        accessibilityLabel={`Restore: ${event.title}`}
        onPress={() => useStore.getState().restoreCandidate(id)}
      />
    </View>
  );
}

/**
 * `event` takes the width that the button leaves, so the buttons line up at the end of their rows.
 */
const styles = themedStyles(() => ({
  texts: { gap: space.xs },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  event: { flex: 1 },
}));
