import { ShiftEditableFieldSchema, type Shift, type ShiftEditableField } from '../records/shift';
import { sameInstant } from './shift-days';

export function userEditedFieldsOf(
  shift: Pick<Shift, 'userEditedFields'>,
): Set<ShiftEditableField> {
  return new Set(shift.userEditedFields);
}

const sameText = (a = '', b = '') => a.trim() === b.trim();

/** Whether a field is the same in two versions of a shift. */
const UNCHANGED: Readonly<Record<ShiftEditableField, (previous: Shift, next: Shift) => boolean>> = {
  title: (previous, next) => sameText(previous.title, next.title),
  start: (previous, next) => sameInstant(previous.start, next.start),
  end: (previous, next) => sameInstant(previous.end, next.end),
  location: (previous, next) => sameText(previous.location, next.location),
  assignmentId: (previous, next) => previous.assignmentId === next.assignmentId,
  hospitalId: (previous, next) => previous.hospitalId === next.hospitalId,
  // A new type alone is not recorded.
  type: () => true,
};

/**
 * The saved shift with the fields that the user ever changed, which calendar updates then leave
 * alone. A field stays on the list even when it gets its old value back.
 */
export function withUserEdits(previous: Shift | undefined, next: Shift): Shift {
  if (!previous) return next;
  const edited = new Set([...userEditedFieldsOf(previous), ...userEditedFieldsOf(next)]);
  const userEditedFields = ShiftEditableFieldSchema.options.filter(
    (field) => edited.has(field) || !UNCHANGED[field](previous, next),
  );
  return userEditedFields.length === 0
    ? withEditList(previous, next)
    : { ...next, userEditedFields };
}

/**
 * The edit of a calendar shift that changes nothing its event says, such as a note. An edited shift
 * without a list counts as edited in every field, and the calendar's next times would be a conflict
 * that nobody made. Older shifts without one stay as they are.
 */
export function withEditList(previous: Shift, next: Shift): Shift {
  if (next.source === 'manual') return withoutEmptyList(next);
  const isFirstEdit = previous.userEditedAt === undefined && next.userEditedFields === undefined;
  return isFirstEdit ? { ...next, userEditedFields: [] } : next;
}

/** A typed shift has such a list only as long as it is an untouched draft that was brought back. */
function withoutEmptyList(shift: Shift): Shift {
  const { userEditedFields, ...rest } = shift;
  return userEditedFields?.length === 0 ? rest : shift;
}
