import { useCallback, useEffect, useRef, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView, View } from 'react-native';
import { keyboard } from '@/platform/keyboard';
import { space } from '../theme/tokens';
import { measureKeyboardOverlap } from './keyboard-overlap';
import { useKeyboardEvents } from './use-keyboard-events';
import { useLatestCallback } from './use-latest-callback';

type Covered = { readonly top: number; readonly overlap: number };

/**
 * Keeps the text field with focus above the on-screen keyboard, and in view while it grows. The
 * container holds the scroll area and what stands below it, and takes `inset` as its bottom
 * padding. The scroll area leaves the keyboard to this alone: the system's own insets stay off.
 */
export function useKeyboardAvoidingScroll(enabled: boolean) {
  const containerRef = useRef<View>(null);
  const scrollRef = useRef<ScrollView>(null);
  const offset = useRef(0);
  const contentHeight = useRef(0);
  const blur = useRef<number | undefined>(undefined);
  const [covered, setCovered] = useState<Covered | null>(null);
  // A new object for every field that gains focus, so that each one is scrolled to.
  const [focus, setFocus] = useState<object | null>(null);

  useKeyboardEvents(
    {
      onShow(frame) {
        if (!containerRef.current) return;
        measureKeyboardOverlap(containerRef.current, frame, (overlap, top) =>
          setCovered({ overlap, top }),
        );
      },
      onHide: () => setCovered(null),
    },
    enabled,
  );

  const cancelBlur = () => {
    if (blur.current !== undefined) cancelAnimationFrame(blur.current);
    blur.current = undefined;
  };
  const onFocus = useCallback(() => {
    cancelBlur();
    setFocus({});
  }, []);
  // A frame later, since the next field may take over the focus.
  const onBlur = useCallback(() => {
    cancelBlur();
    blur.current = requestAnimationFrame(() => setFocus(null));
  }, []);
  useEffect(() => cancelBlur, []);

  const showField = useLatestCallback(() => {
    const scroll = scrollRef.current;
    const area = scroll?.getNativeScrollRef();
    const field = keyboard.focusedField();
    if (!scroll || !area || !field) return;
    area.measureInWindow((_areaX, areaY, _areaWidth, areaHeight) => {
      field.measureInWindow((_x, y, _width, height) => {
        const free = Math.min(areaY + areaHeight, covered?.top ?? Infinity);
        const shortfall = y + height + space.lg - free;
        if (shortfall > 0) scroll.scrollTo({ y: offset.current + shortfall, animated: true });
      });
    });
  });

  useEffect(() => {
    if (!enabled || !covered || !focus) return;
    const frame = requestAnimationFrame(showField);
    return () => cancelAnimationFrame(frame);
  }, [covered, enabled, focus, showField]);

  // A list that is typed or pasted pushes its own input down, behind what stands at the bottom.
  const trackHeight = useLatestCallback((height: number) => {
    const isGrowing = height > contentHeight.current;
    contentHeight.current = height;
    if (isGrowing && enabled && focus) requestAnimationFrame(showField);
  });

  const trackOffset = useCallback(({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    offset.current = nativeEvent.contentOffset.y;
  }, []);

  return {
    containerRef,
    focusHandlers: enabled ? { onFocus, onBlur } : undefined,
    scrollRef,
    inset: enabled && covered && focus ? covered.overlap : 0,
    trackOffset: enabled ? trackOffset : undefined,
    trackHeight,
    automaticallyAdjustKeyboardInsets: false,
  };
}
