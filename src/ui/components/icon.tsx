import Ionicons from '@expo/vector-icons/Ionicons';
import type { ComponentProps } from 'react';
import { useIconSize } from '../theme/use-text-scale';

type Props = ComponentProps<typeof Ionicons>;

/** A glyph that grows with the text beside it. What it means, the text says: readers skip it. */
export function Icon({ size = 16, ...rest }: Props) {
  return <Ionicons aria-hidden {...rest} size={useIconSize(size)} />;
}
