import { ShiftEditableFieldSchema, type Shift, type SourceConflict } from '../../records/shift';
import { retimes, SOURCE_FIELDS, withSourceDates } from './source-fields';

/** Settles what the user and the calendar disagree about: with the user's values or with its. */
export function resolveSourceConflicts(
  shift: Shift,
  choice: 'mine' | 'calendar',
  now: string,
): Shift {
  if (shift.sourceState !== 'changed') return shift;
  const { sourceConflicts = [], ...rest } = shift;
  const settled: Shift = { ...rest, sourceState: 'active', updatedAt: now };
  if (choice === 'mine') return withOwnFields(settled, sourceConflicts);

  const fields: ReadonlySet<string> = new Set(sourceConflicts.map(({ field }) => field));
  const taken = retimes(fields) ? withSourceDates(settled, undefined) : { ...settled };
  taken.userEditedAt = now;
  taken.userEditedFields = [...(shift.userEditedFields ?? SOURCE_FIELDS)].filter(
    (field) => !fields.has(field),
  );
  for (const { field, calendar } of sourceConflicts) {
    if (calendar !== null) taken[field] = calendar;
    else if (field === 'location') delete taken.location;
  }
  return taken;
}

/** A time that was only kept because the other one was edited is now the user's choice too. */
function withOwnFields(shift: Shift, conflicts: readonly SourceConflict[]): Shift {
  const { userEditedFields } = shift;
  const kept = conflicts.filter(({ field }) => userEditedFields?.includes(field) === false);
  if (userEditedFields === undefined || kept.length === 0) return shift;
  const own = new Set([...userEditedFields, ...kept.map(({ field }) => field)]);
  return {
    ...shift,
    userEditedFields: ShiftEditableFieldSchema.options.filter((field) => own.has(field)),
  };
}
