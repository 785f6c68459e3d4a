import { expect, test } from 'vitest';
import { mirroredEventOf } from '../calendar-mirror';
import { familiarEvents } from './familiar-events';
import { parseIcsFeed } from './parse-feed';

/** The events of a feed, downloaded where the phone is. */
function downloaded(lines: readonly string[], timeZone = 'America/Denver') {
  const feed = parseIcsFeed(['BEGIN:VCALENDAR', ...lines, 'END:VCALENDAR'].join('\n'), {
    calendarId: 'feed',
    window: { from: '2025-02-01T00:00:00.000Z', to: '2025-06-01T00:00:00.000Z' },
    timeZone,
    fetchedAt: '2025-03-01T12:00:00.000Z',
  });
  if (!feed.ok) throw new Error(feed.error);
  return feed.value;
}
const lastSeenOf = (lines: readonly string[]) => downloaded(lines).events.map(mirroredEventOf);
const event = (uid: string, ...lines: string[]) =>
  ['BEGIN:VEVENT', `UID:${uid}`, 'DURATION:PT12H', ...lines, 'END:VEVENT'].join('\n');

test('events that have new ids at each download stay what they were', () => {
  const feed = (download: number) => [
    event(`${download}-a`, 'SUMMARY:ED', 'DTSTART:20250310T070000Z'),
    event(`${download}-b`, 'SUMMARY:ED', 'DTSTART:20250310T070000Z', 'LOCATION:Duluth'),
    event(`${download}-c`, 'SUMMARY:ICU', 'DTSTART;VALUE=DATE:20250312'),
    event(`${download}-d`, 'DTSTART:20250314T070000Z', 'RRULE:FREQ=DAILY;COUNT=2'),
  ];
  const now = '2025-03-01T12:00:00.000Z';
  const { events } = downloaded(feed(1));
  expect(familiarEvents(downloaded(feed(2)), lastSeenOf(feed(1)), now)).toEqual(events);

  const changed = [event('2-a', 'SUMMARY:ED', 'DTSTART:20250310T080000Z'), ...feed(1).slice(1)];
  const ids = familiarEvents(downloaded(changed), lastSeenOf(feed(1)), now).map(
    ({ externalId }) => externalId,
  );
  expect(ids.slice(0, 2)).toEqual(['2-a', '1-b']);
});

test('after a flight, only the shifts ahead go by the clocks of the new place', () => {
  const feed = (hour: string, zone = '') => [
    event('over', `DTSTART${zone}:20250301T${hour}0000`),
    event('next', `DTSTART${zone}:20250310T${hour}0000`),
  ];
  const startsAfter = (lines: readonly string[], seen: readonly string[]) =>
    familiarEvents(
      downloaded(lines, 'America/New_York'),
      lastSeenOf(seen),
      '2025-03-05T12:00:00.000Z',
    ).map(({ start }) => start.slice(0, 13));
  expect(startsAfter(feed('07'), feed('07'))).toEqual(['2025-03-01T14', '2025-03-10T11']);
  const chicago = ';TZID=America/Chicago';
  expect(startsAfter(feed('08', chicago), feed('07', chicago))).toEqual([
    '2025-03-01T14',
    '2025-03-10T13',
  ]);
});
