import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '@/platform/text';
import { Icon } from '@/ui/components/icon';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { ShiftFilterSetting } from '../calendar/shift-filter-setting';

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
