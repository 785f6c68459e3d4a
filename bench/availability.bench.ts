/*
 * Times two steps of an availability profile: filling it in from ten years of records, and
 * projecting what others see of it. Both read the same sources, booking with its 100 days off
 * included. The projection starts from the profile that was filled in once beforehand.
 */
import { prefillAvailabilityProfile } from '../src/domain/availability/prefill-profile';
import { publicAvailabilityProfile } from '../src/domain/availability/project-profile';
import type { BookingContext } from '../src/domain/shifts/booking-conflicts';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const state = tenYearStore();
const timeOff = Array.from({ length: 100 }, (_, index) => {
  // Ten entries a year, 2016 to 2025, in months 01 to 09: index 37 gives 2019-02-10.
  const day = `${2016 + Math.floor(index / 10)}-0${1 + (index % 9)}-10`;
  const at = `${day}T12:00:00.000Z`;
  return {
    id: `off_${index}`,
    createdAt: at,
    updatedAt: at,
    kind: 'vacation',
    from: day,
    to: day,
  } as const;
});
const booking: BookingContext = { ...state, timeOff, travelBufferHours: 0 };
const sources = { credentials: [], booking, today: '2025-09-01' };
const profile = {
  ...prefillAvailabilityProfile({ ...state, ...sources }),
  openRanges: [{ from: '2025-01-01', to: '2026-12-31' }],
};

let cents = 20_000;

/** As each key that is typed into the profile. */
function typeRate(): void {
  // A new rate on every call, so no run repeats the profile of the one before.
  cents += 1;
  publicAvailabilityProfile({ ...profile, minRate: { cents, unit: 'hour' } }, sources);
}

const thousand = JSON.stringify(state.receipts.slice(0, 1_000));

printRatios(
  'What recruiters see, against JSON.parse of 1,000 receipts (1.6 × is one frame)',
  () => JSON.parse(thousand),
  {
    'the preview as a profile is typed': typeRate,
    'the first profile': () => prefillAvailabilityProfile({ ...state, ...sources }),
  },
);
