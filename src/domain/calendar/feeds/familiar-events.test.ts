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
  const { events } = downloaded(feed(1));
  expect(familiarEvents(downloaded(feed(2)).events, lastSeenOf(feed(1)))).toEqual(events);

  const changed = [event('2-a', 'SUMMARY:ED', 'DTSTART:20250310T080000Z'), ...feed(1).slice(1)];
  const ids = familiarEvents(downloaded(changed).events, lastSeenOf(feed(1))).map(
    ({ externalId }) => externalId,
  );
  expect(ids.slice(0, 2)).toEqual(['2-a', '1-b']);
});

test('so do those whose times have no zone, after a flight or an update of the app', () => {
  const feed = (download: number) => [
    event(`${download}-early`, 'SUMMARY:ED', 'DTSTART:20250310T050000'),
    event(`${download}-late`, 'SUMMARY:ED', 'DTSTART:20250310T070000'),
  ];
  const idsIn = (timeZone: string, seen: ReturnType<typeof lastSeenOf>) =>
    familiarEvents(downloaded(feed(2), timeZone).events, seen).map(({ externalId }) => externalId);
  const seen = lastSeenOf(feed(1));
  expect(idsIn('America/New_York', seen)).toEqual(['1-early', '1-late']);
  const older = seen.map(({ clock: _clock, ...rest }) => rest);
  expect(idsIn('America/Denver', older)).toEqual(['1-early', '1-late']);
});

test('an event whose hours were corrected stays the same where all ids are new', () => {
  const feed = (download: number, hour: string) => [
    event(`${download}-a`, 'SUMMARY:ED', `DTSTART:20250310T${hour}0000`),
    event(`${download}-b`, 'SUMMARY:ED', 'DTSTART:20250312T070000'),
  ];
  const idsOf = (lines: readonly string[]) =>
    familiarEvents(downloaded(lines).events, lastSeenOf(feed(1, '06'))).map(
      ({ externalId }) => externalId,
    );
  expect(idsOf(feed(2, '08'))).toEqual(['1-a', '1-b']);
  // Also where nothing else stayed the same.
  const only = (download: number, ...lines: string[]) => [
    event(`${download}-a`, 'SUMMARY:ED', ...lines),
  ];
  const idAfter = (...lines: string[]) =>
    familiarEvents(
      downloaded(only(2, ...lines)).events,
      lastSeenOf(only(1, 'DTSTART:20250310T070000Z')),
    )[0]?.externalId;
  expect(idAfter('DTSTART:20250310T080000Z')).toBe('1-a');
  expect(idAfter('DTSTART:20250310T070000Z', 'LOCATION:Room 4')).toBe('1-a');
  // It doesn't overlap the former one, or might be either of two.
  expect(idsOf(feed(2, '19'))).toEqual(['2-a', '1-b']);
  const twice = [...feed(2, '08'), event('2-c', 'SUMMARY:ED', 'DTSTART:20250310T090000')];
  expect(idsOf(twice)).toEqual(['2-a', '1-b', '2-c']);
});
