/*
 * Stacks blocks with a thin rule above each one but the first.
 */
import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';

/** The blocks of a card, with a rule between each two. */
export function Divided({ children }: { children?: ReactNode }) {
  // `toArray` drops null and false first, so a block left out by a condition gets neither a
  // wrapper nor a rule.
  return Children.map(Children.toArray(children), (block, index) => (
    <View style={index > 0 && styles.below}>{block}</View>
  ));
}

const styles = themedStyles(() => ({
  below: {
    paddingTop: space.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
  },
}));
