import type { z } from 'zod';
import { isSame } from '@/domain/values/is-same';

type Fields = Readonly<Record<string, unknown>>;

const isGroup = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const namesOf = (...groups: readonly object[]) =>
  new Set(groups.flatMap((group) => Object.keys(group)));

/**
 * Which fields of a form take a new value now that its record has changed: those that still show
 * what the record held before. A list is one field, since its rows have no names.
 */
export function followRecord(
  before: object,
  now: object,
  shown: object,
  path = '',
): [name: string, value: unknown][] {
  return [...namesOf(before, now)].flatMap((name): [string, unknown][] => {
    const [old, next, current] = [before, now, shown].map((group) => Reflect.get(group, name));
    if (isSame(old, next)) return [];
    if (isGroup(old) && isGroup(next) && isGroup(current)) {
      return followRecord(old, next, current, `${path}${name}.`);
    }
    return isSame(old, current) ? [[path + name, next]] : [];
  });
}

/**
 * What the user changed, as the record keeps it: the fields of `output` that the form would not
 * have given for the record itself. One that was emptied is there, and undefined.
 */
export function changedFields<Values extends object, Output extends object>(
  schema: z.ZodType<Output, Values>,
  record: Values,
  shown: Values,
  output: Output,
): Partial<Output> {
  const before = schema.safeParse(record);
  const isChanged = (name: string) =>
    before.success
      ? !isSame(Reflect.get(before.data, name), Reflect.get(output, name))
      : // The record breaks a rule of the form, so only the fields themselves can be compared.
        !(name in shown) || !isSame(Reflect.get(record, name), Reflect.get(shown, name));

  const names = namesOf(output, before.data ?? {});
  return Object.fromEntries(
    [...names].filter(isChanged).map((name) => [name, Reflect.get(output, name)]),
  ) as Partial<Output>;
}

/** What checks each field of a form by itself. */
export type FieldSchemas = Readonly<Record<string, z.ZodType>>;

/** Whether a field would be stored as it is, however it is written: "1,5" and "1.50". */
export function saysTheSame(field: z.ZodType, stored: unknown, shown: unknown): boolean {
  if (isSame(stored, shown)) return true;
  const [before, now] = [field.safeParse(stored), field.safeParse(shown)];
  return before.success && now.success && isSame(before.data, now.data);
}

/** What the user changed in those of the fields that hold something valid, as the record keeps it. */
export function validChanges(fields: FieldSchemas, record: Fields, shown: Fields): Fields {
  const changed = Object.entries(fields).flatMap(([name, field]): [string, unknown][] => {
    const { success, data } = field.safeParse(shown[name]);
    return success && !saysTheSame(field, record[name], shown[name]) ? [[name, data]] : [];
  });
  return Object.fromEntries(changed);
}
