/*
 * Groups candidate shifts into blocks of consecutive days and draws each block as a card with
 * ticks. `blocksOf` prepares the blocks; the card then says once, in its head, what a run shares,
 * and passes flags to its rows so that they leave that out. The selection belongs to the owner:
 * head and rows only report ids and the wanted state through `onSelect`, and the new ticks come
 * back as props. The card is memoised with its own comparison, which has to know every prop that
 * can change its looks.
 */
import { memo, type ReactNode } from 'react';
import { View } from 'react-native';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { isOfDraft, type BookingConflict } from '@/domain/shifts/booking-conflicts';
import { inOrderOfTime } from '@/domain/shifts/calendar-entries';
import { groupConsecutiveBlocks } from '@/domain/shifts/schedule-runs';
import { shiftCalendarDays } from '@/domain/shifts/shift-days';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { TICK_SIZE, Tickable } from '@/ui/components/tickable';
import { shortDate } from '@/ui/format/dates';
import { eventSpan } from '@/ui/format/spans';
import { colors } from '@/ui/theme/colors';
import { useThemeKey } from '@/ui/theme/follows-theme';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText, useTitleLines } from '@/ui/theme/use-text-scale';
import { useZoneThere } from '../calendar/use-calendar-entries';
import { ConflictFlags } from '../time-off/conflict-flags';
import type { ConflictsById } from '../time-off/use-booking-conflicts';
import { agreeWithoutDoubt, InferredFields } from './inferred-fields';

/** Candidates of one title and place on days in a row. */
export type CandidateBlock = {
  readonly key: string;
  readonly title: string;
  readonly from: DateKey;
  readonly to: DateKey;
  readonly candidates: readonly CandidateShift[];
};

/**
 * Lays the fields of the event and its calendar days side by side in one object, so that the
 * grouping can read them at the top level. The candidate travels along and is unpacked again at
 * the end. Callers may pass candidates in any order, since they are sorted by time before they are
 * grouped.
 */
export function blocksOf(candidates: readonly CandidateShift[]): CandidateBlock[] {
  const subjects = candidates.map((candidate) => {
    const { event } = candidate;
    return { ...event, ...shiftCalendarDays(event), candidate };
  });
  return groupConsecutiveBlocks(inOrderOfTime(subjects)).map(({ events, ...block }) => ({
    ...block,
    candidates: events.map(({ candidate }) => candidate),
  }));
}

type Props = {
  block: CandidateBlock;
  /**
   * May hold ids from other blocks as well; a card only looks up its own.
   */
  selection: ReadonlySet<Id>;
  conflicts: ConflictsById;
  /** Ticks these candidates, or takes the ticks away. */
  onSelect: (candidateIds: readonly Id[], selected: boolean) => void;
};

/** Months of shifts may wait: a tick draws its own card again, and no other. */
export const CandidateBlockCard = memo(function CandidateBlockCard(props: Props) {
  // A new theme changes no prop, so the memo alone would leave the card in its old colours.
  useThemeKey();
  const { block, selection, conflicts, onSelect } = props;
  const { title, candidates } = block;
  const [first] = candidates;
  const titleLines = useTitleLines(1);
  // Decides both the tick in the head and what a press does. With two of three shifts ticked the
  // head is unticked, and a press selects all three; the next press clears all three.
  const isAllSelected = candidates.every(({ id }) => selection.has(id));
  // A single candidate has no tick in the head: its title is a plain header, and its only row
  // carries the tick, the place and the inferred fields.
  const isRun = candidates.length > 1;
  // Four nights in a row are one thing to read: what they share is said once.
  const isAlike = isRun && agreeWithoutDoubt(candidates);
  // Conflicts with drafts move up into the head of a run. The rows filter out exactly these
  // objects by identity, which works because both sides read the same `conflicts` map. If only the
  // second of three nights has one, the head shows it and the second row does not. Outside a run
  // the list is empty, so the row keeps all its conflicts.
  const drafts = isRun
    ? candidates.flatMap(({ id }) => conflicts.get(id)?.filter(isOfDraft) ?? [])
    : [];
  return (
    <Card>
      {isRun ? (
        <Tickable
          ticked={isAllSelected}
          style={[styles.tickable, styles.head]}
          onPress={() =>
            onSelect(
              candidates.map(({ id }) => id),
              !isAllSelected,
            )
          }
        >
          <Text numberOfLines={titleLines} style={type.h2}>
            {title}
          </Text>
          <Text style={type.small}>{`${daysOf(block)} · ${candidates.length} shifts`}</Text>
          <Location of={first} />
        </Tickable>
      ) : (
        <Text accessibilityRole="header" numberOfLines={titleLines} style={type.h2}>
          {title}
        </Text>
      )}
      {isAlike || drafts.length > 0 ? (
        <Details>
          <ConflictFlags conflicts={drafts} />
          {isAlike && first ? <InferredFields candidate={first} /> : null}
        </Details>
      ) : null}
      <View style={styles.candidates}>
        {candidates.map((candidate) => (
          <CandidateRow
            key={candidate.id}
            candidate={candidate}
            title={title}
            selected={selection.has(candidate.id)}
            showsLocation={!isRun}
            showsInference={!isAlike}
            conflicts={conflicts.get(candidate.id)?.filter((one) => !drafts.includes(one))}
            onSelect={onSelect}
          />
        ))}
      </View>
    </Card>
  );
}, looksTheSame);

/**
 * True means the card is not drawn again. The selection is compared by the block's own ids, since
 * a tick elsewhere may bring a new set that changes nothing here. The other props are compared by
 * identity: an owner that builds a new `onSelect` or new blocks on each render makes every card
 * draw again. A prop added to the card must be added here too, or its changes will not show.
 */
function looksTheSame(before: Props, { block, selection, conflicts, onSelect }: Props): boolean {
  return (
    block === before.block &&
    conflicts === before.conflicts &&
    onSelect === before.onSelect &&
    block.candidates.every(({ id }) => selection.has(id) === before.selection.has(id))
  );
}

/**
 * A block that starts and ends on one day names it once; otherwise both ends are given, as in “Mar
 * 3 – Mar 6”.
 */
function daysOf({ from, to }: CandidateBlock): string {
  return from === to ? shortDate(from) : `${shortDate(from)} – ${shortDate(to)}`;
}

type RowProps = {
  candidate: CandidateShift;
  /**
   * Only spoken, as part of the row's accessibility label; the card already shows it above.
   */
  title: string;
  selected: boolean;
  /** Not where the whole block says it. */
  showsLocation: boolean;
  /**
   * False when the head already shows the inferred fields for the whole run.
   */
  showsInference: boolean;
  /**
   * Undefined when the map has no entry for this candidate.
   */
  conflicts: readonly BookingConflict[] | undefined;
  onSelect: Props['onSelect'];
};

function CandidateRow({ candidate, title, selected, conflicts, onSelect, ...shows }: RowProps) {
  const { id, event } = candidate;
  // Serves as the visible text and as part of the spoken label, where a missing place is dropped
  // instead of leaving an empty item between commas.
  const span = eventSpan(event, useZoneThere(id));
  return (
    <View style={styles.candidate}>
      <Tickable
        ticked={selected}
        icons={['checkmark-circle', 'ellipse-outline']}
        label={[title, span, event.location].filter(Boolean).join(', ')}
        style={[styles.tickable, selected && styles.selected]}
        onPress={() => onSelect([id], !selected)}
      >
        <Text style={styles.span}>{span}</Text>
        {shows.showsLocation ? <Location of={candidate} /> : null}
      </Tickable>
      <Details>
        <ConflictFlags conflicts={conflicts} />
        {shows.showsInference ? <InferredFields candidate={candidate} /> : null}
      </Details>
    </View>
  );
}

/**
 * Draws nothing without a candidate or a place, so callers can pass the first of a list unchecked.
 */
function Location({ of: candidate }: { of: CandidateShift | undefined }) {
  const lines = useTitleLines(1);
  const location = candidate?.event.location;
  if (!location) return null;
  return (
    <Text numberOfLines={lines} style={type.small}>
      {location}
    </Text>
  );
}

/** In line with the texts above it; large text needs the room. */
function Details({ children }: { children: ReactNode }) {
  const large = useLargeText();
  return <View style={[styles.details, !large && styles.indented]}>{children}</View>;
}

const styles = themedStyles(() => ({
  candidates: { gap: space.xs },
  candidate: { gap: space.xs },
  // Into the padding of the card, so that its texts stay in line with the title.
  tickable: { marginHorizontal: -space.sm },
  // Its own padding is only there for the finger.
  head: { marginVertical: -space.sm },
  selected: { backgroundColor: colors.primarySoft },
  span: { fontSize: 15, fontWeight: '600', color: colors.ink },
  details: { gap: space.sm },
  indented: { marginLeft: TICK_SIZE + space.md },
}));
