import { BACKUP_COLLECTION_KEYS } from '@/domain/merging/backup-keys';
import { merchantRuleIdentity } from '@/domain/merging/merge-rules';
import { movedReferences } from '@/domain/merging/moved-references';
import { withLearnedPlace } from '@/domain/places/stored-facility';
import type { Hospital } from '@/domain/records/hospital';
import { withFittingTitle } from '@/domain/shifts/shift-titles';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { listOf, type SnapshotRecord } from '@/domain/values/snapshot';
import type { Timestamp } from '@/domain/values/timestamp';
import type { StoreState } from '../state';
import { edited, without, withReplaced } from './records';

/** What names a hospital besides its shifts, whose titles may do so as well. */
const NAMING_HOSPITALS = [
  ...BACKUP_COLLECTION_KEYS.filter((key) => key !== 'hospitals' && key !== 'shifts'),
  'assignmentSuggestions',
  'drivePlaces',
];

/** The lists that hold one entry for each hospital, by what they tell apart besides. */
const ONE_FOR_EACH: Readonly<Record<string, (entry: SnapshotRecord) => unknown>> = {
  drivePlaces: ({ hospitalId }) => hospitalId,
  merchantRuleCandidates: merchantRuleIdentity,
  merchantRules: merchantRuleIdentity,
};

/**
 * The change that removes a hospital which was entered twice, and gives all that names it to the
 * other entry. That learns at most where the hospital lies.
 */
export function withHospitalsUnited(
  state: StoreState,
  second: Hospital,
  stayingId: Id,
  now: Timestamp,
): Partial<StoreState> {
  const { hospitals, shifts } = state;
  const staying = findById(hospitals, stayingId)!;
  const placed = withLearnedPlace(staying, second);
  const moved = movedReferences({ ...state }, new Map([[second.id, stayingId]]), NAMING_HOSPITALS);
  for (const [key, identityOf] of Object.entries(ONE_FOR_EACH)) {
    const after = moved[key] as readonly SnapshotRecord[] | undefined;
    if (!after) continue;
    // What the staying entry has of its own goes before what comes to it.
    const before = new Set(listOf(Reflect.get(state, key)));
    const known = new Set(after.filter((entry) => before.has(entry)).map(identityOf));
    moved[key] = after.filter((entry) => before.has(entry) || !known.has(identityOf(entry)));
  }
  return {
    ...moved,
    hospitals: withReplaced(
      without(hospitals, second.id),
      placed === staying ? [] : [edited(placed, now)],
    ),
    shifts: shifts.map((shift) => {
      if (shift.hospitalId !== second.id) return shift;
      return withFittingTitle(shift, { ...shift, hospitalId: stayingId, updatedAt: now }, state);
    }),
  };
}
