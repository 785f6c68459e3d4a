/*
 * Times the calendar on ten years of shifts: turning its pages, and making the badges of all
 * places. The entries are selected once, before any timing. Each page then narrows them to the
 * grid of its month and derives conflicts, facts, segments and agenda lines from that part.
 */
import { agendaLines } from '@/features/calendar/agenda/agenda-lines';
import { entriesOfGrid, gridSegments, monthFacts } from '@/features/calendar/month/calendar-month';
import { addMonths } from '../src/domain/dates/weeks-and-months';
import { entryConflicts } from '../src/domain/shifts/booking-conflicts';
import { placeBadges } from '../src/domain/shifts/place-badges';
import { selectCalendarEntries } from '../src/store/selectors';
import type { StoreState } from '../src/store/state';
import { atMost, printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const SUNDAY = 0;

const text = JSON.stringify(tenYearStore());
const stored = JSON.parse(text) as StoreState;
const state: StoreState = { ...stored, timeOff: [], travelBufferHours: 12 };
const entries = selectCalendarEntries(state);

/** All that another month needs before it can be drawn. */
function turnPage(month: string): void {
  // Must come first: the steps below take only what falls in the grid, not all ten years.
  const ofGrid = entriesOfGrid(entries, month, SUNDAY);
  entryConflicts(ofGrid, state);
  monthFacts(ofGrid, month, () => 100);
  gridSegments(ofGrid, month, SUNDAY);
  agendaLines('month', ofGrid, month, SUNDAY);
}

const thousand = JSON.stringify(state.receipts.slice(0, 1_000));

printRatios(
  'The calendar with ten years of shifts, against JSON.parse of 1,000 receipts',
  () => JSON.parse(thousand),
  {
    'twelve pages turned': atMost(1.6, 'the 16 ms of one frame', () => {
      // January to December 2024. The limit of 1.6 holds for the twelve pages together, not for
      // each.
      for (let page = 0; page < 12; page += 1) turnPage(addMonths('2024-01-01', page));
    }),
    'colours and codes of all places, once when it opens': () =>
      placeBadges(entries, state.hospitals),
  },
);
