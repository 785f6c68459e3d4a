import { selector } from './selector';

/**
 * What the reports on a year are made from, on the screens and in files: earnings, taxes, states and
 * the accountant's package. Apart from the other selectors, since the first screen needs none of it.
 */
export const selectTaxRecords = selector(
  [
    'receipts',
    'allocations',
    'shifts',
    'assignments',
    'hospitals',
    'trips',
    'deposits',
    'timesheets',
    'taxOptions',
    'taxHome',
    'taxHomeRecord',
    'retirementInputs',
  ],
  ({ taxOptions, ...records }) => ({ ...records, rates: taxOptions }),
);

export type StoredTaxRecords = ReturnType<typeof selectTaxRecords>;
