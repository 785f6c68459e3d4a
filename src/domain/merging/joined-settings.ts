import { objectOf, recordsOf, withMembers, type Snapshot } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import { joinedLists } from './joined-records';

// As with records, a setting that was edited last must not take along what was added inside it on
// another phone.

/** Joins the photos of each kind of evidence, less those that the user removed on either side. */
export function joinedTaxHomeRecords(staying: unknown, other: unknown): unknown {
  const evidence = joinedMembers(
    objectOf(staying).evidence,
    objectOf(other).evidence,
    (item = {}, otherItem = {}) => {
      const removed = new Set([...listedIn(item), ...listedIn(otherItem)]);
      const attachments = joinedLists(
        recordsOf(objectOf(item), 'attachments'),
        recordsOf(objectOf(otherItem), 'attachments'),
        {
          isRemoved: ({ id }) => removed.has(id),
          join: (photo) => photo,
          orderOf: ({ addedAt, id }) => `${String(addedAt)} ${String(id)}`,
        },
      );
      return withMembers(objectOf(item), {
        attachments,
        ...(removed.size > 0 && { removedIds: [...removed].sort() }),
      });
    },
  );
  return withMembers(objectOf(staying), { evidence });
}

function listedIn(item: unknown): unknown[] {
  const { removedIds } = objectOf(item);
  return Array.isArray(removedIds) ? removedIds : [];
}

/** Of what two phones have learned, that of more lessons. */
export function joinedLearning(staying: unknown, other: unknown): unknown {
  const stepsOf = (learning: unknown) => Number(objectOf(learning).steps ?? 0);
  const order = stepsOf(staying) - stepsOf(other);
  return order > 0 || (order === 0 && stableJson(staying) >= stableJson(other)) ? staying : other;
}

/** The members of both objects. Nothing where neither side has any. */
function joinedMembers(
  staying: unknown,
  other: unknown,
  join: (member: unknown, other: unknown) => unknown,
): Snapshot | undefined {
  if (staying === undefined && other === undefined) return undefined;
  const [own, added] = [objectOf(staying), objectOf(other)];
  const names = new Set([...Object.keys(own), ...Object.keys(added)]);
  return Object.fromEntries([...names].map((name) => [name, join(own[name], added[name])]));
}
