import { useFocusEffect } from 'expo-router';
import { BottomTabBarHeightContext } from 'expo-router/js-tabs';
import { NavigationContext } from 'expo-router/react-navigation';
import { use, useCallback, useState } from 'react';
import { StyleSheet, View, type LayoutChangeEvent } from 'react-native';
import { create } from 'zustand';

type Floor = { readonly height: number };
type Floors = { readonly floors: readonly Floor[] };

const useFloors = create<Floors>(() => ({ floors: [] }));

/** Gives what takes it away again. */
function addFloor(floor: Floor): () => void {
  useFloors.setState(({ floors }) => ({ floors: [...floors, floor] }));
  return () => {
    useFloors.setState(({ floors }) => ({ floors: floors.filter((each) => each !== floor) }));
  };
}

/** How far the buttons of the screen that shows reach, from the bottom of the window. */
export function useToastFloor(): number {
  return useFloors(({ floors }) => Math.max(0, ...floors.map(({ height }) => height)));
}

type Props = {
  /** How far above the bottom of the screen they stand. */
  above?: number;
};

/**
 * In a view that holds buttons at the bottom of a screen: keeps toasts off it, or a quick finger
 * would press "Undo" in the place of "Add". Outside the screens, as in the app lock, it does nothing.
 */
export function ToastFloor(props: Props) {
  return use(NavigationContext) ? <FloorWhileShown {...props} /> : null;
}

function FloorWhileShown({ above = 0 }: Props) {
  const [height, setHeight] = useState(0);
  const top = height + above + (use(BottomTabBarHeightContext) ?? 0);
  useFocusEffect(useCallback(() => addFloor({ height: top }), [top]));
  const measure = ({ nativeEvent }: LayoutChangeEvent) => {
    // In a browser, a covered screen has no height: it will have its own again.
    if (nativeEvent.layout.height > 0) setHeight(nativeEvent.layout.height);
  };
  return <View onLayout={measure} style={styles.measure} />;
}

const styles = StyleSheet.create({
  measure: { position: 'absolute', inset: 0, pointerEvents: 'none' },
});
