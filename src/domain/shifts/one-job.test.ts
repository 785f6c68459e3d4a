/*
 * Pins down when compareJobs takes two shifts for one job, perhaps one, or two, and how
 * jobPartners then pairs two lists. Small builders lay shifts on days of March 2026, and the table
 * rows vary their source, times and place. Each row is compared in both orders, and the last test
 * ranks pairs that compete for one partner.
 */
import { expect, it } from 'vitest';
import type { Shift } from '../records/shift';
import { compareJobs, jobPartners, OFFER_DRAFT_SHIFT_NOTE, type Job } from './one-job';
import { allDayShiftOf, shiftOf } from './test-records';

const job = (id: string, from: string, to: string, fields: Partial<Job> = {}): Job =>
  shiftOf(id, `2026-03-${from}`, `2026-03-${to}`, fields as Partial<Shift>);
const day = (fields: Partial<Job> = {}) => job('a', '05 07:00', '05 19:00', fields);
const feed = { source: 'ics', calendarId: 'feed', externalId: 'f1' } as const;
const phone = { source: 'device', calendarId: '1', externalId: '7' } as const;
const alder = { hospitalId: 'alder' };
const elsewhere = <Other extends object>(fields: Other) => ({ ...fields, isElsewhere: true });
/**
 * Counts as untouched only while userEditedAt equals the createdAt of the built shift. The row
 * with a February edit breaks that equality and gets "perhaps".
 */
const draft = {
  ...alder,
  notes: OFFER_DRAFT_SHIFT_NOTE,
  userEditedAt: '2026-01-01T12:00:00.000Z',
};
/**
 * The second date is the first day after the shift: 03-05 to 03-06 is one whole day, which
 * areTogether treats apart, and 03-05 to 03-07 is two.
 */
const wholeDay = (dates: [string, string], fields: Partial<Job> = {}) =>
  allDayShiftOf('b', dates, '-06:00', { ...feed, ...(fields as Partial<Shift>) });

// The rows follow the order of the checks in compareJobs. For the times, 13:00 to 19:00 shares 6
// of 12 hours, and twice 6 is not more than 12, so "two"; from 12:00 it shares 7, so "one". A
// night from 19:00 shares just 5 hours with a whole day, but starts within it.
it.each<[string, Job, Job, string]>([
  // The same event, one calendar, the sample.
  ['one event of a feed that has moved', day(feed), job('b', '09 07:00', '09 19:00', feed), 'one'],
  ['two events of a feed', day(feed), day({ ...feed, externalId: 'f2' }), 'two'],
  [
    'two events of a feed on two phones',
    day(feed),
    day(elsewhere({ ...feed, externalId: '' })),
    'two',
  ],
  ['two events of a phone', day(phone), day({ ...phone, externalId: '8' }), 'two'],
  ['one number on two phones', day(phone), day(elsewhere(phone)), 'one'],
  ['two typed here', day(), day(), 'two'],
  ['one of the sample', day({ ...feed, source: 'demo' }), day(phone), 'two'],
  // Their times.
  ['half of the time', day(alder), job('b', '05 13:00', '05 19:00', { ...feed, ...alder }), 'two'],
  ['more than half', day(alder), job('b', '05 12:00', '05 19:00', { ...feed, ...alder }), 'one'],
  [
    'a night of a whole day',
    job('a', '05 19:00', '06 07:00', alder),
    wholeDay(['2026-03-05', '2026-03-06'], alder),
    'one',
  ],
  [
    'a night after a whole day',
    job('a', '06 00:00', '06 07:00'),
    wholeDay(['2026-03-05', '2026-03-06']),
    'two',
  ],
  ['a shift within several days', day(), wholeDay(['2026-03-05', '2026-03-07']), 'two'],
  // Two calendars, or typed on two phones.
  ['all the same in two calendars', day(phone), day(feed), 'one'],
  ['another title', day(phone), day({ ...feed, title: 'Work' }), 'perhaps'],
  ['another end', day(phone), job('b', '05 07:00', '05 18:00', feed), 'perhaps'],
  ['a location on one side', day(phone), day({ ...feed, location: 'Tower 2' }), 'perhaps'],
  [
    'one location',
    day({ ...phone, ...alder, location: 'T2' }),
    day({ ...feed, hospitalId: 'birch', location: 'T2' }),
    'one',
  ],
  ['two hospitals', day({ ...phone, ...alder }), day({ ...feed, hospitalId: 'birch' }), 'two'],
  ['two towns', day({ location: 'Tampa, FL' }), day({ ...feed, location: 'Ocala, FL' }), 'two'],
  ['typed alike on two phones', day(), day(elsewhere({})), 'one'],
  ['typed differently on two phones', day(), day(elsewhere({ title: 'Work' })), 'perhaps'],
  // Typed, and in a calendar.
  ['typed at its hospital', day({ ...alder, title: 'My day' }), day({ ...feed, ...alder }), 'one'],
  ['typed without a hospital', day(), day({ ...feed, ...alder }), 'perhaps'],
  ['typed at another hospital', day(alder), day({ ...feed, hospitalId: 'birch' }), 'two'],
  [
    'typed, with call beside it',
    day(alder),
    day({ ...feed, ...alder, title: 'Backup call' }),
    'perhaps',
  ],
  [
    'call in both',
    day({ ...alder, title: 'Call' }),
    day({ ...feed, ...alder, type: 'call' }),
    'one',
  ],
  ['a draft that is call', day(draft), day({ ...feed, ...alder, type: 'call' }), 'one'],
  [
    'an edited draft beside call',
    day({ ...draft, userEditedAt: '2026-02-01T12:00:00.000Z' }),
    day({ ...feed, ...alder, type: 'call' }),
    'perhaps',
  ],
])('%s', (_what, a, b, expected) => {
  expect(compareJobs(a, b)).toBe(expected);
  // Swapped, because the answer may not depend on which list a job comes from; areTogether, for
  // one, has a separate clause for a whole day on either side.
  expect(compareJobs(b, a)).toBe(expected);
});

// "later" and "sure" lie 2 hours apart in all, the first typed shift and "sure" 4, so "later"
// wins. The first then takes "perhaps", whose times equal its own but whose rank comes after the
// sure pairs.
it('gives each job one partner, and those that are surely one to each other', () => {
  const typed = [day(alder), job('later', '05 08:00', '05 20:00', alder)];
  const perhaps = day({ ...feed, id: 'perhaps' });
  const sure = job('sure', '05 09:00', '05 21:00', { ...feed, ...alder, externalId: 'f2' });
  const every = () => true;
  expect(jobPartners(typed, [perhaps, sure], every)).toEqual(
    new Map([
      [typed[1], sure],
      [typed[0], perhaps],
    ]),
  );
  // By default a "perhaps" makes no pair, so the first typed shift stays alone once "sure" is
  // taken.
  expect(jobPartners(typed, [perhaps, sure])).toEqual(new Map([[typed[1], sure]]));
});
