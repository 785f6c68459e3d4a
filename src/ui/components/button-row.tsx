import { createContext, type ReactNode } from 'react';
import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { space } from '../theme/tokens';
import { useLargeText } from '../theme/use-text-scale';

export type ButtonRowLayout = 'row' | 'stack' | 'wrap';

/** Tells the buttons of a row how to fill it. */
export const ButtonRowLayoutContext = createContext<ButtonRowLayout>('row');

type Props = {
  children?: ReactNode;
  gap?: 'sm' | 'md';
  /** Where the primary button stands among the children. In a stack it is always the lowest. */
  primary?: 'first' | 'last';
  /** Under large text, wrap onto further lines instead of stacking. */
  wrap?: boolean;
  style?: StyleProp<ViewStyle>;
};

export function ButtonRow({ children, gap = 'md', primary = 'last', wrap, style }: Props) {
  const large = useLargeText();
  const layout = !large ? 'row' : wrap ? 'wrap' : 'stack';
  const isTurned = layout === 'stack' && primary === 'first';
  return (
    <View
      style={[
        styles[layout],
        layout === 'row' && { gap: space[gap] },
        isTurned && styles.turned,
        style,
      ]}
    >
      <ButtonRowLayoutContext value={layout}>{children}</ButtonRowLayoutContext>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  stack: { alignItems: 'stretch', gap: space.sm },
  turned: { flexDirection: 'column-reverse' },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
});
