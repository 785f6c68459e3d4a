import type { ShiftFilterRules } from '../records/shift-filter';

/**
 * The filter rules that a new user starts with. They stand apart from the calendar policy, which
 * takes a while to load: of all its parts, the app's start needs only these.
 */
// prettier-ignore
export const DEFAULT_FILTER_RULES: ShiftFilterRules = {
  includeKeywords: [
    'shift', 'er', 'ed', 'emergency', 'locum', 'locums', 'hospital', 'attending', 'nights',
    'night shift', 'day shift', 'swing', 'on call', 'call', 'moonlight', 'trauma', 'oncall',
    'moonlighting', 'hospitalist', 'nocturnist', 'icu', 'clinic', 'urgent care', 'rounds',
    'coverage', 'shifts', 'working',
  ],
  excludeKeywords: [
    'birthday', 'dinner', 'lunch', 'dentist', 'appointment', 'appt', 'cme', 'conference', 'flight',
    'travel', 'vacation', 'pto', 'school', 'kids', 'gym', 'party', 'wedding', 'webinar',
    'open shift',
  ],
  calendarIds: [],
  locationKeywords: ['hospital', 'medical center', 'health', 'clinic'],
  minDurationHours: 4,
  maxDurationHours: 72,
};

/** What earlier versions started with. Nobody chose those rules either, so they stay as they were. */
// prettier-ignore
export const FORMER_FILTER_RULES: ShiftFilterRules = {
  includeKeywords: [
    'shift', 'er', 'ed', 'emergency', 'locum', 'locums', 'hospital', 'attending', 'nights',
    'night shift', 'day shift', 'swing', 'on call', 'call', 'moonlight', 'trauma',
  ],
  excludeKeywords: [
    'birthday', 'dinner', 'lunch', 'dentist', 'appointment', 'appt', 'cme', 'conference', 'flight',
    'travel', 'vacation', 'pto', 'school', 'kids', 'gym', 'party', 'wedding', 'webinar',
  ],
  calendarIds: [],
  locationKeywords: ['hospital', 'medical center', 'regional', 'health', 'clinic'],
  minDurationHours: 4,
  maxDurationHours: 26,
};
