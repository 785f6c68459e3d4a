import type { TimeOff, TimeOffKind } from '../records/time-off';
import { compareText } from '../text/compare-text';

export const TIME_OFF_KIND_LABELS: Readonly<Record<TimeOffKind, string>> = {
  vacation: 'Time off',
  unavailable: 'Unavailable',
};

/** The hours of travel and rest that the user can choose between. */
export const TRAVEL_BUFFER_PRESETS: readonly number[] = [0, 8, 12, 24];

export function sortTimeOff(blocks: readonly TimeOff[]): TimeOff[] {
  return [...blocks].sort((a, b) => compareText(a.from, b.from) || compareText(a.to, b.to));
}
