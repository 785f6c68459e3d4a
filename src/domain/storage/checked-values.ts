import { z } from 'zod';
import type { PersistedStateIssue } from './quarantine';
import { quickCheck } from './quick-check';

/** What is wrong with a value, in the schema library's words; nothing when it is sound. */
export function faultOf(schema: z.ZodType, value: unknown): string | undefined {
  if (quickCheck(schema)(value)) return undefined;
  const { error } = schema.safeParse(value);
  return error && z.prettifyError(error);
}

/**
 * The elements of a stored list that fit all the schemas, exactly as they were stored. The others
 * become issues. Nothing when the value is no list.
 */
export function checkedList(
  key: string,
  value: unknown,
  schemasOf: readonly (() => z.ZodType)[],
  issues: PersistedStateIssue[],
): unknown[] | undefined {
  if (!Array.isArray(value)) {
    issues.push({ key, message: 'Expected an array', value });
    return undefined;
  }
  if (value.length === 0) return value;

  const schemas = schemasOf.map((schemaOf) => schemaOf());
  const checks = schemas.map(quickCheck);
  if (value.every((element) => checks.every((check) => check(element)))) return value;

  return value.filter((element: unknown, index) => {
    for (const schema of schemas) {
      const message = faultOf(schema, element);
      if (message === undefined) continue;
      issues.push({ key, index, message, value: element });
      return false;
    }
    return true;
  });
}
