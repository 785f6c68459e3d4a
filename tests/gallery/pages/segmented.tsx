/*
 * Shows segmented controls in several settings: unset at first, with a fixed value, with numeric
 * values, disabled, and inside a card or section. The first two report through `choose`, which
 * stores the value and raises the count in the heading. The timeout pair writes straight to its
 * own state and leaves that count alone.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { Text } from '@/platform/text';
import { AppearanceSetting } from '@/ui/components/appearance-setting';
import { Card } from '@/ui/components/card';
import { Section } from '@/ui/components/section';
import { Segmented } from '@/ui/components/segmented';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

const GROUPS = [
  { value: 'hospital', label: 'Hospital' },
  { value: 'month', label: 'Month' },
  { value: 'category', label: 'Category' },
];

const STATUSES = [
  { value: 'certified', label: 'Board certified' },
  { value: 'eligible', label: 'Board eligible' },
  { value: 'none', label: 'Not boarded' },
];

/**
 * The values are numbers, and one of them is 0, so a check for "nothing chosen" has to compare
 * with `undefined` rather than test for a falsy value.
 */
const TIMEOUTS = [
  { value: 0, label: 'Immediately' },
  { value: 1, label: '1 min' },
  { value: 5, label: '5 min' },
];

export default function SegmentedPage() {
  // Starts as `undefined`, so no option of the first control matches until a pick.
  const [group, setGroup] = useState<string>();
  // The setter hides the global `setTimeout` inside this component; a timer can't be started here
  // by that name.
  const [timeout, setTimeout] = useState(1);
  const [changes, setChanges] = useState(0);

  const choose = (value: string) => {
    setGroup(value);
    setChanges(changes + 1);
  };

  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.lg }}>
      <Text style={type.h2}>Changed {changes} times</Text>
      <Segmented options={GROUPS} value={group} onChange={choose} accessibilityLabel="Report by" />
      <Segmented
        options={STATUSES}
        value="eligible"
        onChange={choose}
        accessibilityLabel="Board status"
      />
      <Card title="Lock again after leaving">
        <Segmented
          options={TIMEOUTS}
          value={timeout}
          onChange={setTimeout}
          accessibilityLabel="Lock again after leaving"
        />
        <Segmented
          options={TIMEOUTS}
          value={5}
          onChange={setTimeout}
          accessibilityLabel="Off"
          disabled
        />
      </Card>
      <Section title="Appearance">
        <AppearanceSetting />
      </Section>
    </ScrollView>
  );
}
