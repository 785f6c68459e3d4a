/*
 * Lays chips out over several lines or, with `scroll`, on one strip that scrolls sideways. For a
 * radio group `ChipRow` finds the selected chip, and `useKeptInView` brings it into view from
 * measurements that layout and scroll events report. These are held in refs, so noting them causes
 * no render.
 */
import { Children, isValidElement, useEffect, useRef, type ReactNode } from 'react';
import { ScrollView, StyleSheet, View, type AccessibilityRole } from 'react-native';
import { space } from '../theme/tokens';

type Props = {
  children?: ReactNode;
  role?: AccessibilityRole;
  accessibilityLabel?: string;
  /** One line that scrolls to the edges of the screen, instead of several lines. */
  scroll?: boolean;
};

export function ChipRow({ children, role, accessibilityLabel, scroll }: Props) {
  const chips = Children.toArray(children);
  // Is -1 outside a radio group and where nothing is selected; no place is ever noted under -1, so
  // `show` then returns at once.
  const chosen = role === 'radiogroup' ? chips.findIndex(isSelected) : -1;
  // Stands before the early return so that the order of hooks holds when `scroll` changes.
  const { strip, notePlace, noteWidth, noteOffset } = useKeptInView(chosen);
  if (!scroll) {
    return (
      <View
        accessibilityRole={role}
        accessibilityLabel={accessibilityLabel}
        style={[styles.chips, styles.wrap]}
      >
        {children}
      </View>
    );
  }
  return (
    <ScrollView
      ref={strip}
      horizontal
      showsHorizontalScrollIndicator={false}
      accessibilityRole={role}
      accessibilityLabel={accessibilityLabel}
      keyboardShouldPersistTaps="handled"
      onLayout={({ nativeEvent }) => noteWidth(nativeEvent.layout.width)}
      onScroll={({ nativeEvent }) => noteOffset(nativeEvent.contentOffset.x)}
      scrollEventThrottle={16}
      style={styles.strip}
      contentContainerStyle={[styles.chips, styles.stripContent]}
    >
      {chips.map((chip, index) => (
        <View
          key={isValidElement(chip) ? chip.key : index}
          onLayout={({ nativeEvent: { layout } }) => notePlace(index, layout.x, layout.width)}
        >
          {chip}
        </View>
      ))}
    </ScrollView>
  );
}

function isSelected(chip: ReactNode): boolean {
  return isValidElement<{ selected?: boolean }>(chip) && chip.props.selected === true;
}

/** Scrolls to the chosen chip when the user couldn't see it: at first, or as it is chosen elsewhere. */
function useKeptInView(chosen: number) {
  const strip = useRef<ScrollView>(null);
  // Left and right edges within the scrolled content, under the same index as in `chips`.
  const places = useRef<{ x: number; end: number }[]>([]);
  const view = useRef({ offset: 0, width: 0 });

  const show = (index: number) => {
    const place = places.current[index];
    const { offset, width } = view.current;
    // Chips and strip report their layout separately. Whichever comes last finds both values
    // present and does the scrolling.
    if (!place || width === 0) return;
    // With offset 0 and width 300, a chip from 320 to 400 ends outside the view, and the strip
    // moves to 320 - space.lg. A chip from 100 to 180 is wholly visible and nothing moves.
    if (place.x >= offset && place.end <= offset + width) return;
    view.current.offset = Math.max(0, place.x - space.lg);
    strip.current?.scrollTo({ x: view.current.offset, animated: false });
  };
  useEffect(() => show(chosen), [chosen]);

  return {
    strip,
    notePlace: (index: number, x: number, width: number) => {
      places.current[index] = { x, end: x + width };
      if (index === chosen) show(chosen);
    },
    noteWidth: (width: number) => {
      view.current.width = width;
      show(chosen);
    },
    // Only takes note. Calling `show` here would pull the strip back while the user scrolls away
    // from the chosen chip.
    noteOffset: (offset: number) => {
      view.current.offset = offset;
    },
  };
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', gap: space.sm },
  wrap: { flexWrap: 'wrap' },
  // Over the padding of what it stands in, and back in again for its content.
  strip: { flexGrow: 0, marginHorizontal: -space.lg },
  stripContent: { alignItems: 'center', paddingHorizontal: space.lg },
});
