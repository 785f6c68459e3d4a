import type { z } from 'zod';

/** One thing that keeps a form from being saved, in words for the user. */
export type FormIssue = {
  /** The top-level field it belongs to; empty when it belongs to none. */
  readonly field: string;
  readonly message: string;
};

/** What the schema finds wrong with the values, in its own order. */
export function formIssues(schema: z.ZodType, values: unknown): FormIssue[] {
  const issues = schema.safeParse(values).error?.issues ?? [];
  return issues.map(({ path, message }) => ({ field: String(path[0] ?? ''), message }));
}
