/*
 * Holds a set of summary options: actual meal costs, DOT rule off.
 */
import type { TaxSummaryOptions } from '../records/tax-settings';

export const DEFAULT_TAX_OPTIONS: TaxSummaryOptions = {
  mealMethod: 'actual',
  dotHoursOfService: false,
};
