import { DEFAULT_HOME_CURRENCY, type CurrencyCode } from '@/domain';
import type { CreateSlice } from './slice';

export type HomeCurrencySlice = {
  /** The currency that new receipts start with. */
  homeCurrency: CurrencyCode;
};

export const createHomeCurrencySlice: CreateSlice<HomeCurrencySlice> = () => ({
  homeCurrency: DEFAULT_HOME_CURRENCY,
});
