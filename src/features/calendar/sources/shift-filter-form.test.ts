/*
 * Runs pairs of hour texts through the filter form's schema and checks which field gets which
 * message.
 */
import { expect, it } from 'vitest';
import { formIssues } from '@/ui/forms/form-issues';
import { shiftFilterFormSchema } from './shift-filter-form';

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
  // Blank hours are valid: the schema reads them as 0 and 24.
  expect(filter('', '')).toEqual([]);
  // Each value is within 0 to 72, so the pair is compared, and the issue lands on the maximum.
  expect(filter('12', '8')).toEqual([
    { field: 'maxDurationHours', message: 'The shortest shift must be between 0 and 8 hours.' },
  ]);
  // 80 is over 72, so only that field is reported, although 80 is also more than 8.
  expect(filter('80', '8')).toEqual([
    { field: 'minDurationHours', message: 'Enter hours between 0 and 72.' },
  ]);
});
