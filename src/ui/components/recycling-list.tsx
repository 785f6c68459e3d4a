import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list';
import { useMemo, type Ref } from 'react';
import { View } from 'react-native';
import { RestWhileHidden } from '@/platform/rest-while-hidden';
import { useThemeKey } from '../theme/follows-theme';
import { space } from '../theme/tokens';

type Props<Item> = FlashListProps<Item> & { ref?: Ref<FlashListRef<Item>> };

/**
 * A list that draws the rows on screen and no others. It holds on to drawn rows, so that without
 * the theme among their data they would stay as they are when it turns dark.
 */
export function RecyclingList<Item>({ extraData, ...list }: Props<Item>) {
  const theme = useThemeKey();
  const drawnWith = useMemo(() => [theme, extraData], [extraData, theme]);
  return (
    <RestWhileHidden>
      <FlashList {...list} extraData={drawnWith} />
    </RestWhileHidden>
  );
}

/** For a list that may change as a whole: no row of it is worth staying at. */
export const NO_ANCHOR = { disabled: true };

/** Stands between rows that are cards of their own. */
export function RowGap() {
  return <View style={GAP} />;
}

const GAP = { height: space.sm };
