import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ShiftFilterSetting } from '@/features/calendar';
import { Text } from '@/platform/text';
import { Icon, Section, SectionRow } from '@/ui/components';
import { colors, space, type } from '@/ui/theme';

/** What few ever need, closed until asked for. */
export function AdvancedSettings() {
  const [open, setOpen] = useState(false);
  return (
    <Section>
      <SectionRow label="Advanced" expanded={open} onPress={() => setOpen(!open)}>
        <Icon name={open ? 'chevron-up' : 'chevron-down'} size={18} color={colors.textTertiary} />
      </SectionRow>
      {open ? (
        <View style={styles.body}>
          <Text style={type.small}>Tune how calendar events are recognized as shifts.</Text>
          <ShiftFilterSetting />
        </View>
      ) : null}
    </Section>
  );
}

const styles = StyleSheet.create({ body: { gap: space.lg, padding: space.lg } });
