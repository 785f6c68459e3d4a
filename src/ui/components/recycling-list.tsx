import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list';
import { useCallback, useMemo, type Ref } from 'react';
import { View } from 'react-native';
import { RestWhileHidden } from '@/platform/rest-while-hidden';
import { RowPlace } from '@/platform/row-place';
import { useThemeKey } from '../theme/follows-theme';
import { space } from '../theme/tokens';
import { useLatestCallback } from './use-latest-callback';

type Props<Item> = FlashListProps<Item> & {
  ref?: Ref<FlashListRef<Item>>;
  keyExtractor: (item: Item, index: number) => string;
};

/**
 * A list that draws the rows on screen and no others. It holds on to drawn rows, so that without
 * the theme among their data they would stay as they are when it turns dark.
 */
export function RecyclingList<Item>({ extraData, renderItem, ...list }: Props<Item>) {
  const theme = useThemeKey();
  const drawnWith = useMemo(() => [theme, extraData], [extraData, theme]);
  const keyOf = useLatestCallback(list.keyExtractor);
  const renderRow = useCallback<NonNullable<typeof renderItem>>(
    (row) => <RowPlace id={keyOf(row.item, row.index)}>{renderItem?.(row)}</RowPlace>,
    [keyOf, renderItem],
  );
  return (
    <RestWhileHidden>
      <FlashList {...list} renderItem={renderRow} extraData={drawnWith} />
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
