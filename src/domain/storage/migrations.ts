import { withAllDayDates } from '../shifts/shift-days';
import { isSnapshotRecord, type Snapshot, type SnapshotRecord } from '../values/snapshot';

/** The version of the stored form that this app writes. */
export const PERSISTED_STORE_VERSION = 4;

type Migration = {
  /** States stored by versions below this one need the change. */
  readonly below: number;
  readonly change: (stored: Snapshot) => Snapshot;
};

const MIGRATIONS: readonly Migration[] = [
  // Whoever had signed in had also gone through the first steps.
  { below: 2, change: (stored) => ({ ...stored, onboarded: Boolean(stored.session) }) },
  { below: 4, change: withCandidateDates },
];

/**
 * Brings a stored state to today's form. It runs before anything is checked, so whatever doesn't
 * look as expected passes unchanged.
 */
export function migratePersistedStore(stored: unknown, version: number): unknown {
  if (stored !== undefined && stored !== null && !isSnapshotRecord(stored)) return stored;
  return MIGRATIONS.filter(({ below }) => version < below).reduce<Snapshot>(
    (state, { change }) => change(state),
    { ...stored },
  );
}

function withCandidateDates(stored: Snapshot): Snapshot {
  const migrated = withDatesIn(stored);
  const { deletedRecords } = stored;
  return isSnapshotRecord(deletedRecords)
    ? { ...migrated, deletedRecords: withDatesIn(deletedRecords) }
    : migrated;
}

function withDatesIn(lists: Snapshot): Snapshot {
  const { candidates } = lists;
  return Array.isArray(candidates)
    ? { ...lists, candidates: candidates.map(withEventDates) }
    : lists;
}

function withEventDates(candidate: unknown): unknown {
  if (!isSnapshotRecord(candidate) || !isSnapshotRecord(candidate.event)) return candidate;
  const { event } = candidate;
  return isAllDay(event) ? { ...candidate, event: withAllDayDates(event) } : candidate;
}

function isAllDay(
  event: SnapshotRecord,
): event is SnapshotRecord & { allDay: true; start: string; end: string } {
  return event.allDay === true && typeof event.start === 'string' && typeof event.end === 'string';
}
