import { readBackupPayloadState } from '@/domain/backup/backup-payload';
import { toBackupState } from '@/domain/backup/backup-state';
import { rememberBackups } from '@/domain/backup/seen-backups';
import { reconcileConnected } from '@/domain/calendar/reconcile-calendar';
import { heldCalendars } from '@/domain/calendar/review/held-calendars';
import { EVERY_EVENT_IS_A_SHIFT } from '@/domain/calendar/test-world/records';
import { mergeSnapshots } from '@/domain/merging/merge-snapshots';
import { syncMergeSnapshots } from '@/domain/merging/sync-merge';
import type { CalendarSyncCursor } from '@/domain/records/calendar-connection';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import type { SnapshotCalendar } from '@/domain/records/calendar-mirror';
import { mergePersistedSnapshot } from '@/domain/storage/merge-persisted-snapshot';
import { hashText } from '@/domain/values/hash-text';
import type { Snapshot } from '@/domain/values/snapshot';
import { stableJson } from '@/domain/values/stable-json';
import { minting } from '../edits/records';
import { applyRevertibly } from '../edits/revert';
import { applyBackupMerge } from '../merges/apply-merge';
import type { StoreState } from '../state';
import { initialState, useStore } from '../store';
import { storedText } from '../stored-text';
import { setClock } from '../test-store';
import type { Vault } from './vault';

type Reading = { readonly cursor?: CalendarSyncCursor; readonly isPartial?: boolean };

/** A phone of a test. All of them share the one store, which is theirs in turn. */
export class Phone {
  private own: StoreState = initialState;
  /** Whether the vault still held a backup that this phone knew when it last looked. */
  private isBackedUp = false;

  get state(): StoreState {
    return this.own;
  }

  /** What the user does on this phone at that time, as its clock has it. */
  at<Result>(time: string, act: (state: StoreState) => Result): Result {
    setClock(time);
    useStore.setState(this.own, true);
    const result = act(useStore.getState());
    this.own = useStore.getState();
    return result;
  }

  /** Lets the user change something with an "Undo", and gives that. */
  revertibly(change: () => void): () => void {
    return applyRevertibly(change);
  }

  /** Ends the app and opens it again. */
  restart(time: string): void {
    setClock(time);
    const { state: stored } = JSON.parse(new TextDecoder().decode(storedText(this.own)));
    this.own = mergePersistedSnapshot(stored, initialState, time).state;
  }

  /** With a cursor, a calendar tells only what changed. */
  get cursor(): CalendarSyncCursor | undefined {
    return this.own.calendar.calendars[0]?.cursor;
  }

  /**
   * Reads a calendar to its end, or what it tells as changed. Every event may be a shift, and the
   * user believes that whatever is gone is gone.
   */
  read(
    time: string,
    calendar: SnapshotCalendar,
    events: readonly CalendarEvent[],
    reading: Reading = {},
  ): void {
    this.readAll(time, [calendar], events, reading);
  }

  /** Reads several calendars at once. */
  readAll(
    time: string,
    calendars: readonly SnapshotCalendar[],
    events: readonly CalendarEvent[],
    { cursor, isPartial = false }: Reading = {},
  ): void {
    this.at(time, (store) => {
      const { assignments, calendarMirror: mirror, candidates, filterRules, shifts } = store;
      const window = { from: '2026-02-01T00:00:00.000Z', to: '2027-06-01T00:00:00.000Z' };
      const patch = reconcileConnected(
        events,
        {
          assignments,
          candidates,
          ignorePatterns: store.ignorePatterns,
          mirror,
          rules: { ...filterRules, calendarIds: calendars.map(({ calendarId }) => calendarId) },
          shifts,
          snapshot: { window, calendars: isPartial ? [] : [...calendars] },
        },
        calendars,
        minting(),
        EVERY_EVENT_IS_A_SHIFT,
      );
      const [{ provider }] = calendars as [SnapshotCalendar];
      const read = calendars.map(({ calendarId: id }) => ({
        id,
        name: id,
        selected: true,
        ...(cursor && { cursor }),
      }));
      store.applySyncResult(patch, { ...store.calendar, provider, calendars: read });
    });
    if (heldCalendars(this.own.calendarMirror).length === 0) return;
    for (const calendar of calendars) {
      this.at(time, (store) => store.releaseCalendarHold(calendar, 'apply'));
    }
    if (!isPartial) this.readAll(time, calendars, events, { cursor });
  }

  backup(): Snapshot {
    return JSON.parse(JSON.stringify(toBackupState({ ...this.own })));
  }

  sync(time: string, backup: Snapshot): void {
    this.merge(time, backup, (own, incoming) => syncMergeSnapshots(own, incoming));
  }

  restore(time: string, backup: Snapshot): void {
    this.merge(time, backup, (own, incoming) => mergeSnapshots(own, incoming).state);
  }

  /** Merges what other phones have put into the vault. */
  pull(vault: Vault, time: string): void {
    const { syncedBackupIds = [] } = this.own.cloudBackup;
    this.isBackedUp = vault.holds(syncedBackupIds);
    const unseen = vault.unseenBy(syncedBackupIds);
    if (unseen.length === 0) return;
    const read = unseen.map(({ state }) => readBackupPayloadState({ state }));
    const others = read.reduce<Snapshot>((all, { state }) => syncMergeSnapshots(all, state), {});
    const issues = read.flatMap((backup) => backup.issues);
    this.at(time, (store) => {
      applyBackupMerge((own) => syncMergeSnapshots(own, others), { issues });
      const ids = unseen.map(({ id }) => id);
      store.setCloudBackup({ syncedBackupIds: rememberBackups(syncedBackupIds, ids) });
    });
  }

  /**
   * Puts into the vault what is news to other phones, and what it no longer holds of this one; tells
   * whether anything is news.
   */
  push(vault: Vault, time: string): boolean {
    const { lastSyncFingerprint, syncedBackupIds = [] } = this.own.cloudBackup;
    const state = this.backup();
    const fingerprint = hashText(stableJson(state));
    const isNews = fingerprint !== lastSyncFingerprint;
    if (this.isBackedUp && !isNews) return false;
    const { id } = vault.add(state);
    this.at(time, (store) =>
      store.setCloudBackup({
        lastSyncFingerprint: fingerprint,
        syncedBackupIds: rememberBackups(syncedBackupIds, [id]),
      }),
    );
    return isNews;
  }

  private merge(
    time: string,
    backup: Snapshot,
    merge: (own: Snapshot, incoming: Snapshot) => Snapshot,
  ): void {
    const { issues, state } = readBackupPayloadState({ state: backup });
    this.at(time, () => applyBackupMerge((own) => merge(own, state), { issues }));
  }
}
