/*
 * Turns touches into signature strokes, shows them as they grow and reports the finished ones.
 * Each touch is converted to a grid point and sent to the reducer, which holds the finished
 * strokes, the live one and the grid height. A change of the finished strokes, whether by drawing,
 * undo or clear, runs the effect that builds a signature and hands it to the owner. Drawing has to
 * wait for the first layout, because the conversion needs the pad's size.
 */
import { useEffect, useMemo, useReducer, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import type { DrawnSignature } from '@/domain/records/drawn-signature';
import { drawnSignatureFrom } from '@/domain/signatures/fit-signature';
import {
  signatureGridHeight,
  signaturePadReducer,
  signaturePadState,
  toSignaturePoint,
  type PadSize,
} from '@/domain/signatures/signature-pad';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { radius, space } from '../theme/tokens';
import { Button } from './button';
import { Ink, InkStrokes } from './signature-image';
import { useLatestCallback } from './use-latest-callback';

/**
 * Width 0 means that no layout has come yet. The height is real from the start, as the area's
 * style uses it too.
 */
const UNMEASURED: PadSize = { width: 0, height: 160 };

type Props = {
  /** What the pad opens with. */
  initial?: DrawnSignature;
  /** Hears of each finished stroke, and nothing when what is there is no signature. */
  onChange: (signature: DrawnSignature | undefined) => void;
  accessibilityLabel: string;
};

/** Takes a signature drawn with a finger, a pen or a mouse. */
export function SignaturePad({ initial, onChange, accessibilityLabel }: Props) {
  const [size, setSize] = useState(UNMEASURED);
  // Read on the first render only: a later change of `initial` doesn't replace what is drawn.
  const [drawing, act] = useReducer(signaturePadReducer, undefined, () =>
    signaturePadState(initial, signatureGridHeight(UNMEASURED)),
  );
  const { strokes, live } = drawing;
  // The live stroke counts, so the hint goes at the first touch. Undo and Clear wait for a
  // finished stroke.
  const isEmpty = strokes.length === 0 && live.length === 0;

  // The strokes last dealt with. Starting from the initial ones keeps the pad from reporting on
  // mount what its owner passed in. The check is by identity, so the reducer has to keep the same
  // array while a stroke is still live, or each move would report.
  const judged = useRef(strokes);
  const report = useLatestCallback(onChange);
  useEffect(() => {
    if (judged.current === strokes) return;
    judged.current = strokes;
    const signature = drawnSignatureFrom(strokes, drawing.height);
    report(signature.ok ? signature.value : undefined);
  }, [drawing.height, report, strokes]);

  // The first point on an empty pad takes the grid height from the current layout. Later points
  // keep the drawing's height, so that all strokes share one grid even when the pad's width
  // changes or the drawing came from `initial`.
  const touch = useLatestCallback((type: 'begin' | 'move', at: { x: number; y: number }) => {
    const height = isEmpty ? signatureGridHeight(size) : drawing.height;
    act({ type, point: toSignaturePoint(at, size, height), height });
  });
  const isMeasured = size.width > 0;
  // Kept between renders, since each point of a stroke renders the pad again. The callbacks set
  // React state and so have to run on the JS thread. Finalizing also follows a cancelled or failed
  // touch, which ends the stroke in those cases too.
  const pan = useMemo(
    () =>
      Gesture.Pan()
        .enabled(isMeasured)
        .maxPointers(1)
        .minDistance(0)
        .runOnJS(true)
        // A touch that doesn't move never becomes a pan: a dot begins and ends, and that is all.
        .onBegin((event) => touch('begin', event))
        .onUpdate((event) => touch('move', event))
        .onFinalize(() => act({ type: 'end' })),
    [isMeasured, touch],
  );

  // The live stroke has a path of its own: its array is new on each render, while the path of the
  // finished strokes stays memoized during a move.
  return (
    <View style={styles.pad}>
      <GestureDetector gesture={pan} touchAction="none">
        <View
          accessible
          accessibilityRole="image"
          accessibilityLabel={accessibilityLabel}
          accessibilityValue={{ text: isEmpty ? 'Empty' : 'Signed' }}
          accessibilityHint="Draw with one finger to sign."
          onLayout={({ nativeEvent: { layout } }) =>
            setSize({ width: layout.width, height: layout.height })
          }
          style={styles.area}
        >
          <View style={styles.baseline} />
          {isEmpty ? <Text style={styles.hint}>Sign above the line</Text> : null}
          <Ink height={drawing.height}>
            <InkStrokes strokes={strokes} />
            <InkStrokes strokes={[live]} />
          </Ink>
        </View>
      </GestureDetector>
      <View style={styles.buttons}>
        <Button
          label="Undo"
          accessibilityLabel="Undo last stroke"
          icon="arrow-undo-outline"
          size="sm"
          variant="ghost"
          disabled={strokes.length === 0}
          onPress={() => act({ type: 'undo' })}
        />
        <Button
          label="Clear"
          accessibilityLabel="Clear signature"
          icon="close-circle-outline"
          size="sm"
          variant="ghost"
          disabled={strokes.length === 0}
          onPress={() => act({ type: 'clear' })}
        />
      </View>
    </View>
  );
}

const styles = themedStyles(() => {
  // The height of the strip under the baseline, where the hint stands.
  const line = space.xl + space.lg;
  return {
    pad: { gap: space.xs },
    area: {
      height: UNMEASURED.height,
      borderWidth: 1,
      borderColor: colors.border,
      borderRadius: radius.md,
      backgroundColor: colors.surface,
      overflow: 'hidden',
    },
    baseline: {
      position: 'absolute',
      right: space.lg,
      bottom: line,
      left: space.lg,
      height: StyleSheet.hairlineWidth,
      backgroundColor: colors.textTertiary,
      pointerEvents: 'none',
    },
    hint: {
      ...type.small,
      position: 'absolute',
      bottom: space.md,
      left: space.lg,
      pointerEvents: 'none',
    },
    buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end' },
  };
});
