import { create } from 'zustand';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { nowIso } from '@/platform/clock';

const KEPT = 10;

/** What became of one fetched event. */
type TracedEvent = {
  readonly externalId: string;
  readonly title: string;
  readonly start: string;
  readonly calendarId: string;
  readonly verdict: 'existing-shift' | 'known-candidate' | 'candidate' | 'rejected';
  readonly score: number;
  readonly reasons: readonly string[];
};

/** One sync run, for looking at detection by hand. */
export type CalendarSyncTrace = {
  readonly id: string;
  readonly startedAt: string;
  /** That of the source connected first. */
  readonly provider: CalendarProviderId | null;
  readonly calendarIds: readonly string[];
  readonly range: { readonly from: string; readonly to: string };
  readonly durationMs: number;
  readonly fetched: number;
  readonly newCandidates: number;
  readonly updatedShifts: number;
  readonly notices: number;
  readonly events: readonly TracedEvent[];
  readonly error?: string;
};

type CalendarDebug = {
  /** The newest first, as the notes. */
  readonly traces: readonly CalendarSyncTrace[];
  readonly notes: readonly { readonly at: string; readonly message: string }[];
  record(trace: CalendarSyncTrace): void;
  note(message: string): void;
  clear(): void;
};

/** What the last syncs did. It is never stored and never leaves the phone. */
export const useCalendarDebug = create<CalendarDebug>((set) => ({
  traces: [],
  notes: [],
  record: (trace) => set(({ traces }) => ({ traces: [trace, ...traces].slice(0, KEPT) })),
  note: (message) =>
    set(({ notes }) => ({ notes: [{ at: nowIso(), message }, ...notes].slice(0, KEPT) })),
  clear: () => set({ traces: [], notes: [] }),
}));

/** Adds a note under the name of who writes it, such as "google". */
export function noteCalendar(source: string, message: string): void {
  useCalendarDebug.getState().note(`${source}: ${message}`);
}
