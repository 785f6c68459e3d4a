import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View, type AccessibilityRole } from 'react-native';
import { space } from '../theme/tokens';

type Props = {
  children?: ReactNode;
  role?: AccessibilityRole;
  accessibilityLabel?: string;
  /** One line that scrolls to the edges of the screen, instead of several lines. */
  scroll?: boolean;
};

export function ChipRow({ children, role, accessibilityLabel, scroll }: Props) {
  if (!scroll) {
    return (
      <View
        accessibilityRole={role}
        accessibilityLabel={accessibilityLabel}
        style={[styles.chips, styles.wrap]}
      >
        {children}
      </View>
    );
  }
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      accessibilityRole={role}
      accessibilityLabel={accessibilityLabel}
      keyboardShouldPersistTaps="handled"
      style={styles.strip}
      contentContainerStyle={[styles.chips, styles.stripContent]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', gap: space.sm },
  wrap: { flexWrap: 'wrap' },
  // Over the padding of what it stands in, and back in again for its content.
  strip: { flexGrow: 0, marginHorizontal: -space.lg },
  stripContent: { paddingHorizontal: space.lg },
});
