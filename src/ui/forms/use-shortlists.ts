import { useState } from 'react';
import type { CurrencyCode } from '@/domain/money/currencies';
import { currencyShortlist, recentCurrencies } from '@/domain/money/currency-picks';
import { categoryShortlist } from '@/domain/receipts/category-shortlist';
import type { ReceiptCategory } from '@/domain/records/receipt-category';
import { useStore } from '@/store/store';
import { todayKey } from '../now';

/*
 * Both lists are worked out when the picker first shows and then stay, so that no chip moves away
 * under the finger.
 */

/** The categories the user has needed most of late. */
export function useCategoryShortlist(selected?: ReceiptCategory | null): ReceiptCategory[] {
  const [shortlist] = useState(() => {
    const { receipts } = useStore.getState();
    return categoryShortlist({ receipts, today: todayKey(), selected });
  });
  return shortlist;
}

/** The user's own currency, then those of the latest receipts. */
export function useCurrencyShortlist(selected?: string): CurrencyCode[] {
  const [shortlist] = useState(() => {
    const { homeCurrency, receipts } = useStore.getState();
    return currencyShortlist({ home: homeCurrency, recent: recentCurrencies(receipts), selected });
  });
  return shortlist;
}
