/*
 * Pins the exact sentences for past shifts that the calendar changed or cancelled. Every case
 * starts from one recorded day shift and overlays only what differs. Cases that pass no zone count
 * on the tests running on Chicago time.
 */
import { expect, it } from 'vitest';
import type { PastShiftCalendarValues, PastShiftNotice } from '@/domain/records/past-shift-notice';
import { pastNoticeText } from './past-notice-text';

// Chicago, before its clocks change on March 8.
const at = (local: string) => new Date(`${local}:00-06:00`).toISOString();

const record = { title: 'ED', start: at('2026-03-03T07:00'), end: at('2026-03-03T19:00') };

/**
 * Puts the calendar's differences over the record and the notice's over the defaults. No-break
 * spaces become underscores, so that the expected texts show where a line must not break.
 */
function text(
  notice: Partial<PastShiftNotice>,
  calendar: Partial<PastShiftCalendarValues> = {},
  zone?: string,
) {
  const told: PastShiftNotice = {
    id: 'notice',
    shiftId: 'shift',
    change: 'changed',
    fields: ['start', 'end'],
    calendar: { ...record, ...calendar },
    record,
    raisedAt: record.end,
    ...notice,
  };
  return pastNoticeText(told, 'Mercy', zone).replaceAll('\u00a0', '_');
}

// The default fields still list start and end, yet no new times may appear.
it('says that an event is gone, whatever else changed', () => {
  expect(text({ change: 'cancelled' })).toBe(
    'Your calendar cancelled a past shift (Mar 3 at Mercy). Your record is unchanged.',
  );
});

// Start and end are both marked as changed in each case, so the times would appear twice if equal
// texts were not merged.
it.each([
  ['the times alone', { end: at('2026-03-03T21:00') }, '7:00_AM_– 9:00_PM'],
  ['no old times for a day more', { end: at('2026-03-04T19:00') }, '7:00_AM_– 7:00_PM_+1'],
  [
    'another day with its date',
    { start: at('2026-03-04T07:00'), end: at('2026-03-04T19:00') },
    'Wed, Mar 4, 7:00_AM_– 7:00_PM',
  ],
  [
    'whole days without times',
    { dates: { startDate: '2026-03-03', endDateExclusive: '2026-03-05' } },
    'Mar 3 – Mar 4, 2026',
  ],
])('tells of a move once, and gives %s', (_, calendar, times) => {
  expect(text({}, calendar)).toBe(
    `Your calendar changed a past shift (Mar 3 at Mercy): now ${times}. Your record is unchanged.`,
  );
});

// 9:00 in Chicago is 7:00 in Los Angeles, so the hospital's time leads and the local one follows.
it('goes by the clock of the hospital, and names it', () => {
  const calendar = { start: at('2026-03-03T09:00'), end: at('2026-03-03T21:00') };
  expect(text({}, calendar, 'America/Los_Angeles')).toContain(
    'now 7:00_AM_– 7:00_PM Pacific time (9:00_AM_here).',
  );
});

it('lists what else changed', () => {
  expect(text({ fields: ['title', 'location'] }, { title: 'Clinic' })).toContain(
    'now titled “Clinic”, with no location.',
  );
});
