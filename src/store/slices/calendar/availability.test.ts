/*
 * Checks time off and the travel buffer through the store's own actions, with the clock set by
 * hand.
 */
import { expect, test } from 'vitest';
import { LATER, NOW, setClock, startFresh, state } from '../../test-store';

startFresh();

test('time off is saved and removed like every record', () => {
  const block = { kind: 'vacation', from: '2026-05-01', to: '2026-05-07' } as const;
  const id = state().saveTimeOff(block);
  expect(id).toMatch(/^off_/);
  setClock(LATER);
  state().saveTimeOff({ ...block, id, to: '2026-05-08' });
  expect(state().timeOff).toMatchObject([
    { id, to: '2026-05-08', createdAt: NOW, updatedAt: LATER, userEditedAt: LATER },
  ]);
  // The block leaves the list, and its id stays under `deletedRecords`.
  state().deleteTimeOff(id);
  expect(state()).toMatchObject({ timeOff: [], deletedRecords: { timeOff: [{ id }] } });
});

test('the travel buffer takes whole hours up to three days, and is stamped when it changes', () => {
  // The first four fail the schema and leave the buffer as it was; 12 is the only one that passes,
  // so the buffer ends at 12.
  for (const hours of [73, 2.5, -1, Number.NaN, 12]) state().setTravelBufferHours(hours);
  expect(state()).toMatchObject({ travelBufferHours: 12, settingStamps: {} });
  state().setTravelBufferHours(0);
  expect(state()).toMatchObject({
    travelBufferHours: 0,
    settingStamps: { travelBufferHours: NOW },
  });
});
