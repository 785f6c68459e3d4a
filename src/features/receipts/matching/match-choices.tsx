/*
 * Works out the shifts a receipt can be linked to, and supplies the placeholder for an empty list.
 * The hook passes the receipt's date, the suggested shift ids and the active shifts to
 * shiftChoices, then narrows the result by the search text. It also returns the reasons for each
 * suggestion.
 */
import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { pathTo } from '@/domain/paths';
import { shiftChoices } from '@/domain/receipts/matching/shift-choices';
import type { Receipt } from '@/domain/records/receipt';
import { EmptyState } from '@/ui/components/empty-state';
import { useActiveShifts, useShiftSearch } from '../../shifts/use-shifts';
import { useSuggestions } from '../use-receipts';

const SUGGESTED = 5;

/** The shifts to choose from, and why some are suggested. */
export function useShiftChoices(receipt: Receipt, searched: string) {
  const shifts = useActiveShifts();
  const suggestions = useSuggestions(receipt, SUGGESTED);
  const search = useShiftSearch();
  const all = useMemo(
    () =>
      shiftChoices(
        receipt.date,
        suggestions.map(({ shiftId }) => shiftId),
        shifts,
      ),
    [receipt.date, shifts, suggestions],
  );
  // Keyed by shift id so that a row can look up its own reasons; a shift that wasn't suggested
  // gives undefined.
  const reasons = useMemo(
    () => new Map(suggestions.map((suggestion) => [suggestion.shiftId, suggestion.reasons])),
    [suggestions],
  );
  const shiftIds = useMemo(() => {
    // Text of spaces alone counts as no search, so the whole list comes back.
    if (!searched.trim()) return all;
    const found = search(searched);
    // Filters the choices rather than listing the matches, which keeps their order and leaves out
    // a match that isn't among them.
    return all.filter((shiftId) => found.has(shiftId));
  }, [all, search, searched]);
  return { shiftIds, reasons };
}

/** In place of the list. */
export function NoShifts({ isSearch }: { isSearch: boolean }) {
  const router = useRouter();
  if (isSearch) {
    return (
      <EmptyState
        size="inline"
        icon="search-outline"
        title="No shifts found"
        message="Try the hospital, the title or a date such as Mar 5."
      />
    );
  }
  return (
    <EmptyState
      size="inline"
      icon="calendar-outline"
      title="No shifts yet"
      message="Add the shift, then link this receipt to it."
      action={{
        label: 'Add shift',
        icon: 'add',
        onPress: () => router.push(pathTo('shift', 'new')),
      }}
    />
  );
}
