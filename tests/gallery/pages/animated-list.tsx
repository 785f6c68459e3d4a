/*
 * Shows up to sixty numbered trips in an animated, recycling list with a filter above and a
 * floating button. The filter picks the trips, the layout animation hook turns them into the data
 * that is drawn, and its animating flag reaches the cells through the scope around the list. The
 * same trips go to the hook that hides the button on scroll. Until the deferred mount is ready,
 * skeleton rows stand in for the list.
 */
import type { FlashListRef } from '@shopify/flash-list';
import { useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { Fab } from '@/ui/components/fab';
import { AnimatedCell, ListAnimationScope } from '@/ui/components/list-animation';
import { ListRow } from '@/ui/components/list-row';
import { RecyclingList } from '@/ui/components/recycling-list';
import { Screen } from '@/ui/components/screen';
import { Segmented } from '@/ui/components/segmented';
import { SkeletonRows } from '@/ui/components/skeleton-layouts';
import { useDeferredMount } from '@/ui/components/use-deferred-mount';
import { useFabClearance } from '@/ui/components/use-fab-clearance';
import { useFabHideOnScroll } from '@/ui/components/use-fab-hide-on-scroll';
import { useListLayoutAnimation } from '@/ui/components/use-list-layout-animation';
import { space } from '@/ui/theme/tokens';

/**
 * The value is a divisor: 1 keeps all sixty trips, 10 keeps 10, 20 and so on up to 60, and 0 keeps
 * none.
 */
const FILTERS = [
  { value: 1, label: 'All' },
  { value: 10, label: 'Tenths' },
  { value: 0, label: 'None' },
];

export default function AnimatedListPage() {
  const [every, setEvery] = useState(1);
  // Pressing the button adds no row. It only raises the number in its label, which shows that the
  // press arrived.
  const [added, setAdded] = useState(0);
  const ready = useDeferredMount();
  const list = useRef<FlashListRef<number>>(null);

  // Memoised so that a press on the button, which renders the page again, hands the hooks below
  // the same array and does not look like a change of the list.
  const trips = useMemo(() => {
    const all = Array.from({ length: ready ? 60 : 0 }, (_, index) => index + 1);
    return all.filter((trip) => every > 0 && trip % every === 0);
  }, [every, ready]);

  // The list must draw this data and not the trips themselves, since the hook decides what is
  // shown and when.
  const { data, animating } = useListLayoutAnimation(trips, list);
  const { hidden, scrollHandlers } = useFabHideOnScroll(trips);
  const paddingBottom = useFabClearance();

  return (
    <Screen scroll={false}>
      <View style={{ padding: space.lg }}>
        <Segmented options={FILTERS} value={every} onChange={setEvery} accessibilityLabel="Trips" />
      </View>
      {ready ? (
        <ListAnimationScope animating={animating}>
          <RecyclingList
            ref={list}
            data={data}
            keyExtractor={String}
            CellRendererComponent={AnimatedCell}
            contentContainerStyle={{ paddingHorizontal: space.lg, paddingBottom }}
            renderItem={({ item }) => (
              <View style={{ paddingBottom: space.sm }}>
                <ListRow icon="car" title={`Trip ${item}`} value={`${item * 3} mi`} />
              </View>
            )}
            {...scrollHandlers}
          />
        </ListAnimationScope>
      ) : (
        <SkeletonRows />
      )}
      <Fab
        icon="add"
        label={`Add trip ${added + 1}`}
        hidden={hidden}
        onPress={() => setAdded(added + 1)}
      />
    </Screen>
  );
}
