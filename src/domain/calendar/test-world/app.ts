import type { CalendarEvent } from '../../records/calendar-event';
import type { SnapshotCalendar, SyncWindow } from '../../records/calendar-mirror';
import type { Hospital } from '../../records/hospital';
import { CALENDAR_POLICY } from '../policy';
import { reconcileConnected } from '../reconcile-calendar';
import { applySyncPatch, type SyncedCollections } from '../sync-patch';
import { contextAt, EVERY_EVENT_IS_A_SHIFT, stateOf } from './records';

/** What the calendars answer at one time. */
export type Answers = {
  readonly now: string;
  readonly window: SyncWindow;
  readonly events: readonly CalendarEvent[];
  /** The calendars that were read to their end, and those that told only what changed. */
  readonly complete: readonly SnapshotCalendar[];
  readonly partial: readonly SnapshotCalendar[];
  /** All calendars that the user reads. */
  readonly connected: readonly SnapshotCalendar[];
  /** Those that the user has entered. */
  readonly hospitals: readonly Hospital[];
};

/** Where a history keeps its shifts, and what takes over what the calendars say. */
export interface App {
  readonly stored: SyncedCollections;
  /** Whether a calendar needs to tell only what changed. */
  hasCursor(calendar: SnapshotCalendar): boolean;
  /** May let the user act before the answers come. Gives what was stored when they came. */
  sync(answers: Answers, act: () => void): Promise<SyncedCollections>;
}

/** The engine alone. */
export class EngineApp implements App {
  readonly stored: SyncedCollections = {
    candidates: [],
    shifts: [],
    changedShiftIds: [],
    calendarMirror: [],
    pastShiftNotices: [],
    assignmentSuggestions: [],
  };

  hasCursor(): boolean {
    return true;
  }

  async sync(answers: Answers): Promise<SyncedCollections> {
    const { now, window, events, complete, connected, hospitals } = answers;
    const before = { ...this.stored };
    const calendarIds = connected.map(({ calendarId }) => calendarId);
    const state = stateOf({
      rules: { ...CALENDAR_POLICY.detection.defaultRules, calendarIds },
      shifts: before.shifts,
      candidates: before.candidates,
      assignmentSuggestions: before.assignmentSuggestions,
      mirror: before.calendarMirror,
      hospitals,
      snapshot: { window, calendars: [...complete] },
    });
    const context = contextAt(now);
    const patch = reconcileConnected(events, state, connected, context, EVERY_EVENT_IS_A_SHIFT);
    Object.assign(this.stored, applySyncPatch(before, patch));
    return before;
  }
}
