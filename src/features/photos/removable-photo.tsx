/*
 * Frames a photo, or the children given in its place, and lets the user remove it with a long
 * press. The press only opens a question; `onRemove` runs when the user confirms, and clearing the
 * value is up to the caller.
 */
import type { ReactNode } from 'react';
import { Pressable } from 'react-native';
import { showDialog } from '@/ui/feedback/dialog';
import { colors } from '@/ui/theme/colors';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius } from '@/ui/theme/tokens';
import { ReceiptPhoto } from './receipt-photo';

type Props = {
  uri: string;
  /**
   * Applies to the photo alone. Children given in its place take their own height.
   */
  height: number;
  accessibilityLabel: string;
  accessibilityHint: string;
  /** What a long press asks. */
  question: string;
  onRemove: () => void;
  /** Stands in for a document that no image view can draw. */
  children?: ReactNode;
};

/** The photo of a form, whole. */
export function RemovablePhoto({ uri, height, question, onRemove, children, ...spoken }: Props) {
  // Cancel has no handler, so choosing it changes nothing.
  const askToRemove = () =>
    showDialog(question, undefined, [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Remove', style: 'destructive', onPress: onRemove },
    ]);
  // `spoken` holds the two accessibility texts, which go to the pressable frame so that they also
  // cover a document shown through `children`.
  return (
    <Pressable
      {...spoken}
      accessibilityRole="imagebutton"
      onLongPress={askToRemove}
      style={({ pressed }) => [styles.frame, pressed && whilePressed.content]}
    >
      {children ?? (
        <ReceiptPhoto uri={uri} contentFit="contain" style={[styles.photo, { height }]} />
      )}
    </Pressable>
  );
}

const styles = themedStyles(() => ({
  frame: { overflow: 'hidden', borderRadius: radius.lg, backgroundColor: colors.border },
  photo: { width: '100%' },
}));
