/*
 * Checks that detection takes the selected calendars of every connected source, even where the
 * saved rules name just one.
 */
import { expect, test } from 'vitest';
import { detectionContextOf } from './detection-context';
import { startFresh, state } from './test-store';

startFresh();

test('events count in whichever source the user reads their calendar', () => {
  const source = (provider: 'google' | 'ics', id: string) => ({
    provider,
    calendars: [
      { id, name: id, selected: true },
      { id: `${id}, switched off`, name: id, selected: false },
    ],
    lastSyncAt: null,
    lastError: null,
  });
  state().setCalendarConnection({
    ...source('google', 'work'),
    connections: [source('ics', 'feed')],
  });
  // The rules leave out 'feed', which must still be found; the calendars switched off must not.
  state().setFilterRules({ calendarIds: ['work'] });
  expect(detectionContextOf(state()).rules.calendarIds).toEqual(['work', 'feed']);
});
