/*
 * Lets a test play several phones in one process, with backups carrying data between them. Each
 * phone keeps its own state and puts it into the shared store only while it acts, then takes the
 * result back. Reading a calendar, syncing and restoring all go through that one path, while a
 * restart works on the kept state directly. A backup taken from one phone can be handed to another
 * to sync or restore.
 */
import { readBackupPayloadState } from '@/domain/backup/backup-payload';
import { toBackupState } from '@/domain/backup/backup-state';
import { mergeSnapshots } from '@/domain/backup/merge-snapshots';
import { syncMergeSnapshots } from '@/domain/backup/sync-merge';
import { reconcileConnected } from '@/domain/calendar/reconcile-calendar';
import { EVERY_EVENT_IS_A_SHIFT } from '@/domain/calendar/test-world/records';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import type { SnapshotCalendar } from '@/domain/records/calendar-mirror';
import { mergePersistedSnapshot } from '@/domain/storage/merge-persisted-snapshot';
import type { Snapshot } from '@/domain/storage/snapshot';
import { applyMerge } from './apply-merge';
import { minting } from './edits/records';
import type { StoreState } from './state';
import { initialState, useStore } from './store';
import { storedText } from './stored-text';
import { setClock } from './test-store';

/** A phone of a test. All of them share the one store, which is theirs in turn. */
export class Phone {
  private own: StoreState = initialState;

  get state(): StoreState {
    return this.own;
  }

  /** What the user does on this phone at that time, as its clock has it. */
  at<Result>(time: string, act: (state: StoreState) => Result): Result {
    setClock(time);
    // Replaces the whole state instead of merging into it, or fields of the phone that acted
    // before would remain.
    useStore.setState(this.own, true);
    const result = act(useStore.getState());
    // Read as soon as `act` returns, so `act` has to make its changes synchronously: what it
    // changes after an await is not kept for this phone. If it throws, this phone keeps its
    // earlier state.
    this.own = useStore.getState();
    return result;
  }

  /** Ends the app and opens it again. */
  restart(time: string): void {
    setClock(time);
    // Goes through the stored text and back, so what that text leaves out is lost here as well.
    const { state: stored } = JSON.parse(new TextDecoder().decode(storedText(this.own)));
    this.own = mergePersistedSnapshot(stored, initialState, time).state;
  }

  /** Reads calendars to their end. Every event may be a shift. */
  read(time: string, calendar: SnapshotCalendar, events: readonly CalendarEvent[]): void {
    this.at(time, (store) => {
      const { assignments, calendarMirror: mirror, candidates, filterRules, shifts } = store;
      // The window is fixed, whatever `time` is, so events for a test belong between February and
      // the end of May 2026.
      const window = { from: '2026-02-01T00:00:00.000Z', to: '2026-06-01T00:00:00.000Z' };
      const patch = reconcileConnected(
        events,
        {
          assignments,
          candidates,
          ignorePatterns: store.ignorePatterns,
          mirror,
          rules: { ...filterRules, calendarIds: [calendar.calendarId] },
          shifts,
          snapshot: { window, calendars: [calendar] },
        },
        [calendar],
        minting(),
        EVERY_EVENT_IS_A_SHIFT,
      );
      store.applySyncResult(patch, store.calendar);
    });
  }

  backup(): Snapshot {
    // The trip through JSON gives a copy that shares no objects with this phone, and drops keys
    // whose value is undefined.
    return JSON.parse(JSON.stringify(toBackupState({ ...this.own })));
  }

  sync(time: string, backup: Snapshot): void {
    // Differs from `restore` only in the rule that joins the two states.
    this.merge(time, backup, (own, incoming) => syncMergeSnapshots(own, incoming));
  }

  restore(time: string, backup: Snapshot): void {
    this.merge(time, backup, (own, incoming) => mergeSnapshots(own, incoming).state);
  }

  private merge(
    time: string,
    backup: Snapshot,
    merge: (own: Snapshot, incoming: Snapshot) => Snapshot,
  ): void {
    // The backup is read as a payload first, so the merge gets the state that came out of that,
    // and the issues found go along with it.
    const { issues, state } = readBackupPayloadState({ state: backup });
    // `applyMerge` is handed no state, so it has to run inside `at`, while the store holds this
    // phone's.
    this.at(time, () => applyMerge((own) => merge(own, state), { issues }));
  }
}
