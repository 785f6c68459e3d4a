import { closeoutStanding } from '@/domain/assignments/close-out';
import { shiftsToAssign } from '@/domain/assignments/shifts-to-assign';
import { workOfAssignment } from '@/domain/billing/assignment-work';
import { uninvoicedCents } from '@/domain/billing/invoice-amount';
import { suggestMatches } from '@/domain/receipts/matching/match-suggestions';
import { upcomingGlance } from '../src/domain/shifts/next-shift';
import { mileageTotals } from '../src/domain/tax/mileage';
import * as select from '../src/store/selectors';
import type { StoreState } from '../src/store/state';
import { atMost, printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const TODAY = '2025-12-30';
const NOW = `${TODAY}T12:00:00.000Z`;

const text = JSON.stringify(tenYearStore());
/** What was worked out from the one is of no help with the other. */
const stores = [JSON.parse(text) as StoreState, JSON.parse(text) as StoreState];
let state = stores[0]!;

function derive(): void {
  upcomingGlance(select.selectCalendarEntries(state), NOW, 3);
  select.selectOwedBalances(state);
  select.selectSubmittedCents(state);
  for (const assignment of select.selectCloseoutCandidates(state, TODAY).slice(0, 5)) {
    closeoutStanding(assignment, select.selectReportContext(state));
    uninvoicedCents(workOfAssignment({ ...state, timesheets: [] }, assignment.id)!);
  }
  select.selectAwaitingPayment(state);
  select.selectOverdueInvoices(state, TODAY);
  shiftsToAssign(state, NOW);
  mileageTotals(state.trips, { from: '2025-12-01', to: '2025-12-31' });
  const newest = select.selectUnmatchedReceipts(state).slice(0, 3);
  for (const receipt of newest) suggestMatches(receipt, select.selectMatchContext(state), 1);
}

function openAnew(): void {
  stores.reverse();
  // New lists, of which nothing is known yet.
  const parts = Object.entries(stores[0]!).map(([key, part]) => [
    key,
    Array.isArray(part) ? [...part] : part,
  ]);
  state = Object.fromEntries(parts);
  derive();
}

function changeReceipt(): void {
  const receipts = [...state.receipts];
  const changed = receipts.length - 100;
  receipts[changed] = { ...receipts[changed]!, notes: 'Changed' };
  state = { ...state, receipts };
  derive();
}

const thousand = JSON.stringify(stores[0]!.receipts.slice(0, 1_000));

printRatios(
  'All that the Today tab derives, against JSON.parse of 1,000 receipts',
  () => JSON.parse(thousand),
  {
    'from scratch': atMost(10, 'the 100 ms it may take', openAnew),
    'after one changed receipt': atMost(1.6, 'the 16 ms of one frame', changeReceipt),
  },
);
