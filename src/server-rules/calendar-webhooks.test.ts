/*
 * Checks that malformed calendar notifications become empty entries or an empty batch instead of
 * an error.
 */
import { expect, test } from 'vitest';
import { GraphNotificationBatchSchema } from './calendar-webhooks';

test('an odd notification loses none of the others', () => {
  const value = [7, { subscriptionId: 's1', clientState: '' }];
  expect(GraphNotificationBatchSchema.parse({ value })).toEqual({
    value: [{}, { subscriptionId: 's1' }],
  });
  // The first fails inside the object, the second as the object itself.
  for (const odd of [{ value: 'x' }, null]) {
    expect(GraphNotificationBatchSchema.parse(odd)).toEqual({ value: [] });
  }
});
