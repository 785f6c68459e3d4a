/*
 * Offers the receipt filters as two rows of chips: one with status and the most used choices, and
 * one with the conditions set in the filter sheet. A table of texts decides which filter keys
 * belong to the sheet, and counting, showing and clearing them all go by it. The filter is never
 * changed in place; each press hands a new one to the parent, which passes it back down.
 */
import type { ReactNode } from 'react';
import Animated from 'react-native-reanimated';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import {
  activeFilterKeys,
  clearFilterKey,
  type ReceiptFilter,
} from '@/domain/receipts/receipt-filter';
import type { ReceiptList } from '@/domain/receipts/receipt-list';
import type { DateKey } from '@/domain/values/date-key';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { STATUS_META } from '@/ui/format/badges';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { useToday } from '@/ui/now';
import { listMotion } from '@/ui/theme/list-motion';

type FilterChipsProps = {
  filter: ReceiptFilter;
  onFilter: (filter: ReceiptFilter) => void;
  found: ReceiptList;
  onlyNotYetSubmitted: boolean;
  onNotYetSubmitted: (only: boolean) => void;
  onOpenSheet: () => void;
};

/** What most searches come down to, each with the number of receipts that it would show. */
export function FilterChips({ filter, onFilter, found, ...props }: FilterChipsProps) {
  // The counts come with the list and are not worked out here. A count of zero dismissed receipts
  // hides that chip, unless it is the chosen status: then it must stay, or the user couldn't see
  // what narrows the list.
  const { counts, notYetSubmitted } = found;
  return (
    <ChipRow scroll role="toolbar" accessibilityLabel="Filter receipts">
      <Chip
        label="Filters"
        icon="options-outline"
        count={sheetFilterKeys(filter).length || undefined}
        onPress={props.onOpenSheet}
      />
      <Chip
        label="All"
        count={counts.all}
        selected={!filter.status}
        onPress={() => onFilter({ ...filter, status: undefined })}
      />
      {STATUSES.map((status) =>
        status === 'dismissed' && counts.dismissed === 0 && filter.status !== status ? null : (
          <Chip
            key={status}
            label={STATUS_META[status].label}
            count={counts[status]}
            selected={filter.status === status}
            onPress={() => onFilter({ ...filter, status })}
          />
        ),
      )}
      <Chip
        role="checkbox"
        label="Not yet submitted"
        count={notYetSubmitted}
        selected={props.onlyNotYetSubmitted}
        onPress={() => props.onNotYetSubmitted(!props.onlyNotYetSubmitted)}
      />
    </ChipRow>
  );
}

/** In the order of a receipt's way; few need those that it has left. */
const STATUSES = ['unmatched', 'matched', 'submitted', 'reimbursed', 'dismissed'] as const;

/** The conditions that are set in the sheet; words and status have their own controls. */
const CHIP_TEXTS = {
  // Each filter field is optional, so the defaults here and below are there for the types; a text
  // is only asked for when its key is active.
  minCents: ({ minCents = 0 }) => `≥ ${money(minCents)}`,
  maxCents: ({ maxCents = 0 }) => `≤ ${money(maxCents)}`,
  category: ({ category }) => (category ? CATEGORY_META[category].label : ''),
  from: ({ from = '' }, today) => `From ${formatDateBeside(from, today)}`,
  to: ({ to = '' }, today) => `To ${formatDateBeside(to, today)}`,
} satisfies Partial<Record<keyof ReceiptFilter, (filter: ReceiptFilter, today: DateKey) => string>>;
/**
 * A new entry in the table is enough to have a condition counted on the "Filters" chip, shown as a
 * chip and cleared with the others.
 */
type SheetKey = keyof typeof CHIP_TEXTS;

export function sheetFilterKeys(filter: ReceiptFilter): SheetKey[] {
  // With text, status and minCents set, only minCents is left, as the other two have no entry in
  // the table. The type guard lets callers look up a text by key without a cast.
  return activeFilterKeys(filter).filter((key): key is SheetKey => key in CHIP_TEXTS);
}

export function withoutSheetFilters(filter: ReceiptFilter): ReceiptFilter {
  // Each step clears one key from the result of the step before, so search words and status
  // remain. With no sheet condition set, the filter comes back as the same object.
  return sheetFilterKeys(filter).reduce(clearFilterKey, filter);
}

type Props = { filter: ReceiptFilter; onChange: (filter: ReceiptFilter) => void };

/** What the sheet has set, to see and to take back while it is closed. */
export function ActiveFilterChips({ filter, onChange }: Props) {
  const today = useToday();
  const keys = sheetFilterKeys(filter);
  // Without this the row would still show "Clear all" with nothing to clear.
  if (keys.length === 0) return null;
  return (
    <ChipRow>
      {keys.map((key) => {
        // Used twice: as the label, and in the spoken "Remove filter …", since the closing cross
        // alone says nothing to a screen reader.
        const text = CHIP_TEXTS[key](filter, today);
        return (
          <Moving key={key}>
            <Chip
              role="button"
              label={text}
              selected
              trailingIcon="close"
              accessibilityLabel={`Remove filter ${text}`}
              onPress={() => onChange(clearFilterKey(filter, key))}
            />
          </Moving>
        );
      })}
      <Moving key="all">
        <Chip label="Clear all" onPress={() => onChange(withoutSheetFilters(filter))} />
      </Moving>
    </ChipRow>
  );
}

/**
 * The key stands on this wrapper and not on the chip, because it is the outermost element of the
 * list: React must recognise it to move the chips that stay when one goes.
 */
function Moving({ children }: { children: ReactNode }) {
  return <Animated.View {...listMotion}>{children}</Animated.View>;
}
