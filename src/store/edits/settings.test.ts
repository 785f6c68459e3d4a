/*
 * Checks which calls of the settings actions count as edits, by the stamps they leave. The clock
 * stands still unless a test moves it, so the expected times are exact.
 */
import { expect, test } from 'vitest';
import { LATER, NOW, setClock, startFresh, state } from '../test-store';

startFresh();

test('a setting is stamped when it changes, and keeps what the change leaves out', () => {
  const before = state().taxOptions;
  state().setTaxOptions({ mealMethod: before.mealMethod });
  // Both calls hand back what is already set, so no stamp may appear.
  state().setGlobalRules(state().globalRules);
  expect(state().settingStamps).toEqual({});

  state().setTaxOptions({ mealMethod: 'per_diem' });
  state().answerTaxHomeQuestion('returns_home', 'yes');
  expect(state().taxOptions).toMatchObject({ ...before, mealMethod: 'per_diem' });
  // Two edits in the same moment still have an order.
  expect(state().settingStamps).toEqual({
    taxOptions: NOW,
    taxHomeRecord: '2026-03-02T16:00:00.001Z',
  });
});

test('sharing the availability profile is no edit of it', () => {
  state().setAvailabilityProfile({ willingStates: ['TX'] });
  // With the clock moved on, an edit stamp wrongly renewed by sharing would read LATER instead of
  // NOW.
  setClock(LATER);
  state().setAvailabilityProfile({ visibility: 'anonymous', publishedAt: LATER });
  expect(state().availabilityProfile).toMatchObject({ editedAt: NOW, publishedAt: LATER });
  state().markProfileUnpublished();
  expect(state().availabilityProfile).not.toHaveProperty('publishedAt');
});
