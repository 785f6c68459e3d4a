/*
 * Draws signature strokes as one SVG path, in grid units that the view box scales to the space on
 * screen. The image for a saved signature sizes its box by the signature's own proportions, while
 * the signature pad puts the same ink parts into an area of its own.
 */
import { useMemo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import {
  SIGNATURE_GRID_WIDTH,
  type DrawnSignature,
  type SignatureStroke,
} from '@/domain/records/drawn-signature';
import { SIGNATURE_STROKE_WIDTH, signaturePath } from '@/domain/signatures/signature-svg';
import { colors } from '../theme/colors';

type Props = { signature: DrawnSignature; accessibilityLabel: string };

/** A signature as it was drawn. */
export function SignatureImage({ signature, accessibilityLabel }: Props) {
  return (
    <View
      accessible
      accessibilityRole="image"
      accessibilityLabel={accessibilityLabel}
      style={[styles.image, { aspectRatio: SIGNATURE_GRID_WIDTH / signature.height }]}
    >
      <Ink height={signature.height}>
        <InkStrokes strokes={signature.strokes} />
      </Ink>
    </View>
  );
}

/** Fills its box with a drawing of that height, as large as it fits. */
export function Ink({ height, children }: { height: number; children: ReactNode }) {
  // The scale is the same in both directions, so a box of other proportions leaves margins instead
  // of stretching the ink.
  return (
    <Svg width="100%" height="100%" viewBox={`0 0 ${SIGNATURE_GRID_WIDTH} ${height}`}>
      {children}
    </Svg>
  );
}

/** Strokes that are drawn anew only when they change. */
export function InkStrokes({ strokes }: { strokes: readonly SignatureStroke[] }) {
  // Compared by identity: strokes changed in place would keep the old path.
  const path = useMemo(() => signaturePath(strokes), [strokes]);
  return (
    <Path
      d={path}
      fill="none"
      stroke={colors.ink}
      strokeWidth={SIGNATURE_STROKE_WIDTH}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  );
}

/**
 * The width follows from the height of 96: a ratio of 2 gives 192.
 */
const styles = StyleSheet.create({
  image: { alignSelf: 'flex-start', height: 96, maxWidth: 320 },
});
