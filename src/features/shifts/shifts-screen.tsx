/*
 * Shows either the shifts by month or the assignments in one recycling list, with a switch in its
 * header. Whichever view is chosen, useItems flattens its records into one array of tagged items.
 * The tag then decides the key of an item, the pool its row is recycled in and what ListItem
 * draws. The chosen view is state of the screen and also settles what the add button and the empty
 * state offer.
 */
import type { FlashListRef } from '@shopify/flash-list';
import { useRouter } from 'expo-router';
import { useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { latestFirst } from '@/domain/assignments/assignments-by-day';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import type { Shift } from '@/domain/records/shift';
import { keepDots, keepTogether, plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { EmptyState } from '@/ui/components/empty-state';
import { Fab } from '@/ui/components/fab';
import { RecyclingList, RowGap } from '@/ui/components/recycling-list';
import { refreshControl } from '@/ui/components/refresh-control';
import { Segmented } from '@/ui/components/segmented';
import { useFabClearance } from '@/ui/components/use-fab-clearance';
import { useFabHideOnScroll } from '@/ui/components/use-fab-hide-on-scroll';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useSyncNow } from '@/ui/use-sync-now';
import { AssignmentRow } from '../assignments/assignment-row';
import { NextShiftCard } from '../calendar/next-shift-card';
import { CalendarSyncedNote } from '../calendar/sources/calendar-synced-note';
import { AssignmentsToConfirm, PastSuggestions, ReviewRow } from '../review/review-rows';
import { useReviewCounts } from '../review/use-review-queue';
import { ShiftRow } from './shift-row';
import { useShiftMonthSections, type ShiftMonth } from './use-shift-months';
import { useActiveShifts } from './use-shifts';

/**
 * The values stay literal types through "as const", and ListView is derived from them, so a view
 * added here widens that type too.
 */
const VIEWS = [
  { value: 'shifts', label: 'Shifts' },
  { value: 'assignments', label: 'Assignments' },
] as const;

type ListView = (typeof VIEWS)[number]['value'];

/**
 * Headings are items like the records, since the list is flat. A new kind also needs a case in
 * keyOf and in ListItem.
 */
type Item =
  | { kind: 'earlier' }
  | { kind: 'month'; month: ShiftMonth }
  | { kind: 'shift'; shift: Shift }
  | { kind: 'assignment'; assignment: Assignment };

/** All shifts by month, or all assignments. */
export function ShiftsScreen() {
  const router = useRouter();
  const { syncing, run } = useSyncNow();
  const [view, setView] = useState<ListView>('shifts');
  const items = useItems(view);
  const list = useRef<FlashListRef<Item>>(null);
  const { hidden, scrollHandlers } = useFabHideOnScroll(items);
  const paddingBottom = useFabClearance();

  const choose = (chosen: ListView) => {
    setView(chosen);
    // The offset reached in one view means nothing in the other, so the new one starts at the top.
    // Before the list is mounted the ref is null and nothing scrolls.
    list.current?.scrollToOffset({ offset: 0, animated: false });
  };
  const isOfShifts = view === 'shifts';
  // Shared by the floating button and both empty states. The button is drawn only when there are
  // items, so an empty list offers the action just once.
  const add = () => router.push(pathTo(isOfShifts ? 'shift' : 'assignment', 'new'));
  return (
    <View style={styles.screen}>
      <RecyclingList
        ref={list}
        data={items}
        getItemType={({ kind }) => kind}
        keyExtractor={keyOf}
        renderItem={({ item }) => <ListItem item={item} />}
        ItemSeparatorComponent={RowGap}
        ListHeaderComponent={<Header view={view} onView={choose} />}
        ListEmptyComponent={isOfShifts ? <NoShifts onAdd={add} /> : <NoAssignments onAdd={add} />}
        refreshControl={refreshControl({ refreshing: syncing, onRefresh: () => void run() })}
        contentContainerStyle={{ padding: space.lg, paddingBottom }}
        {...scrollHandlers}
      />
      {items.length > 0 ? (
        <Fab
          icon="add"
          label={isOfShifts ? 'Add shift' : 'Add assignment'}
          hidden={hidden}
          onPress={add}
        />
      ) : null}
    </View>
  );
}

function useItems(view: ListView): readonly Item[] {
  // Both sources are read in either view, as hooks can't be called under a condition. Only the
  // flattening depends on the view.
  const months = useShiftMonthSections(useActiveShifts());
  const assignments = useStore((state) => state.assignments);
  return useMemo(
    () => (view === 'shifts' ? months.flatMap(itemsOfMonth) : assignmentItems(assignments)),
    [assignments, months, view],
  );
}

/** The past months come last, under a title of their own. */
function itemsOfMonth(month: ShiftMonth, at: number, months: readonly ShiftMonth[]): Item[] {
  // True for a past month whose predecessor isn't past. With March, April, February and January,
  // where the last two are past, the title goes before February alone. If the first month is past
  // already, months[-1] is undefined and the title opens the list. This needs the past months to
  // stand together at the end.
  const isFirstPast = month.past && !months[at - 1]?.past;
  return [
    ...(isFirstPast ? [{ kind: 'earlier' } as const] : []),
    { kind: 'month', month },
    ...month.shifts.map((shift) => ({ kind: 'shift', shift }) as const),
  ];
}

function assignmentItems(assignments: readonly Assignment[]): Item[] {
  return latestFirst(assignments).map((assignment) => ({ kind: 'assignment', assignment }));
}

/**
 * Keys have to be unique within the list. The prefix keeps the headings apart from the records,
 * which use their own ids.
 */
function keyOf(item: Item): string {
  switch (item.kind) {
    case 'earlier':
      return 'header:earlier';
    case 'month':
      return `header:${item.month.month}`;
    case 'shift':
      return item.shift.id;
    case 'assignment':
      return item.assignment.id;
  }
}

/**
 * The switch has no default: each kind returns its own element, and the records open their page
 * when pressed.
 */
function ListItem({ item }: { item: Item }) {
  const router = useRouter();
  switch (item.kind) {
    case 'earlier':
      return (
        <Text accessibilityRole="header" style={styles.earlier}>
          Earlier
        </Text>
      );
    case 'month':
      return <MonthHeader title={item.month.title} />;
    case 'shift':
      return (
        <ShiftRow shift={item.shift} onPress={() => router.push(pathTo('shift', item.shift.id))} />
      );
    case 'assignment':
      return (
        <AssignmentRow
          assignment={item.assignment}
          onPress={() => router.push(pathTo('assignment', item.assignment.id))}
        />
      );
  }
}

/** "March · 12 shifts · 144 h", of which the eye looks for the month. */
function MonthHeader({ title }: { title: string }) {
  // Takes apart the title that useShiftMonthSections joins, so both have to use the same
  // separator. "March · 12 shifts · 144 h" gives "March" as the month and the other two as the
  // summary. The month gets its own style, the dots are put back for the eye, and the spoken label
  // has commas instead.
  const [month, ...summary] = title.split(' · ').map(keepTogether);
  return (
    <Text
      accessibilityRole="header"
      accessibilityLabel={[month, ...summary].join(', ')}
      style={styles.month}
    >
      <Text style={styles.monthName}>{month}</Text>
      {keepDots(summary.map((part) => ` · ${part}`).join(''))}
    </Text>
  );
}

function Header({ view, onView }: { view: ListView; onView: (view: ListView) => void }) {
  // The counts apply in both views; only the card of the next shift depends on the view. Past
  // suggestions wait until no current ones are left: with 2 current and 5 past, the row asks to
  // review 2, and the 5 appear once the 2 are gone. Assignments to confirm are shown independently
  // of either.
  const { shifts, pastShifts, assignmentBlocks } = useReviewCounts();
  return (
    <View style={styles.header}>
      <CalendarSyncedNote />
      <Segmented options={VIEWS} value={view} onChange={onView} accessibilityLabel="Shifts view" />
      {view === 'shifts' ? <NextShiftCard /> : null}
      {shifts > 0 ? (
        <ReviewRow
          title={`Review ${plural(shifts, 'possible shift')}`}
          subtitle="Found in your calendar"
        />
      ) : pastShifts > 0 ? (
        <PastSuggestions count={pastShifts} />
      ) : null}
      {assignmentBlocks > 0 ? <AssignmentsToConfirm count={assignmentBlocks} /> : null}
    </View>
  );
}

/**
 * Offers a second way to get shifts besides adding them by hand.
 */
function NoShifts({ onAdd }: { onAdd: () => void }) {
  const router = useRouter();
  return (
    <EmptyState
      icon="calendar-outline"
      title="No shifts yet"
      message="Shifts anchor your receipts, pay and reports."
      action={{ label: 'Add shift', icon: 'add', onPress: onAdd }}
      secondaryAction={{
        label: 'Connect a calendar',
        // Leads to the settings as a whole and not to a page of one calendar.
        onPress: () => router.push(pathTo('settings')),
      }}
    />
  );
}

/**
 * Has a single action, unlike the empty state of the shifts.
 */
function NoAssignments({ onAdd }: { onAdd: () => void }) {
  return (
    <EmptyState
      icon="briefcase-outline"
      title="No assignments yet"
      message="Group shifts by hospital and dates to set reimbursement rules and run reports."
      action={{ label: 'Add assignment', icon: 'add', onPress: onAdd }}
    />
  );
}

const styles = themedStyles(() => ({
  screen: { flex: 1, backgroundColor: colors.bg },
  header: { gap: space.md, paddingBottom: space.lg },
  earlier: { ...type.label, paddingTop: space.lg },
  month: { ...type.small, paddingTop: space.md, paddingBottom: space.xs },
  monthName: type.h2,
}));
