/*
 * Runs the receipts tab: search, filters, picking several receipts, and adding one. The filter
 * state lives here; from it and all receipts one list result is made, which feeds the rows, the
 * counts on the chips and the selection. Picking changes the whole screen: a press toggles instead
 * of opening, the header offers "Done", and the add button goes away. Much of the code keeps
 * callbacks and options the same between draws, so that typing in a long list redraws little.
 */
import type { FlashListRef } from '@shopify/flash-list';
import { useFocusEffect, useRouter } from 'expo-router';
import { Tabs } from 'expo-router/js-tabs';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { Keyboard, View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { searchTexts, type ReceiptFilter } from '@/domain/receipts/receipt-filter';
import { receiptList } from '@/domain/receipts/receipt-list';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import type { Id } from '@/domain/values/id';
import { backButton } from '@/platform/back-button';
import { useStore } from '@/store/store';
import { afterPaint } from '@/ui/after-paint';
import { Callout } from '@/ui/components/callout';
import { EmptyState } from '@/ui/components/empty-state';
import { Fab } from '@/ui/components/fab';
import { HeaderButton } from '@/ui/components/header-button';
import { AnimatedCell, ListAnimationScope } from '@/ui/components/list-animation';
import { NO_ANCHOR, RecyclingList, RowGap } from '@/ui/components/recycling-list';
import { SkeletonRows } from '@/ui/components/skeleton-layouts';
import { useDeferredMount } from '@/ui/components/use-deferred-mount';
import { useFabClearance } from '@/ui/components/use-fab-clearance';
import { useFabHideOnScroll } from '@/ui/components/use-fab-hide-on-scroll';
import { useLatestCallback } from '@/ui/components/use-latest-callback';
import { useListLayoutAnimation } from '@/ui/components/use-list-layout-animation';
import { SearchField } from '@/ui/forms/search-field';
import { colors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { SearchHeaderButton } from '../search/search-header-button';
import { useAddReceipt } from './add-receipt-sheet';
import { DraftRows } from './capture/draft-rows';
import { ActiveFilterChips, FilterChips } from './receipt-filter-chips';
import { ReceiptFilterSheet } from './receipt-filter-sheet';
import { useReceiptSelection } from './receipt-selection';
import { SelectionActions } from './selection-actions';
import { SwipeReceiptRow } from './swipe-receipt-row';
import { useReceiptViews, useUnmatchedReceipts } from './use-receipts';

/** All receipts, to search and filter, and to do something with several of them. */
export function ReceiptsScreen() {
  // To make a list of 20,000 takes long enough to hold up the switch to this tab.
  const isReady = useDeferredMount();
  // The hooks that read and filter all receipts are in the inner component, so none of that work
  // starts while the skeleton shows.
  return (
    <View style={styles.screen}>
      {isReady ? (
        <Receipts />
      ) : (
        <View style={styles.waiting}>
          <SkeletonRows count={6} label="Loading receipts" />
        </View>
      )}
    </View>
  );
}

/**
 * Holds all state of the tab. The chips, sheets and rows below get values and callbacks and report
 * back here.
 */
function Receipts() {
  const router = useRouter();
  const all = useReceiptViews();
  /** Nothing to search, to filter or to select yet. */
  const isEmpty = all.length === 0;
  // Two sides write to this: chips and sheet replace everything but the text, the search replaces
  // only the text. If a chip still knows "ca" while the state already has "caf", pressing it sets
  // its status and keeps "caf".
  const [filter, setFilter] = useState<ReceiptFilter>({});
  const [onlyNotYetSubmitted, setOnlyNotYetSubmitted] = useState(false);
  // Kept until one of its inputs changes, because the result is handed on to the selection and the
  // list hooks, which would otherwise get a new array on every draw.
  const found = useMemo(
    () => receiptList(all, filter, onlyNotYetSubmitted),
    [all, filter, onlyNotYetSubmitted],
  );
  // What is typed comes in a little later than other changes, and none of them may undo it.
  const changeFilter = (next: ReceiptFilter) => setFilter(({ text }) => ({ ...next, text }));
  // The typed words live inside the search field, so emptying the filter alone would leave them
  // standing there. A new key mounts the field again with no text.
  const [clearings, setClearings] = useState(0);
  const clear = () => {
    setFilter({});
    setClearings(clearings + 1);
  };
  // Gets both lists: from all it finds the picked receipts, from the shown ones it counts how many
  // of them are out of sight.
  const selection = useReceiptSelection(all, found.shown);
  const addReceipt = useAddReceipt();
  const [filtersOpen, setFiltersOpen] = useState(false);

  const list = useRef<FlashListRef<ReceiptView>>(null);
  // The list draws this data and not found.shown directly, so that the hook can animate changes.
  // The search text is passed along as well.
  const { data, animating } = useListLayoutAnimation(found.shown, list, filter.text);
  const { hidden, scrollHandlers } = useFabHideOnScroll(found.shown);
  const fabClearance = useFabClearance();

  // Keeps its identity from draw to draw yet runs the newest code, so it sees the current
  // selection without making renderItem new.
  const press = useLatestCallback((receiptId: Id) => {
    if (selection.isOn) selection.toggle(receiptId);
    else router.push(pathTo('receipt', receiptId));
  });
  // The first long press picks a receipt, and that alone turns picking on. There is no separate
  // call to start it.
  const longPress = useLatestCallback(selection.toggle);
  // renderItem depends on these two and not on the selection object, which is a new one on each
  // draw. Picking a receipt does make renderItem new, so that the rows show the change.
  const { isOn: selecting, ids: selected } = selection;
  // The same one while the user types: the rows on screen are not drawn again for each letter.
  const renderItem = useCallback(
    ({ item }: { item: ReceiptView }) => (
      <SwipeReceiptRow
        receipt={item}
        selecting={selecting}
        selected={selected.has(item.id)}
        onPress={press}
        onLongPress={longPress}
      />
    ),
    [longPress, press, selected, selecting],
  );

  const start = useLatestCallback(selection.start);
  const end = useLatestCallback(selection.end);
  // While receipts are picked, the back button ends that instead of leaving the screen. What take
  // returns is the effect's cleanup, so the button is given back when picking ends or the tab
  // loses focus. The inner useCallback is needed, as a new function would run the effect again on
  // every draw.
  useFocusEffect(
    useCallback(() => (selecting ? backButton.take(end) : undefined), [end, selecting]),
  );
  // New options make the navigator draw all tabs again.
  const options = useMemo(
    () => ({
      // "Select" is left out when there is nothing to pick. Whatever this reads must be in the
      // list of dependencies, or the header would go on showing an old state.
      headerRight: () =>
        selecting ? (
          <HeaderButton label="Done" onPress={end} />
        ) : (
          <View style={styles.buttons}>
            <SearchHeaderButton />
            {isEmpty ? null : <HeaderButton label="Select" onPress={start} />}
          </View>
        ),
    }),
    [end, isEmpty, selecting, start],
  );

  // The selection bar and the add button take turns at the bottom. That is why the list's bottom
  // padding changes too: room for the floating button only while it can be there.
  return (
    <>
      <Tabs.Screen options={options} />
      <ListAnimationScope animating={animating}>
        <RecyclingList
          ref={list}
          data={data}
          keyExtractor={({ id }) => id}
          renderItem={renderItem}
          CellRendererComponent={AnimatedCell}
          ItemSeparatorComponent={RowGap}
          keyboardShouldPersistTaps="handled"
          // It lies over the last of what was found.
          onScrollBeginDrag={Keyboard.dismiss}
          maintainVisibleContentPosition={NO_ANCHOR}
          ListHeaderComponent={
            <View style={styles.header}>
              <DraftRows />
              {isEmpty ? null : (
                <>
                  <Search
                    key={clearings}
                    onFocus={() => void searchTexts(all)}
                    onSearch={(text) =>
                      setFilter((newest) =>
                        text === (newest.text ?? '') ? newest : { ...newest, text },
                      )
                    }
                  />
                  <FilterChips
                    filter={filter}
                    onFilter={changeFilter}
                    found={found}
                    onlyNotYetSubmitted={onlyNotYetSubmitted}
                    onNotYetSubmitted={setOnlyNotYetSubmitted}
                    onOpenSheet={() => setFiltersOpen(true)}
                  />
                  <ActiveFilterChips filter={filter} onChange={changeFilter} />
                  <SwipeHint />
                </>
              )}
            </View>
          }
          ListEmptyComponent={
            isEmpty ? (
              <EmptyState
                icon="receipt-outline"
                title="No receipts yet"
                message="Scan one after a shift and Velno matches it for reimbursement."
                action={{ label: 'Add receipt', icon: 'add', onPress: addReceipt.open }}
              />
            ) : (
              <EmptyState
                icon="search-outline"
                title="No matching receipts"
                message="Try a different search or clear the filters."
                action={{ label: 'Clear filters', onPress: clear }}
              />
            )
          }
          contentContainerStyle={{
            padding: space.lg,
            paddingBottom: selecting ? space.lg : fabClearance,
          }}
          {...scrollHandlers}
        />
      </ListAnimationScope>
      <SelectionActions selection={selection} />
      {selecting || isEmpty ? null : (
        <Fab icon="add" label="Add receipt" hidden={hidden} onPress={addReceipt.open} />
      )}
      {addReceipt.sheet}
      <ReceiptFilterSheet
        visible={filtersOpen}
        onClose={() => setFiltersOpen(false)}
        filter={filter}
        onChange={changeFilter}
      />
    </>
  );
}

type SearchProps = { onSearch: (text: string) => void; onFocus: () => void };

/**
 * What is typed shows at once, and the list follows. In a transition it would fail: it keeps what it
 * has measured outside of React, which breaks off such a draw for the next letter.
 */
function Search({ onSearch, onFocus }: SearchProps) {
  // A state of its own, so a letter first redraws just this field and not the screen with its
  // list.
  const [text, setText] = useState('');
  // The parent passes a new function on each draw. Used directly in the effect below, it would
  // start a search after every draw and not just after a new letter.
  const search = useLatestCallback(onSearch);
  // What afterPaint returns serves as the cleanup that React runs before the next letter's effect.
  // The effect also runs on mounting with an empty text; the parent then returns the same filter
  // object, so nothing is filtered anew.
  useEffect(() => afterPaint(() => search(text)), [search, text]);
  return (
    <SearchField
      label="Search receipts"
      placeholder="Merchant or notes"
      value={text}
      onFocus={onFocus}
      onChange={setText}
    />
  );
}

/**
 * The name under which the tip is noted as seen. With another name it would show again to those
 * who have dismissed it.
 */
const HINT = 'receipt-swipe';

/** Tells once what the finger can't see. */
function SwipeHint() {
  const isWanted = useStore(({ seenHints }) => !seenHints.includes(HINT));
  // The tip waits for a receipt to try it on: without an unmatched one, the swipes it describes
  // have nothing to act on. Both hooks run before the early return, as React needs the same hooks
  // on every draw.
  const hasUnmatched = useUnmatchedReceipts().length > 0;
  if (!isWanted || !hasUnmatched) return null;
  return (
    <Callout
      tone="primary"
      icon="swap-horizontal"
      body="Swipe an unmatched receipt right to link it, or left to dismiss it."
      onDismiss={() => useStore.getState().markHintSeen(HINT)}
      dismissLabel="Dismiss tip"
    />
  );
}

const styles = themedStyles(() => ({
  screen: { flex: 1, backgroundColor: colors.bg },
  waiting: { padding: space.lg },
  header: { gap: space.md, paddingBottom: space.lg },
  buttons: { flexDirection: 'row' },
}));
