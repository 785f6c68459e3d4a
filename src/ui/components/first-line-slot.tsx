import type { ReactNode } from 'react';
import { View, type StyleProp, type ViewStyle } from 'react-native';

type Props = {
  /** The slot of `useFirstLineLayout`; without it the children need no help. */
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/** Keeps what stands beside a label level with the label's first line. */
export function FirstLineSlot({ style, children }: Props) {
  if (!children) return null;
  return style ? <View style={style}>{children}</View> : children;
}
