/*
 * Stands in for a backup server in memory: it numbers each state it is given, drops the oldest
 * beyond a fixed count, and finds what a phone hasn't seen by handing its ids to the app's own
 * rule.
 */
import { unseenBackups } from '@/domain/backup/seen-backups';
import { BACKUP_VERSIONS_KEPT } from '@/domain/server/backup-vault';
import type { Snapshot } from '@/domain/values/snapshot';

export type VaultBackup = { readonly id: string; readonly state: Snapshot };

/** Keeps the newest backups of all phones, as the app's server does. */
export class Vault {
  private backups: VaultBackup[] = [];
  private made = 0;

  get newest(): VaultBackup | undefined {
    return this.backups.at(-1);
  }

  unseenBy(seenIds: readonly string[]): VaultBackup[] {
    const listed = this.backups.map(({ id }) => ({
      id,
      createdAt: id,
      formatVersion: 1,
      sizeBytes: 1,
    }));
    // Only ids come back from the rule, so the backups are filtered by them and keep their order,
    // oldest first.
    const unseen = new Set(unseenBackups(listed, seenIds).map(({ id }) => id));
    return this.backups.filter(({ id }) => unseen.has(id));
  }

  /** Whether any of these backups is still there. */
  holds(ids: readonly string[]): boolean {
    return this.backups.some(({ id }) => ids.includes(id));
  }

  add(state: Snapshot): VaultBackup {
    this.made += 1;
    // The padding makes ids sort as text in the order they were made: "000009" comes before
    // "000010". The count goes on when old backups drop out, so no id is used twice.
    const backup = { id: String(this.made).padStart(6, '0'), state };
    this.backups = [...this.backups, backup].slice(-BACKUP_VERSIONS_KEPT);
    return backup;
  }
}
