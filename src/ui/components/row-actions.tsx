import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { space } from '../theme/tokens';
import { useLargeText } from '../theme/use-text-scale';
import { LEADING_SIZE, ROW_INSET } from './row-size';

type Props = {
  /** The row above has an icon: the buttons then stand below its texts. */
  indented?: boolean;
  /** Small buttons. */
  children: ReactNode;
};

/** What can be done with the thing in a list row, below it. */
export function RowActions({ indented = false, children }: Props) {
  const large = useLargeText();
  return <View style={[styles.actions, indented && !large && styles.indented]}>{children}</View>;
}

const styles = StyleSheet.create({
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.sm,
    paddingHorizontal: ROW_INSET,
    paddingBottom: space.md,
  },
  indented: { marginLeft: LEADING_SIZE + space.md },
});
