import type {
  AssignmentSuggestion,
  CalendarAutoAddSettings,
  CalendarConnection,
  CalendarMirror,
  CandidateShift,
  DetectionLearning,
  EventAvailabilityRules,
  ExtractionRule,
  Id,
  IgnorePattern,
  PastShiftNotice,
  ShiftFilterRules,
} from '@/domain';
import {
  DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
  DEFAULT_CALENDAR_VIEW_PREFS,
  DEFAULT_EVENT_AVAILABILITY_RULES,
  DEFAULT_FILTER_RULES,
  EMPTY_DETECTION_LEARNING,
  type AgendaView,
} from '@/domain/calendar';
import { createAvailabilitySlice, type AvailabilitySlice } from './availability';
import { createOffersSlice, type OffersSlice } from './offers';
import type { CreateSlice } from './slice';

/** No calendar connected. */
export const EMPTY_CONNECTION: CalendarConnection = {
  provider: null,
  calendars: [],
  lastSyncAt: null,
  lastError: null,
};

export type CalendarSlice = AvailabilitySlice &
  OffersSlice & {
    calendar: CalendarConnection;
    candidates: CandidateShift[];
    assignmentSuggestions: AssignmentSuggestion[];
    ignorePatterns: IgnorePattern[];
    extractionRules: ExtractionRule[];
    detectionLearning: DetectionLearning;
    filterRules: ShiftFilterRules;
    calendarAutoAdd: CalendarAutoAddSettings;
    availabilityRules: EventAvailabilityRules;
    /** Shifts whose event changed and that the user has not settled yet. */
    changedShiftIds: Id[];
    /** The events of each calendar as last seen, to notice those that vanish. */
    calendarMirror: CalendarMirror[];
    pastShiftNotices: PastShiftNotice[];
    agendaView: AgendaView;
    showIgnoredEntries: boolean;
  };

export const createCalendarSlice: CreateSlice<CalendarSlice> = (set, get) => ({
  ...createAvailabilitySlice(set, get),
  ...createOffersSlice(set, get),
  calendar: EMPTY_CONNECTION,
  candidates: [],
  assignmentSuggestions: [],
  ignorePatterns: [],
  extractionRules: [],
  detectionLearning: EMPTY_DETECTION_LEARNING,
  filterRules: DEFAULT_FILTER_RULES,
  calendarAutoAdd: DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
  availabilityRules: DEFAULT_EVENT_AVAILABILITY_RULES,
  changedShiftIds: [],
  calendarMirror: [],
  pastShiftNotices: [],
  ...DEFAULT_CALENDAR_VIEW_PREFS,
});
