/*
 * Times shiftsToAutoAttach for an assignment that spans 2024, with JSON.parse of receipts as the
 * yardstick. The ten-year store supplies two lists of shifts: as stored, and with those of 2024
 * set loose. Each timed run passes one of them.
 */
import { shiftsToAutoAttach } from '../src/domain/assignments/assignment-shifts';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const state = tenYearStore();
const [hospital] = state.hospitals;
const isIn2024 = ({ start }: { start: string }) => start.startsWith('2024');
/**
 * Shifts of other years stay the same objects. One of 2024 is copied, so state.shifts keeps its
 * links.
 */
const loose = state.shifts.map((shift) =>
  isIn2024(shift) ? { ...shift, assignmentId: undefined, hospitalId: undefined } : shift,
);

/** Each save has a list of hospitals of its own, so that nothing is known from the last one. */
const join = (shifts: typeof loose) => () =>
  shiftsToAutoAttach(
    shifts,
    { startDate: '2024-01-01', endDate: '2024-12-31', hospitalId: hospital!.id },
    [...state.hospitals],
  );

const thousand = JSON.stringify(state.receipts.slice(0, 1_000));

printRatios(
  'A new assignment of a year, against JSON.parse of 1,000 receipts (1.6 × is one frame)',
  () => JSON.parse(thousand),
  {
    'that takes in no shift': join(state.shifts),
    [`that takes in ${loose.filter(isIn2024).length} shifts`]: join(loose),
  },
);
