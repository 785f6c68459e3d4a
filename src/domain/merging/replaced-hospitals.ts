import { differentPlaces, hospitalPlace } from '../places/city-and-state';
import type { Hospital } from '../records/hospital';
import { foldText } from '../text/fold-text';
import { appendTo } from '../values/append-to';
import { isSame } from '../values/is-same';
import { isDeleted, recordsOf, type Snapshot, type SnapshotRecord } from '../values/snapshot';
import { BACKUP_COLLECTION_KEYS } from './backup-keys';
import { justAfter } from './edit-times';
import { changedSinceMade, mergeHospitals } from './merge-rules';
import { movedReferences, type NewIds } from './moved-references';
import { isSyncDeleted, syncDeletionsOf } from './sync-deletions';
import { tombstone } from './tombstones';

/**
 * This phone's data, less the hospitals that the other side brings under the same names. The first
 * steps on a new phone ask for them, and a restore then brings them again, with all that is known of
 * them. What refers to such a hospital goes over to the one that comes in.
 */
export function withoutReplacedHospitals(own: Snapshot, incoming: Snapshot): Snapshot {
  const newIds = replacedHospitals(own, incoming);
  if (newIds.size === 0) return own;
  const hospitals = recordsOf(own, 'hospitals').map((hospital) =>
    newIds.has(hospital.id)
      ? tombstone(hospital, justAfter(hospital.userEditedAt)!, mergeHospitals)
      : hospital,
  );
  const others = BACKUP_COLLECTION_KEYS.filter((key) => key !== 'hospitals');
  return { ...own, ...movedReferences(own, newIds, others), hospitals };
}

/** The hospitals that nobody has changed since they were made here, with the ids of the others. */
function replacedHospitals(own: Snapshot, incoming: Snapshot): NewIds {
  const known = recordsOf(own, 'hospitals');
  const untouched = known.filter((hospital) => changedSinceMade(hospital) === 0);
  const newIds = new Map<unknown, unknown>();
  if (untouched.length === 0) return newIds;

  const billed = new Set(
    recordsOf(own, 'assignments')
      .filter((assignment) => recordsOf(assignment, 'invoices').length > 0)
      .map(({ hospitalId }) => hospitalId),
  );
  const deletions = syncDeletionsOf(own);
  const knownIds = new Set(known.map(({ id }) => id));
  const arriving = new Map<string, SnapshotRecord[]>();
  for (const hospital of recordsOf(incoming, 'hospitals')) {
    if (!isDeleted(hospital)) appendTo(arriving, nameOf(hospital), hospital);
  }
  for (const hospital of untouched) {
    // Of two that come in, nobody can tell which one it is.
    const [namesake, another] = arriving.get(nameOf(hospital)) ?? [];
    const isNew =
      namesake !== undefined &&
      another === undefined &&
      !knownIds.has(namesake.id) &&
      !isSyncDeleted(deletions, 'hospitals', namesake);
    if (isNew && !contradicts(hospital, namesake, billed.has(hospital.id))) {
      newIds.set(hospital.id, namesake.id);
    }
  }
  return newIds;
}

/** What the first steps don't ask for, and by which work is priced, billed and dated. */
const TERMS = ['agency', 'pay', 'submissionMethod', 'timeZone'];

/**
 * Whether a hospital may be another one, or has terms that would be lost. Who was billed for work
 * there stays its payer, so new terms don't come to it either.
 */
function contradicts(hospital: SnapshotRecord, other: SnapshotRecord, isBilled: boolean): boolean {
  const [own, theirs] = [placeOf(hospital), placeOf(other)];
  return (
    differentPlaces(own, theirs) ||
    Object.keys(own).some((part) => !(part in theirs)) ||
    TERMS.some(
      (field) =>
        (isBilled || hospital[field] !== undefined) && !isSame(hospital[field], other[field]),
    )
  );
}

function nameOf({ name }: SnapshotRecord): string {
  return foldText(String(name)).trim();
}

/** What a snapshot holds was checked against the schemas. */
function placeOf(hospital: SnapshotRecord) {
  return hospitalPlace(hospital as Hospital);
}
