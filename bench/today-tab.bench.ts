import { closeoutStanding, unsentCents } from '../src/domain/assignments/close-out';
import { nextWithoutShifts } from '../src/domain/assignments/days-without-shifts';
import { shiftsToAssign, unacceptedWork } from '../src/domain/assignments/shifts-to-assign';
import { splitPastCandidates } from '../src/domain/calendar/frozen-past';
import { oneTapMatch } from '../src/domain/receipts/matching/match-suggestions';
import { pressingChanges, type CalendarEntry } from '../src/domain/shifts/calendar-entries';
import { upcomingGlance } from '../src/domain/shifts/next-shift';
import { placeBadges } from '../src/domain/shifts/place-badges';
import { mileageTotals } from '../src/domain/tax/mileage';
import { remembered } from '../src/domain/values/remembered';
import { selectOverWithOpenPay, selectPayLeftOpen } from '../src/store/pay-left-open';
import * as select from '../src/store/selectors';
import type { StoreState } from '../src/store/state';
import { atMost, printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const TODAY = '2025-12-30';
const NOW = `${TODAY}T12:00:00.000Z`;

const store = tenYearStore();
/** The last months once more, as another calendar gives them: nothing tells yet where they are. */
const toPlace = store.candidates.slice(-100).map((candidate, i) => ({
  ...candidate,
  id: `new${i}`,
  event: { ...candidate.event, externalId: `new${i}` },
  status: 'pending',
  inference: {},
}));
const text = JSON.stringify({
  ...store,
  candidates: [...store.candidates, ...toPlace],
  assignmentSuggestions: [],
  invoiceContacts: [],
});
/** What was worked out from the one is of no help with the other. */
const stores = [JSON.parse(text) as StoreState, JSON.parse(text) as StoreState];
let state = stores[0]!;

/** What the screen keeps while only receipts change. */
const deriveSchedule = remembered((entries: readonly CalendarEntry[]) => {
  upcomingGlance(entries, NOW, 3);
  placeBadges(entries, state.hospitals);
  pressingChanges(entries, NOW);
  const { past } = splitPastCandidates(state.candidates, NOW);
  unacceptedWork(past, state.shifts, NOW);
  shiftsToAssign(state, NOW);
  mileageTotals(state.trips, { from: '2025-12-01', to: '2025-12-31' });
});

/** What shows first, with the counts in the tab bar. */
function deriveTop(): void {
  deriveSchedule(select.selectCalendarEntries(state));
  select.selectOwedBalances(state);
  select.selectSubmittedCents(state);
  select.selectUnmatchedReceipts(state);
}

/** The cards below it, which are drawn once the top is there. */
function deriveRest(): void {
  deriveReimbursement();
  select.selectOverdueInvoices(state, TODAY);
  const newest = select.selectUnmatchedReceipts(state).slice(0, 3);
  for (const receipt of newest) oneTapMatch(receipt, select.selectMatchContext(state));
  select.selectRunLabels(state);
  nextWithoutShifts(state, TODAY);
  select.selectOwedCurrencyNotes(state);
}

/** The rows that show until the user asks for more: those with pay to ask for first. */
function deriveReimbursement(): void {
  const records = select.selectReportContext(state);
  const unpaid = selectOverWithOpenPay(state, NOW);
  const toSend = select.selectCloseoutCandidates(state, TODAY);
  const rows = new Set([...unpaid, ...toSend, ...select.selectAwaitingPayment(state)]);
  for (const assignment of [...rows].slice(0, 5)) {
    if (toSend.includes(assignment)) closeoutStanding(assignment, records);
    else unsentCents(assignment.id, records);
    selectPayLeftOpen(state, assignment.id, NOW);
  }
}

function openTop(): void {
  stores.reverse();
  const { allocations } = stores[0]!;
  // New lists, of which nothing is known yet, but for the shares of receipts: each start checks those.
  const parts = Object.entries(stores[0]!).map(([key, part]) => [
    key,
    Array.isArray(part) ? [...part] : part,
  ]);
  state = { ...Object.fromEntries(parts), allocations };
  deriveTop();
}

function changeReceipt(): void {
  const receipts = [...state.receipts];
  const changed = receipts.length - 100;
  receipts[changed] = { ...receipts[changed]!, notes: 'Changed' };
  state = { ...state, receipts };
  deriveTop();
  deriveRest();
}

const thousand = JSON.stringify(stores[0]!.receipts.slice(0, 1_000));

// In this order: each step goes on from the one before.
printRatios(
  'All that the Today tab derives, against JSON.parse of 1,000 receipts',
  () => JSON.parse(thousand),
  {
    'its top, from scratch': atMost(10, 'the 100 ms it may take', openTop),
    'then the rest of it': atMost(5, 'what may follow once that is drawn', deriveRest),
    'after one changed receipt': atMost(1.6, 'the 16 ms of one frame', changeReceipt),
  },
);
