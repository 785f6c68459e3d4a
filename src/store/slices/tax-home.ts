import { EMPTY_TAX_HOME_RECORD, type TaxHomeRecord } from '@/domain';
import type { CreateSlice } from './slice';

export type TaxHomeSlice = {
  taxHomeRecord: TaxHomeRecord;
};

export const createTaxHomeSlice: CreateSlice<TaxHomeSlice> = () => ({
  taxHomeRecord: EMPTY_TAX_HOME_RECORD,
});
