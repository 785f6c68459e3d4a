/*
 * Exercises chips as a single choice, as a multiple choice, as an expander and without a handler,
 * followed by badges in the listed tones. The filter row keeps one name in state, so a press
 * replaces the choice, while the shift types keep a list that a press adds to or removes from. The
 * expander flips a flag that only changes its own chevron and expanded state.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { Text } from '@/platform/text';
import { Badge } from '@/ui/components/badge';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import type { Tone } from '@/ui/theme/tones';

const TONES: readonly Tone[] = ['neutral', 'primary', 'info', 'success', 'warn', 'danger'];
/**
 * Each name is label, React key and state value at once, so names must be unique and "All" must
 * match the initial filter. The counts come from the position, index × 4, which gives 0, 4, 8, 12
 * and 16, so the first chip covers a count of zero.
 */
const FILTERS = ['All', 'To review', 'Unlinked', 'Submitted', 'Reimbursed'];
const TYPES = ['Day', 'Night', '24-hour call'];

export default function ChipPage() {
  const [filter, setFilter] = useState('All');
  const [types, setTypes] = useState(['Night']);
  const [open, setOpen] = useState(false);

  // Builds a new array each time, because React skips an update that hands it the same one. From
  // ['Night'], toggling "Day" gives ['Night', 'Day'], and toggling "Night" after that gives
  // ['Day']. The list keeps the order of the presses, not that of TYPES.
  const toggle = (name: string) =>
    setTypes(types.includes(name) ? types.filter((other) => other !== name) : [...types, name]);

  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <Text style={type.h2}>Receipts</Text>
      <ChipRow role="radiogroup" accessibilityLabel="Filter" scroll>
        {FILTERS.map((name, index) => (
          <Chip
            key={name}
            label={name}
            count={index * 4}
            selected={name === filter}
            onPress={() => setFilter(name)}
          />
        ))}
      </ChipRow>
      <ChipRow accessibilityLabel="Shift types">
        {TYPES.map((name) => (
          <Chip
            key={name}
            label={name}
            role="checkbox"
            icon="time-outline"
            selected={types.includes(name)}
            onPress={() => toggle(name)}
          />
        ))}
        <Chip
          label="More"
          trailingIcon={open ? 'chevron-up' : 'chevron-down'}
          expanded={open}
          onPress={() => setOpen(!open)}
        />
      </ChipRow>
      <ChipRow>
        <Chip
          label="University of New Mexico Hospital, Department of Anesthesiology"
          icon="business-outline"
          count={3}
          selected
        />
        <Chip label="ER" />
      </ChipRow>
      <ChipRow>
        {TONES.map((tone) => (
          <Badge key={tone} label={tone} tone={tone} />
        ))}
        <Badge label="Waits for the signature of the medical director" tone="warn" icon="create" />
      </ChipRow>
    </ScrollView>
  );
}
