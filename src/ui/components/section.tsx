import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import { surface } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';

type Props = {
  title?: string;
  footer?: string;
  /** The rows, each a child of its own. */
  children?: ReactNode;
};

/** A group of rows under a title, as in settings. */
export function Section({ title, footer, children }: Props) {
  return (
    <View style={styles.section}>
      {title ? (
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
      ) : null}
      <View style={styles.group}>
        <SectionRows>{children}</SectionRows>
      </View>
      {footer ? <Text style={styles.footer}>{footer}</Text> : null}
    </View>
  );
}

/** Rows with lines between them, for a component that brings several rows into a section. */
export function SectionRows({ children }: { children?: ReactNode }) {
  return Children.map(Children.toArray(children), (row, index) => (
    <View style={styles.row}>
      {row}
      {index > 0 ? <View style={styles.separator} /> : null}
    </View>
  ));
}

const styles = themedStyles(() => ({
  section: { gap: space.sm },
  title: { ...type.section, paddingHorizontal: space.lg },
  group: { ...surface, overflow: 'hidden' },
  // Clipped, so that a row that draws nothing leaves no line either.
  row: { overflow: 'hidden' },
  separator: {
    position: 'absolute',
    top: 0,
    left: space.lg,
    right: 0,
    height: StyleSheet.hairlineWidth,
    backgroundColor: colors.border,
    pointerEvents: 'none',
  },
  footer: { ...type.small, paddingHorizontal: space.lg },
}));
