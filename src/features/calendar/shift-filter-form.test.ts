/*
 * Checks how number fields typed as text are read, and when the shift filter form compares its two
 * hour limits.
 */
import { expect, it } from 'vitest';
import { formIssues } from '@/ui/forms/form-issues';
import { numberText } from '@/ui/forms/number-text';
import { shiftFilterFormSchema } from './shift-filter-form';

const hours = numberText({ min: 0, max: 72, blank: 24 }, 'No');
/**
 * No `blank` here, so a field with only a space fails, while an empty `hours` field reads as 24.
 */
const minutes = numberText({ min: 0, max: 1440, integer: true }, 'No');

it.each([
  [hours, '', 24],
  [hours, ' 8 ', 8],
  [hours, '7,5', 7.5],
  [hours, '1e1', 10],
  [hours, '72', 72],
  [hours, '72.5', undefined],
  [hours, '-1', undefined],
  [hours, '0x10', undefined],
  [hours, '8 h', undefined],
  [minutes, '90.5', undefined],
  [minutes, ' ', undefined],
])('reads a number (%#): %j', (schema, text, value) => {
  // A failed parse carries no data, so undefined in the table means the text is refused.
  expect(schema.safeParse(text).data).toBe(value);
});

it('compares the hours only when both can be read', () => {
  const filter = (minDurationHours: string, maxDurationHours: string) =>
    formIssues(shiftFilterFormSchema, {
      includeKeywords: [],
      excludeKeywords: [],
      locationKeywords: [],
      minDurationHours,
      maxDurationHours,
      skipFreeEvents: false,
    });
  expect(filter('', '')).toEqual([]);
  expect(filter('12', '8')).toEqual([
    { field: 'maxDurationHours', message: 'The shortest shift must be between 0 and 8 hours.' },
  ]);
  // 80 is also more than 8, but it breaks its own range of 0 to 72 first, so the comparison adds
  // no second issue.
  expect(filter('80', '8')).toEqual([
    { field: 'minDurationHours', message: 'Enter hours between 0 and 72.' },
  ]);
});
