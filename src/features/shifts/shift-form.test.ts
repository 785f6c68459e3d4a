/*
 * Checks the defaults and rules of the shift form: the length of a new shift, the order of its
 * times, and what becomes of emptied fields.
 */
import { expect, test } from 'vitest';
import { formIssues } from '@/ui/forms/form-issues';
import { shiftFormDefaults, shiftFormSchema } from './shift-form';

/**
 * Twelve hours after 13:00 is 01:00 on the next day, in UTC.
 */
const start = new Date('2026-03-02T13:00:00.000Z');
const fresh = shiftFormDefaults(undefined, start);

test('a new shift lasts twelve hours, and none ends before it starts', () => {
  expect(fresh.end).toBe('2026-03-03T01:00:00.000Z');
  expect(formIssues(shiftFormSchema, fresh)).toEqual([]);
  // The same instant, written with another offset.
  expect(formIssues(shiftFormSchema, { ...fresh, end: '2026-03-02T07:00:00-06:00' })).toEqual([
    { field: 'end', message: 'End must be after start to save.' },
  ]);
});

test('what was emptied is there to clear the stored value', () => {
  const form = { ...fresh, title: ' ED ', location: ' ', assignmentId: undefined };
  const saved = shiftFormSchema.parse(form);
  expect(saved.title).toBe('ED');
  for (const field of ['location', 'assignmentId'] as const) {
    // Reading a missing key would give undefined too; toHaveProperty also asks that the key is
    // there.
    expect(saved).toHaveProperty(field, undefined);
  }
});
