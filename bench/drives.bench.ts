/*
 * Times the review of drives and the deriving of route rules. One drive is made up for each shift
 * of the ten-year store, and most of what the review needs follows from those drives:
 * confirmations, then rules, then choices about the rules.
 */
import { driveReview } from '../src/domain/drives/drive-review';
import { deriveRouteRules } from '../src/domain/drives/routes';
import type { DetectedDrive, DriveConfirmation, DrivePlace } from '../src/domain/records/drive';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const { assignments, hospitals, shifts, receipts } = tenYearStore();

const HOME = { lat: 46.78, lng: -92.1 };
const MINUTE_MS = 60_000;

const places = hospitals.map(({ id, name }, i): DrivePlace => ({
  hospitalId: id,
  coordinates: { lat: 46 + i / 10, lng: -92 },
  label: name,
}));

/** To work for every other shift, and somewhere else in between. */
const drives = shifts.map(({ id, start, hospitalId }, i): DetectedDrive => {
  // Can't fail for a shift whose hospital is in the store, as places has one entry for each
  // hospital.
  const place = places.find((each) => each.hospitalId === hospitalId)!;
  // For a shift at 07:00 the drive lasts from 06:10 to 06:40.
  const end = Date.parse(start) - 20 * MINUTE_MS;
  return {
    id: `drive_${id}`,
    start: new Date(end - 30 * MINUTE_MS).toISOString(),
    end: new Date(end).toISOString(),
    from: HOME,
    to: i % 2 ? place.coordinates : { lat: 44 + (i % 40) / 20, lng: -93 },
    miles: 12.3,
  };
});

/**
 * Odd drives go to work and count as business, even ones as personal. Those after the first 2,400
 * stay unconfirmed.
 */
const confirmations = drives.slice(0, 2_400).map(({ id, start }, i): DriveConfirmation => ({
  driveId: id,
  classification: i % 2 ? 'business' : 'personal',
  confirmedAt: start,
}));

const rules = deriveRouteRules(drives, confirmations);
const choices = rules.map(({ routeKey }, i) => ({ routeKey, enabled: i % 2 > 0, decidedAt: '' }));

/** As the screen finds the records after a sync, which may have changed the shifts. */
function review(): void {
  // New lists with the same records: a result remembered for the old lists can't be reused. The
  // last two rules go without a choice.
  const synced = { assignments: [...assignments], shifts: [...shifts], places };
  driveReview(drives, rules, { ...synced, confirmations, choices: choices.slice(0, -2) });
}

const thousand = JSON.stringify(receipts.slice(0, 1_000));

printRatios(
  'Ten years of drives, against JSON.parse of 1,000 receipts (1.6 × is the 16 ms of one frame)',
  () => JSON.parse(thousand),
  {
    'the review of 2,500 drives': review,
    'the rules of their routes': () => deriveRouteRules([...drives], confirmations),
  },
);
