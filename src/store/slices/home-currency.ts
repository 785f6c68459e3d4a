/*
 * Holds one currency code, which starts at the default and is replaced as it is given; amounts
 * already stored are not converted.
 */
import { DEFAULT_HOME_CURRENCY, type CurrencyCode } from '@/domain/money/currencies';
import type { CreateSlice } from '../slice';

export type HomeCurrencySlice = {
  /** The currency that new receipts start with. */
  homeCurrency: CurrencyCode;
  setHomeCurrency(currency: CurrencyCode): void;
};

export const createHomeCurrencySlice: CreateSlice<HomeCurrencySlice> = (set) => ({
  homeCurrency: DEFAULT_HOME_CURRENCY,
  setHomeCurrency: (homeCurrency) => set({ homeCurrency }),
});
