/*
 * Lets the user choose which entries the calendar shows and how much the list below it covers, and
 * explains the marks. The filter belongs to the caller and travels through props, while the agenda
 * view and the switch for ignored events are read from the store and written straight to it. A
 * choice takes effect at once and leaves the sheet open; closing is left to onClose.
 */
import { View } from 'react-native';
import type { AgendaView } from '@/domain/records/calendar-view';
import { SHIFT_TYPES } from '@/domain/records/shift';
import type { CalendarFilter } from '@/domain/shifts/calendar-entries';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { Icon } from '@/ui/components/icon';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { Segmented, type ChoiceOption } from '@/ui/components/segmented';
import { Sheet } from '@/ui/components/sheet';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { FILTER_LABELS, SHIFT_TYPE_META } from './entry-looks';
import { Legend } from './month/legend';

/**
 * The order here is the order of the chips.
 */
const FILTERS: readonly CalendarFilter[] = ['all', 'review', 'verified'];

const VIEWS: readonly ChoiceOption<AgendaView>[] = [
  { value: 'day', label: 'Day' },
  { value: 'week', label: 'Week' },
  { value: 'month', label: 'Month' },
];

type Props = {
  visible: boolean;
  onClose: () => void;
  filter: CalendarFilter;
  /** How many entries of the month pass each filter. */
  counts: Readonly<Record<CalendarFilter, number>>;
  /**
   * Can do more than set the filter: the calendar screen also moves the selected day when "review"
   * is chosen.
   */
  onFilter: (filter: CalendarFilter) => void;
};

/** What the calendar shows, and what its bars mean. */
export function CalendarViewSheet({ visible, onClose, filter, counts, onFilter }: Props) {
  // Read through a selector, so the sheet renders again when the value changes. The functions two
  // lines below come from getState, which does not subscribe.
  const view = useStore((state) => state.agendaView);
  const showIgnored = useStore((state) => state.showIgnoredEntries);
  const { setAgendaView, toggleShowIgnoredEntries } = useStore.getState();
  // Filters that would show nothing are left out, with two exceptions: "all" is always offered,
  // and so is the current filter, or the radio group could stand without a selected chip. With 5
  // entries, all verified, and the filter on "all", the chips are All and Verified. If the user is
  // on "review" when its count drops to 0, that chip stays until another is chosen.
  const offered = FILTERS.filter((each) => each === 'all' || each === filter || counts[each] > 0);
  // The legend gets no "only" here, unlike on the calendar screen, where it is given the states
  // found for the month.
  return (
    <Sheet visible={visible} title="View options" onClose={onClose}>
      <Heading>Show</Heading>
      <ChipRow role="radiogroup" accessibilityLabel="Filter shifts">
        {offered.map((each) => (
          <Chip
            key={each}
            label={FILTER_LABELS[each]}
            count={counts[each]}
            selected={each === filter}
            onPress={() => onFilter(each)}
          />
        ))}
      </ChipRow>
      <Heading>List below the calendar</Heading>
      <Segmented
        accessibilityLabel="Agenda view"
        options={VIEWS}
        value={view}
        onChange={setAgendaView}
      />
      <Section>
        <SectionRow
          label="Show ignored events"
          detail="Calendar events you dismissed, so you can restore them"
          toggle={{ value: showIgnored, onValueChange: toggleShowIgnoredEntries }}
        />
      </Section>
      <Heading>Key</Heading>
      <Legend showIgnored={showIgnored} />
      <View style={styles.types}>
        {SHIFT_TYPES.map((shiftType) => (
          <View key={shiftType} style={styles.type}>
            <Icon name={SHIFT_TYPE_META[shiftType].icon} size={16} color={colors.muted} />
            <Text style={type.small}>{SHIFT_TYPE_META[shiftType].label}</Text>
          </View>
        ))}
      </View>
      <Text style={type.small}>
        Each hospital has its own colour and a short code, like RGH for Riverside General Hospital.
      </Text>
    </Sheet>
  );
}

/**
 * Takes a plain string and has the header role, so that a screen reader can jump between the parts
 * of the sheet.
 */
function Heading({ children }: { children: string }) {
  return (
    <Text accessibilityRole="header" style={type.section}>
      {children}
    </Text>
  );
}

const styles = themedStyles(() => ({
  types: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.lg, rowGap: space.xs },
  type: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
}));
