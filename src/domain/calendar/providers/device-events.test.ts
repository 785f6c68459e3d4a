/*
 * Runs phone rows through deviceSnapshot and compares the calendar events that come out. Event
 * cases change a few fields of one valid night shift, so a difference in the result can be traced
 * to those fields. The last test checks how calendars are named and matched by account.
 */
import { expect, test } from 'vitest';
import { deviceCalendarAccount, deviceCalendarName, deviceSnapshot } from './device-events';

const ROW = {
  id: '7',
  title: 'Nights @ Brindle Point',
  location: 'Tampa, FL',
  notes: ' ',
  startDate: new Date('2026-03-03T23:00:00Z'),
  endDate: new Date('2026-03-04T11:00:00Z'),
  allDay: false,
  availability: 'busy',
  status: 'tentative',
  originalId: null,
  recurrenceRule: null,
};

function events(...rows: object[]) {
  const result = deviceSnapshot(
    '1',
    rows.map((row) => ({ ...ROW, ...row })),
  );
  if (!result.ok) throw new Error(result.error);
  return result.value;
}

test('each occurrence of a repeating event is an event of its own', () => {
  const recurrenceRule = 'FREQ=DAILY';
  // Passed twice below: both rows get the id 7@2026-03-04T23:00:00.000Z, and only the first is
  // kept.
  const next = { startDate: new Date('2026-03-04T23:00:00Z'), recurrenceRule };
  // Has no rule of its own, so its id stays plain; originalId alone ties it to the series.
  const moved = { id: '9', originalId: '7' };
  expect(events({ recurrenceRule }, next, next, moved)).toMatchObject([
    { externalId: '7@2026-03-03T23:00:00.000Z', recurringEventId: '7' },
    { externalId: '7@2026-03-04T23:00:00.000Z', recurringEventId: '7' },
    { externalId: '9', recurringEventId: '7' },
  ]);
});

test('reads what phones store in their own ways', () => {
  const midnight = new Date('2026-03-05T00:00:00Z');
  // Start and end on the same midnight still make one whole day, with the 6th as the exclusive
  // end.
  const wholeDay = { allDay: true, startDate: midnight, endDate: midnight };
  const [whole] = events(wholeDay);
  expect(whole).toMatchObject({ allDay: true, dates: { startDate: '2026-03-05' } });
  expect(whole?.dates?.endDateExclusive).toBe('2026-03-06');

  // An unreadable end falls back to the start, which leaves an event of no length; an unreadable
  // start, as in row 8, drops the row.
  const odd = { title: ' ', endDate: new Date(Number.NaN), status: 'canceled', availability: null };
  expect(events(odd, { id: '8', startDate: 'soon' })).toEqual([
    {
      provider: 'device',
      externalId: '7',
      calendarId: '1',
      title: '(no title)',
      start: '2026-03-03T23:00:00.000Z',
      end: '2026-03-03T23:00:00.000Z',
      allDay: false,
      location: 'Tampa, FL',
      status: 'cancelled',
      availability: 'unknown',
      updated: expect.any(String),
    },
  ]);
  // A row that breaks the schema fails the whole snapshot, unlike one with an unreadable start.
  expect(deviceSnapshot('1', [{ ...ROW, id: '' }])).toEqual({
    ok: false,
    error: 'Device calendar returned an unexpected response (0.id: too_small)',
  });
});

test('an event counts as updated once its content differs', () => {
  const stamp = (change: object) => events(change)[0]?.updated ?? '';
  expect(stamp({})).toBe(stamp({}));
  expect(stamp({ location: 'Tampa' })).not.toBe(stamp({}));
  // The stamp is a hash taken modulo 10^12 milliseconds, and that many after 1970 is this very
  // instant.
  expect(stamp({}) < '2001-09-09T01:46:40.000Z').toBe(true);
});

test('names calendars, and tells which share an account', () => {
  const calendar = { id: '1', title: ' ', name: 'Work ' };
  expect([calendar, { id: '1' }].map(deviceCalendarName)).toEqual(['Work', '1']);
  const account = (name: string) =>
    deviceCalendarAccount({ id: '1', source: { name, type: 'com.google' } });
  expect(account('Ann@clinic.example ')).toEqual(account('ann@clinic.example'));
  expect(account(' ')).toBeUndefined();
});
