/*
 * Holds the calendar connection, the rules for finding shifts and the view settings, and joins
 * them with six smaller slices into one. Sync results enter through applySyncResult, which merges
 * shifts, receipts, suggestions and the connection in a single write. Changes to the filter and
 * availability rules pass through withFullListing, because events turned down under the old rules
 * may be admitted by the new ones. Changes to the connection pass through withConnection. Actions
 * that build on earlier state use the updater form of set, so they start from what is stored at
 * that moment.
 */
import { answerAutoAddOffer } from '@/domain/calendar/auto-add';
import { DEFAULT_FILTER_RULES } from '@/domain/calendar/default-filter-rules';
import { CALENDAR_KINDS, calendarKindOf } from '@/domain/calendar/providers/calendar-kinds';
import { suggestionsBeside } from '@/domain/calendar/review/assignment-suggestions';
import { applySyncPatch } from '@/domain/calendar/sync-patch';
import type { SyncPatch } from '@/domain/calendar/sync-records';
import { withoutNewsOf } from '@/domain/notifications/inbox';
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import type { CalendarConnection } from '@/domain/records/calendar-connection';
import { DEFAULT_CALENDAR_VIEW_PREFS, type AgendaView } from '@/domain/records/calendar-view';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { Shift } from '@/domain/records/shift';
import {
  DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
  DEFAULT_EVENT_AVAILABILITY_RULES,
  type CalendarAutoAddSettings,
  type EventAvailabilityRules,
  type ShiftFilterRules,
} from '@/domain/records/shift-filter';
import { findById } from '@/domain/values/find-by-id';
import { nowIso } from '@/platform/clock';
import { withConnection } from '../edits/connection';
import { withFullListing } from '../edits/detection-rules';
import type { CreateSlice } from '../slice';
import {
  createAssignmentSuggestionsSlice,
  type AssignmentSuggestionsSlice,
} from './calendar/assignment-suggestions';
import {
  createAutoAddedShiftsSlice,
  type AutoAddedShiftsSlice,
} from './calendar/auto-added-shifts';
import { createAvailabilitySlice, type AvailabilitySlice } from './calendar/availability';
import { createCalendarChangesSlice, type CalendarChangesSlice } from './calendar/calendar-changes';
import { createOffersSlice, type OffersSlice } from './calendar/offers';
import { createShiftReviewSlice, type ShiftReviewSlice } from './calendar/shift-review';
import { reclassified } from './receipts/receipt-rules';
import { withoutSharesOf } from './receipts/split-receipts';

/** No calendar connected. */
export const EMPTY_CONNECTION: CalendarConnection = {
  provider: null,
  calendars: [],
  lastSyncAt: null,
  lastError: null,
};

export type CalendarSlice = AvailabilitySlice &
  OffersSlice &
  ShiftReviewSlice &
  AssignmentSuggestionsSlice &
  CalendarChangesSlice &
  AutoAddedShiftsSlice & {
    calendar: CalendarConnection;
    filterRules: ShiftFilterRules;
    calendarAutoAdd: CalendarAutoAddSettings;
    availabilityRules: EventAvailabilityRules;
    agendaView: AgendaView;
    showIgnoredEntries: boolean;
    /** Takes over what a sync found, and the connection as the sync leaves it, in one step. */
    applySyncResult(result: SyncPatch, calendar: CalendarConnection): void;
    setCalendarConnection(connection: Partial<CalendarConnection>): void;
    /** Takes away all that the sample calendar found, also what has become a shift. */
    removeSampleFindings(): void;
    /** Reads a calendar, or no longer. */
    toggleCalendar(calendarId: string): void;
    setFilterRules(rules: Partial<ShiftFilterRules>): void;
    /** What the first steps ask for: it gives way to what the user set on another phone. */
    presetFilterRules(rules: Partial<ShiftFilterRules>): void;
    setAvailabilityRules(rules: Partial<EventAvailabilityRules>): void;
    setCalendarAutoAdd(enabled: boolean): void;
    answerAutoAddOffer(answer: 'accepted' | 'declined'): void;
    setAgendaView(view: AgendaView): void;
    toggleShowIgnoredEntries(): void;
  };

export const createCalendarSlice: CreateSlice<CalendarSlice> = (set, get) => ({
  ...createAvailabilitySlice(set, get),
  ...createOffersSlice(set, get),
  ...createShiftReviewSlice(set, get),
  ...createAssignmentSuggestionsSlice(set, get),
  ...createCalendarChangesSlice(set, get),
  ...createAutoAddedShiftsSlice(set, get),
  calendar: EMPTY_CONNECTION,
  filterRules: DEFAULT_FILTER_RULES,
  calendarAutoAdd: DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
  availabilityRules: DEFAULT_EVENT_AVAILABILITY_RULES,
  ...DEFAULT_CALENDAR_VIEW_PREFS,

  applySyncResult: (result, calendar) =>
    set((state) => {
      // The patch is applied to the state inside the updater, so edits made while the sync was
      // running are part of what it merges into.
      const synced = applySyncPatch(state, result);
      // Finds the shifts that now belong to another hospital or assignment. New shifts have no
      // earlier record and are left out, and a shift that is still the same object is passed over
      // without comparing. A shift going from assignment A to B counts; one with just a new title
      // does not.
      const moved = synced.shifts.filter((shift) => {
        const before = findById(state.shifts, shift.id);
        return before && before !== shift && !isSamePlace(before, shift);
      });
      const movedIds = moved.map(({ id }) => id);
      const { assignmentSuggestions = [] } = synced;
      // The order of the spreads matters: later keys replace earlier ones. Receipts are classified
      // against the merged state, so they follow the new assignment of a moved shift, and the
      // suggestions are checked against the stored assignments last.
      return {
        ...synced,
        ...reclassified({ ...state, ...synced }, movedIds, nowIso()),
        assignmentSuggestions: suggestionsBeside(state.assignments, assignmentSuggestions),
        calendar,
      };
    }),

  // Fields that are not given keep their present values, so a caller can pass the provider and
  // calendars without losing lastSyncAt.
  setCalendarConnection: (connection) =>
    set((state) => withConnection(state, { ...state.calendar, ...connection })),

  removeSampleFindings: () =>
    set((state) => {
      // Candidates and suggestions both carry their event, so one test serves for both lists.
      const isOwn = ({ event }: CandidateShift | AssignmentSuggestion) =>
        !CALENDAR_KINDS[event.provider].isSample;
      // Shifts name their origin in source, which need not be a calendar. A source without a
      // calendar kind gives undefined here and so counts as not from the sample.
      const sampleIds = new Set(
        state.shifts.filter(({ source }) => calendarKindOf(source)?.isSample).map(({ id }) => id),
      );
      // Titles and ids are collected from the candidates before the lists are filtered below, as
      // the ignore patterns and the inbox are cleaned by them.
      const samples = state.candidates.filter((found) => !isOwn(found));
      const sampleTitles = new Set(samples.map(({ event }) => event.title));
      // News can concern a shift or a candidate, so the inbox needs both sets of ids, while
      // receipts and shift lists go by sampleIds alone.
      const gone = new Set([...sampleIds, ...samples.map(({ id }) => id)]);
      // Everything is computed from the same earlier state and written at once, so no list ever
      // points at a sample shift that has already gone. Receipts lose their shares of these shifts
      // but are not removed.
      return {
        ...withoutSharesOf(state, sampleIds, nowIso()),
        // The next sample begins on its own first day, with shifts of the same ids.
        calendarMirror: state.calendarMirror.filter(
          ({ provider }) => !CALENDAR_KINDS[provider].isSample,
        ),
        changedShiftIds: state.changedShiftIds.filter((id) => !sampleIds.has(id)),
        pastShiftNotices: state.pastShiftNotices.filter(({ shiftId }) => !sampleIds.has(shiftId)),
        candidates: state.candidates.filter(isOwn),
        notificationInbox: withoutNewsOf(state.notificationInbox, gone),
        // What was ignored of this sample would be missing from the next one.
        ignorePatterns: state.ignorePatterns.filter(
          ({ title }) => title === undefined || !sampleTitles.has(title),
        ),
        assignmentSuggestions: state.assignmentSuggestions.filter(isOwn),
        // Not only marked as deleted: whoever tries the sample again is to find them again.
        shifts: state.shifts.filter(({ id }) => !sampleIds.has(id)),
      };
    }),

  toggleCalendar: (calendarId) =>
    set((state) => {
      const { calendar, filterRules } = state;
      const calendars = calendar.calendars.map((each) =>
        each.id === calendarId ? { ...each, selected: !each.selected } : each,
      );
      // Built anew from the whole list instead of adding or removing one id, so the rules cannot
      // drift from the selected flags. With a and b listed and both selected this is ['a', 'b'],
      // whichever was chosen first; with none selected it is empty.
      const calendarIds = calendars.filter(({ selected }) => selected).map(({ id }) => id);
      // The rules are written directly and not through withFullListing, since a choice of
      // calendars does not change which events are admitted.
      return {
        ...withConnection(state, { ...calendar, calendars }),
        filterRules: { ...filterRules, calendarIds },
      };
    }),

  // Merges one level deep: a list such as includeKeywords replaces the stored list as a whole and
  // is not added to it.
  setFilterRules: (rules) =>
    set((state) => withFullListing(state, { filterRules: { ...state.filterRules, ...rules } })),

  presetFilterRules: (rules) =>
    set((state) =>
      withFullListing(state, {
        filterRules: { ...state.filterRules, ...rules },
        // Keeps the store from stamping the change. The very same stamps would pass for none.
        settingStamps: { ...state.settingStamps },
      }),
    ),

  setAvailabilityRules: (rules) =>
    set((state) =>
      withFullListing(state, { availabilityRules: { ...state.availabilityRules, ...rules } }),
    ),

  // Changes the switch alone; the other auto-add settings stay.
  setCalendarAutoAdd: (enabled) =>
    set(({ calendarAutoAdd }) => ({ calendarAutoAdd: { ...calendarAutoAdd, enabled } })),

  answerAutoAddOffer: (answer) =>
    set(({ calendarAutoAdd }) => ({
      calendarAutoAdd: answerAutoAddOffer(calendarAutoAdd, answer),
    })),

  setAgendaView: (agendaView) => set({ agendaView }),
  toggleShowIgnoredEntries: () =>
    set(({ showIgnoredEntries }) => ({ showIgnoredEntries: !showIgnoredEntries })),
});

/**
 * Two shifts without a hospital or assignment count as being in the same place, since undefined
 * equals undefined. Gaining or losing an assignment counts as a move.
 */
function isSamePlace(a: Shift, b: Shift): boolean {
  return a.hospitalId === b.hospitalId && a.assignmentId === b.assignmentId;
}
