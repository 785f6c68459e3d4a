/*
 * Times what the tax and earnings screens work out after one receipt has changed, as multiples of
 * a JSON.parse of 1,000 receipts. The timed functions share one state, which changeReceipt
 * replaces and never alters in place. Most call it first, so that they start from a new receipts
 * list while the other lists stay the same objects. The two follow functions make one change and
 * then do all the work of a screen on it.
 */
import { buildIncomeSummary } from '../src/domain/billing/income-summary';
import { yearPeriod } from '../src/domain/dates/periods';
import { buildEarningsProjection } from '../src/domain/earnings/earnings-projection';
import {
  buildEarningsSummary,
  periodExpenseCurrencies,
} from '../src/domain/earnings/earnings-summary';
import { deductionSuggestions } from '../src/domain/recurring/deduction-suggestions';
import { trackableRecurringCosts } from '../src/domain/recurring/detect-recurring-costs';
import { buildAccountantPackage } from '../src/domain/reports/accountant-package';
import { accountantPackageYears } from '../src/domain/reports/accountant-package-years';
import { buildStateSummary, stateSummaryYears } from '../src/domain/tax/state-summary';
import { buildTaxSummary } from '../src/domain/tax/tax-summary';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

/**
 * Fixed, so that the results don't depend on the day of the run. It lies in 2025, the year that is
 * summed up below.
 */
const NOW = '2025-12-30T12:00:00.000Z';

let state = tenYearStore();

/** As a screen finds the records after a receipt was changed. */
function changeReceipt(): void {
  const receipts = [...state.receipts];
  // Receipt 19,000 of 20,000 is dated 2025-07-04, so the change falls within the year that is
  // summed up. The note is the same each time, but the object is new, and nothing kept for the old
  // one by identity fits it.
  receipts[19_000] = { ...receipts[19_000]!, notes: 'Changed' };
  state = { ...state, receipts };
}

function summarize(mealMethod: 'actual' | 'per_diem'): void {
  changeReceipt();
  // The meal method is set for this call only; the state keeps its own tax options.
  buildTaxSummary(yearPeriod(2025), state, NOW, { ...state.taxOptions, mealMethod });
}

/**
 * Worked out once, before any receipt changes. Only followTaxSummary hands it on, so its own cost
 * is not part of that work.
 */
const income = buildIncomeSummary(yearPeriod(2025), state, NOW);

function findRecurringCosts(): void {
  changeReceipt();
  trackableRecurringCosts(state.receipts, state.transactions);
}

/** As the card of possible deductions does. */
function suggestDeductions(): void {
  // Changes no receipt itself: callers do so first, and followTaxSummary can thus run it on the
  // same state as the rest of its screen.
  const options = { year: 2025, today: NOW.slice(0, 10), credentials: [], dismissedIds: [] };
  deductionSuggestions({ ...state, ...options });
}

/** As the tax summary's screen does. */
function followTaxSummary(): void {
  // The only change in this function. The calls below all get the same lists, so what one of them
  // derives and keeps may serve the next, as on the real screen.
  changeReceipt();
  accountantPackageYears(state, 2025);
  buildTaxSummary(yearPeriod(2025), { ...state, income }, NOW, state.taxOptions);
  suggestDeductions();
}

/** As the earnings' screen does. */
function followEarnings(): void {
  changeReceipt();
  buildEarningsSummary(yearPeriod(2025), 'hospital', state, NOW);
  buildEarningsProjection(2025, state, NOW);
  periodExpenseCurrencies(yearPeriod(2025), state);
}

function summarizeByState(): void {
  changeReceipt();
  // The store has no tax home, and its hospitals are all in MN. With a home in TX, all of the work
  // lies in another state.
  buildStateSummary(yearPeriod(2025), { ...state, taxHome: { state: 'TX' } }, NOW);
}

function summarizeEarnings(): void {
  changeReceipt();
  buildEarningsSummary(yearPeriod(2025), 'hospital', state, NOW);
}

function projectEarnings(): void {
  changeReceipt();
  buildEarningsProjection(2025, state, NOW);
}

/**
 * Taken before the first change, so the baseline's text stays the same throughout.
 */
const thousand = JSON.stringify(state.receipts.slice(0, 1_000));

printRatios(
  'Taxes after a changed receipt, against JSON.parse of 1,000 receipts (1.6 × is one frame)',
  () => JSON.parse(thousand),
  {
    'all of the tax summary’s screen': followTaxSummary,
    'all of the earnings’ screen': followEarnings,
    'the costs that come back': findRecurringCosts,
    'the possible deductions': () => {
      changeReceipt();
      suggestDeductions();
    },
    'the tax summary of a year': () => summarize('actual'),
    'the same with per diem': () => summarize('per_diem'),
    'the work by state of a year': summarizeByState,
    'the earnings of a year': summarizeEarnings,
    'their projection': projectEarnings,
    'the accountant’s package of a year': () => {
      changeReceipt();
      buildAccountantPackage(yearPeriod(2025), state, NOW);
    },
    'the years with work': () => stateSummaryYears(state, 2025),
    'the years on offer': () => {
      changeReceipt();
      accountantPackageYears(state, 2025);
    },
  },
);
