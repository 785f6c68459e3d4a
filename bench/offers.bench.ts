/*
 * Times the two costs of judging an offer against ten years of records: building the history of
 * expenses, and evaluating the offer again while its form is filled in. The history is built once
 * up front for the typing step, which therefore measures only the evaluation and the search for
 * conflicts. No step has a budget, so the ratios are only printed.
 */
import { buildExpenseHistory } from '../src/domain/offers/expense-history';
import { offerConflicts } from '../src/domain/offers/offer-conflicts';
import { evaluateOffer } from '../src/domain/offers/offer-evaluation';
import type { OfferInput } from '../src/domain/records/offer';
import type { BookingContext } from '../src/domain/shifts/booking-conflicts';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const TODAY = '2025-12-30';
const state = tenYearStore();
// The shifts of the offer's days are of no known hospital, so that each may be one of it.
const shifts = state.shifts.map((shift) =>
  shift.start.startsWith('2025-03')
    ? { ...shift, assignmentId: undefined, hospitalId: undefined }
    : shift,
);
/**
 * `shifts` has to follow the spread of `state` to replace its list. The history below is built
 * from the unaltered `state`.
 */
const context: BookingContext = { ...state, shifts, timeOff: [], travelBufferHours: 12 };
const history = buildExpenseHistory(state, TODAY);

let offer: OfferInput & { id: string } = {
  id: 'draft',
  facility: 'North Clinic',
  rateCents: 20_000,
  unit: 'hour',
  startDate: '2025-03-01',
  endDate: '2025-03-14',
  shiftCount: 7,
  shiftHours: 12,
  shiftStartTime: '07:00',
  covered: { travel: false, lodging: false, rentalCar: false, malpractice: true },
  travelMode: 'fly',
};

/** As each letter that is typed into the form of an offer. */
function typeLetter(): void {
  // The name grows by a letter with each call, so no round evaluates an offer that an earlier one
  // has seen.
  offer = { ...offer, facility: `${offer.facility}a` };
  evaluateOffer(offer, history);
  offerConflicts(offer, context);
}

const thousand = JSON.stringify(state.receipts.slice(0, 1_000));

printRatios(
  'Offers, against JSON.parse of 1,000 receipts (1.6 × is one frame)',
  () => JSON.parse(thousand),
  {
    'what ten years of being away have cost': () => buildExpenseHistory(state, TODAY),
    'an offer as it is typed': typeLetter,
  },
);
