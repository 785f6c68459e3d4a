import { dismissedDeposits, possibleIncome } from '@/domain/billing/deposits';
import type { IncomeRecords } from '@/domain/billing/income-summary';
import { payableInvoices } from '@/domain/billing/open-invoices';
import { openPayCents } from '@/domain/billing/open-pay';
import { overdueStep, type OverdueStep } from '@/domain/billing/overdue-step';
import { shiftPricing } from '@/domain/billing/priced-shifts';
import type { Invoice } from '@/domain/records/assignment';
import { selector } from './selector';

// What the screens about income work out from the state.

const INVOICED = ['assignments', 'hospitals', 'deposits'] as const;

/** What a period's income is made from, on the screen and in files. */
export const selectIncomeRecords = selector(
  [...INVOICED, 'shifts', 'timesheets'],
  (records): IncomeRecords => records,
);

const WORK = ['assignments', 'hospitals', 'shifts', 'timesheets'] as const;

/** What tells how a shift is paid. */
export const selectWorkRecords = selector(WORK, (records) => records);

/** What is over by now and on no invoice. */
export const selectOpenPay = selector(WORK, openPayCents);

/** Prices the stored shifts. */
export const selectShiftPricing = selector(WORK, shiftPricing);

/** The invoices that a deposit can be for. */
export const selectPayableInvoices = selector(INVOICED, ({ deposits, ...records }) =>
  payableInvoices(records, deposits),
);

export const selectOverdueStep = selector(
  [...INVOICED, 'invoiceContacts'],
  (records, invoice: Invoice): OverdueStep => overdueStep(invoice, records),
);

export const selectPossibleIncome = selector(['deposits'], ({ deposits }) =>
  possibleIncome(deposits),
);

export const selectDismissedDeposits = selector(['deposits'], ({ deposits }) =>
  dismissedDeposits(deposits),
);
