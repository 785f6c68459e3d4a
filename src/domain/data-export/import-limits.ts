import type { z } from 'zod';
import { quickCheck } from '../storage/quick-check';
import { PERSISTED_COLLECTION_SCHEMAS, PERSISTED_SETTING_SCHEMAS } from '../storage/stored-data';
import { listOf, objectOf, type Snapshot } from '../values/snapshot';
import { isTooDeep } from '../values/too-deep';

// What can't be read of a file is kept, with what is wrong with it. A file made for that could hold
// up the app for hours.

const MAX_UNREADABLE = 1000;
/** Many times what any value has that the app writes. */
const MAX_PARTS = 100_000;

/** Whether a file is too deep, or too much of it unreadable, to be looked at any further. */
export function isBeyondReading(file: unknown): boolean {
  if (isTooDeep(file)) return true;
  const { data = file, passthrough } = objectOf(file);
  const state = objectOf(data);
  const carried = objectOf(objectOf(passthrough).records);

  let unreadable = 0;
  const isLast = (schema: z.ZodType, value: unknown) => {
    if (value === undefined || quickCheck(schema)(value)) return false;
    if (hasMoreParts(value, MAX_PARTS)) return true;
    const { error } = schema.safeParse(value);
    if (error) unreadable += 1;
    return unreadable > MAX_UNREADABLE || (error?.issues.length ?? 0) > MAX_UNREADABLE;
  };
  const isLastInLists = (lists: Snapshot) =>
    Object.entries(PERSISTED_COLLECTION_SCHEMAS).some(([key, schemaOf]) =>
      listOf(lists[key]).some((element) => isLast(schemaOf(), element)),
    );
  return (
    [state, objectOf(state.deletedRecords), carried].some(isLastInLists) ||
    Object.entries(PERSISTED_SETTING_SCHEMAS).some(([key, schemaOf]) =>
      isLast(schemaOf(), state[key]),
    )
  );
}

function hasMoreParts(value: unknown, most: number): boolean {
  let parts = 0;
  const isPast = (part: unknown): boolean => {
    parts += 1;
    if (parts > most) return true;
    return typeof part === 'object' && part !== null && Object.values(part).some(isPast);
  };
  return isPast(value);
}
