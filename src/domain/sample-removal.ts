import { calendarKindOf } from './calendar/providers/calendar-kinds';
import { restEditedAt } from './merging/backup-keys';
import { invoiceEditedAt } from './merging/joined-invoices';
import type { SampleSeed } from './records/sample-seed';
import { TOMBSTONE_COLLECTIONS } from './storage/stored-data';
import { objectOf, recordsOf } from './values/snapshot';
import { textsIn } from './values/texts-in';

/** The collections that sample records lie in. */
export const SAMPLE_COLLECTIONS = [...TOMBSTONE_COLLECTIONS, 'shifts'] as const;
export type SampleCollection = (typeof SAMPLE_COLLECTIONS)[number];

/** The ids of the records to remove, by collection. */
export type SampleRemovalPlan = { [name in SampleCollection]?: string[] };

type Collections = { readonly [name in SampleCollection]?: readonly unknown[] };

type Row = { readonly id: string; readonly [field: string]: unknown };

/** The records that came in between two states of the store. */
export function seededIdsBetween(before: Collections, after: Collections): string[] {
  const rowsOf = (collections: Collections) =>
    SAMPLE_COLLECTIONS.flatMap((collection) => (collections[collection] ?? []).filter(isRow));
  const known = new Set(rowsOf(before).map(({ id }) => id));
  const ids = rowsOf(after).map(({ id }) => id);
  return [...new Set(ids)].filter((id) => !known.has(id));
}

/**
 * Finds the sample records that the user has not made their own: those not edited since they were
 * added, and to which no record that stays refers. What came of accepting a sample offer is one too.
 */
export function sampleRecordsToRemove(
  collections: Collections,
  seed: SampleSeed,
): SampleRemovalPlan {
  const rows = SAMPLE_COLLECTIONS.flatMap((collection) =>
    (collections[collection] ?? [])
      .filter((row) => isRow(row) && row.deletedAt === undefined)
      .map((row) => ({ collection, row: row as Row })),
  );
  const seeded = new Set(seed.ids);
  const addedAt = ({ id, createdAt }: Row): unknown => {
    if (seeded.has(id)) return seed.seededAt;
    return seed.ids.some((sampleId) => id.startsWith(`${sampleId}-`)) ? createdAt : undefined;
  };
  const removable = new Set<string>();
  for (const { collection, row } of rows) {
    const time = addedAt(row);
    const isUntouched = time !== undefined && !editedSince(collection, row, time);
    if (isUntouched || (seed.calendar && isFoundInSample(collection, row))) removable.add(row.id);
  }
  // Where a receipt belongs is no entry of its own, as little as an offer's answer.
  for (const { collection, row } of rows) {
    if (collection !== 'allocations') continue;
    const isBetweenSamples = [row.receiptId, row.shiftId].every((id) => removable.has(String(id)));
    if (isBetweenSamples) removable.add(row.id);
  }

  // What a staying record refers to stays as well, and is then looked through in its turn.
  const staying = rows.filter(({ row }) => !removable.has(row.id));
  for (let next = staying.pop(); next !== undefined; next = staying.pop()) {
    const { id: _own, ...fields } = next.row;
    for (const text of textsIn(fields)) {
      if (removable.delete(text)) staying.push(...rows.filter(({ row }) => row.id === text));
    }
  }

  const plan: SampleRemovalPlan = {};
  for (const { collection, row } of rows) {
    if (removable.has(row.id)) (plan[collection] ??= []).push(row.id);
  }
  return plan;
}

function isRow(value: unknown): value is Row {
  return (
    typeof value === 'object' && value !== null && 'id' in value && typeof value.id === 'string'
  );
}

/**
 * What the sample calendar brought, also after the demo had begun: an event that waited for review,
 * whatever the user decided, and the shift that came of it.
 */
function isFoundInSample(collection: SampleCollection, row: Row): boolean {
  const isOfSample = (source: unknown) => calendarKindOf(source)?.isSample === true;
  if (collection === 'shifts') {
    return isOfSample(row.source) && restEditedAt(collection, row) === undefined;
  }
  return collection === 'candidates' && isOfSample(objectOf(row.event).provider);
}

/**
 * Whether the user has edited what a record itself says, or the invoices of an assignment. To try the
 * app out, they also answer offers, and mark invoices as paid.
 */
function editedSince(collection: SampleCollection, row: Row, time: unknown): boolean {
  const { userEditedAt } = row;
  const isReadable = userEditedAt === undefined || typeof userEditedAt === 'string';
  const edits = [
    isReadable ? restEditedAt(collection, row) : userEditedAt,
    ...recordsOf(row, 'invoices').map(invoiceEditedAt),
  ];
  return edits.some((editedAt) => editedAt !== undefined && isLater(editedAt, time));
}

/** An edit time that can't be read counts as an edit: better to keep too much. */
function isLater(editedAt: unknown, time: unknown): boolean {
  return typeof editedAt !== 'string' || !(Date.parse(editedAt) <= Date.parse(String(time)));
}
