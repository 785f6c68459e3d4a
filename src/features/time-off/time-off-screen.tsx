/*
 * Lists the blocks of time off, upcoming and past, and lets the user set the buffer between
 * shifts. Blocks and buffer come from the store; the screen's own state holds only which sheet is
 * open. The button in the footer opens the sheet without an id for a new block, and a tap on a row
 * opens it with that block's id.
 */
import { useState } from 'react';
import { dayCount } from '@/domain/dates/calendar-days';
import { formatDateRange } from '@/domain/dates/format-dates';
import type { TimeOff, TimeOffKind } from '@/domain/records/time-off';
import { sortTimeOff, TIME_OFF_KIND_LABELS, TRAVEL_BUFFER_PRESETS } from '@/domain/shifts/time-off';
import { plural } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { Segmented } from '@/ui/components/segmented';
import { useToday } from '@/ui/now';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { TimeOffSheet } from './time-off-sheet';

const KIND_ICONS: Readonly<Record<TimeOffKind, IconName>> = {
  vacation: 'airplane-outline',
  unavailable: 'close-circle-outline',
};

/**
 * A buffer of 0 hours means that none is wanted, so it reads "Off"; a preset of 4 would read "4
 * h".
 */
const BUFFER_OPTIONS = TRAVEL_BUFFER_PRESETS.map((value) => ({
  value,
  label: value === 0 ? 'Off' : `${value} h`,
}));

const selectTimeOff = selector(['timeOff'], ({ timeOff }): readonly TimeOff[] =>
  sortTimeOff(timeOff),
);

/** The blocks of time off in order of their days. */
export function useTimeOff(): readonly TimeOff[] {
  return useStore(selectTimeOff);
}

/** What the sheet shows. Each opening starts with a form of its own. */
type OpenSheet = { readonly opening: number; readonly blockId?: Id; readonly visible: boolean };

export function TimeOffScreen() {
  const today = useToday();
  const blocks = useTimeOff();
  const bufferHours = useStore((state) => state.travelBufferHours);
  const [sheet, setSheet] = useState<OpenSheet | null>(null);

  // The counter rises with each opening and is the key of the sheet, so React mounts a new one
  // with fresh state. This holds even if the last sheet is still closing or the same block is
  // opened again.
  const open = (blockId?: Id) =>
    setSheet((last) => ({ opening: (last?.opening ?? 0) + 1, blockId, visible: true }));
  // The last day decides: a block that began earlier but ends today still counts as upcoming.
  const upcoming = blocks.filter(({ to }) => to >= today);
  // The blocks arrive in order of their days, so reversing puts the latest past block on top.
  // `filter` has already made a new array, and the shared one from the store keeps its order.
  const past = blocks.filter(({ to }) => to < today).reverse();

  // The sheet goes in two steps: closing only sets `visible` to false and keeps it mounted with
  // its block, and `onDismiss` then removes it. Removing it at once would leave no sheet to
  // animate out. The setter of the buffer is read through `getState`, which needs no subscription.
  return (
    <Screen footer={<Button label="Add time off" icon="add" onPress={() => open()} />}>
      <Text style={type.small}>
        Block days you can’t work. Shifts from your calendar or added by hand are flagged when they
        fall on these days or overlap another shift.
      </Text>
      <Card title="Travel and rest buffer">
        <Text style={type.small}>
          Warn when a shift in another city starts or ends closer than this to another shift.
        </Text>
        <Segmented
          accessibilityLabel="Travel and rest buffer"
          options={BUFFER_OPTIONS}
          value={bufferHours}
          onChange={useStore.getState().setTravelBufferHours}
        />
      </Card>
      {upcoming.length > 0 ? (
        <BlockList title="Upcoming" blocks={upcoming} onOpen={open} />
      ) : (
        <EmptyState
          size="inline"
          icon="sunny-outline"
          title="No time off planned"
          message="Add vacations and unavailable days so new shifts that clash with them are flagged before you accept."
        />
      )}
      {past.length > 0 ? <BlockList title="Past" blocks={past} onOpen={open} /> : null}
      {sheet ? (
        <TimeOffSheet
          key={sheet.opening}
          blockId={sheet.blockId}
          visible={sheet.visible}
          onClose={() => setSheet({ ...sheet, visible: false })}
          onDismiss={() => setSheet(null)}
        />
      ) : null}
    </Screen>
  );
}

type BlockListProps = {
  title: string;
  blocks: readonly TimeOff[];
  onOpen: (blockId: Id) => void;
};

/**
 * A block is titled by its note, or by the label of its kind if it has none. The number in the
 * card's title counts blocks, not days; the days of each block stand in its own row.
 */
function BlockList({ title, blocks, onOpen }: BlockListProps) {
  return (
    <Card title={`${title} · ${blocks.length}`}>
      {blocks.map(({ id, kind, note, from, to }) => (
        <ListRow
          key={id}
          icon={KIND_ICONS[kind]}
          title={note ?? TIME_OFF_KIND_LABELS[kind]}
          subtitle={`${formatDateRange(from, to)} · ${plural(dayCount(from, to), 'day')}`}
          onPress={() => onOpen(id)}
        />
      ))}
    </Card>
  );
}
