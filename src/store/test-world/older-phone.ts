/*
 * Plays a phone with an app from before parts by changing the merge rules that all phones share,
 * just while this phone acts. Both overrides run the inherited method inside withoutParts, which
 * empties the shared tables and puts them back afterwards. A pull that calls `at` nests the two,
 * and each level restores what it found.
 */
import { BACKUP_COLLECTIONS } from '@/domain/merging/backup-keys';
import { timeOf } from '@/domain/merging/edit-times';
import { INVOICE } from '@/domain/merging/joined-invoices';
import type { MergeRule } from '@/domain/merging/merge-rule';
import { SETTING_PARTS } from '@/domain/storage/stored-data';
import type { StoreState } from '../state';
import { Phone } from './phone';
import type { Vault } from './vault';

/**
 * A phone whose app knows no parts: it stamps and merges records and settings as wholes, and carries
 * the times of their parts along.
 */
export class OlderPhone extends Phone {
  override at<Result>(time: string, act: (state: StoreState) => Result): Result {
    return withoutParts(() => super.at(time, act));
  }

  override pull(vault: Vault, time: string): void {
    withoutParts(() => super.pull(vault, time));
  }
}

function withoutParts<Result>(act: () => Result): Result {
  const { assignments } = BACKUP_COLLECTIONS;
  const { combine } = assignments;
  const known = [...Object.values(BACKUP_COLLECTIONS), INVOICE].map((rule) => {
    const { parts } = rule;
    return { rule, parts };
  });
  // A copy, since `clear` below empties the map itself.
  const settings = [...SETTING_PARTS];
  for (const { rule } of known) Object.assign(rule, { parts: undefined });
  Object.assign(assignments, { combine: withLaterStatus(combine!) });
  SETTING_PARTS.clear();
  try {
    return act();
  } finally {
    // Runs on a throw too, or the next phone would merge without parts. `act` has to be
    // synchronous.
    for (const { parts, rule } of known) Object.assign(rule, { parts });
    Object.assign(assignments, { combine });
    for (const [setting, parts] of settings) SETTING_PARTS.set(setting, parts);
  }
}

/** An assignment's status has had a time of its own for longer. */
function withLaterStatus(combine: NonNullable<MergeRule['combine']>): typeof combine {
  // With statuses set at 10:00 here and 11:00 there, the other's wins; equal times keep the
  // staying one.
  return (staying, other, rule) => {
    const moved = timeOf(other.statusSetAt) > timeOf(staying.statusSetAt) ? other : staying;
    const { status, statusSetAt } = moved;
    return combine({ ...staying, status, ...(statusSetAt ? { statusSetAt } : {}) }, other, rule);
  };
}
