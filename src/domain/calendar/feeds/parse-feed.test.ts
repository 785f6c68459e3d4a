/*
 * Pins down what `parseIcsFeed` makes of whole feeds, first in the styles of several calendar
 * programs, then rule by rule. `event` and `calendar` wrap lines into a feed, `parse` reads it
 * with `OPTIONS` and throws if that fails, and `inShort` and `times` boil the events down to short
 * texts to compare. Expected lists are in the order in which the parser gives events, which is not
 * always that of time. The clocks in Chicago change on March 9, 2025, inside the window, so 7 AM
 * there is 13:00 UTC before that day and 12:00 after it.
 */
import { expect, test } from 'vitest';
import type { Result } from '../../values/result';
import { parseIcsFeed, type IcsFeed, type IcsParseOptions } from './parse-feed';

/**
 * The end of the window is 12:00 UTC on April 15; tests of other seasons must bring a window of
 * their own.
 */
const OPTIONS: IcsParseOptions = {
  calendarId: 'feed',
  window: { from: '2025-02-15T12:00:00.000Z', to: '2025-04-15T12:00:00.000Z' },
  timeZone: 'America/Chicago',
  fetchedAt: '2025-03-01T12:00:00.000Z',
};

/**
 * Lines end in CR LF, as iCalendar has it. The empty last entry gives the final line its end too.
 */
const calendar = (...lines: string[]) =>
  ['BEGIN:VCALENDAR', 'VERSION:2.0', ...lines, 'END:VCALENDAR', ''].join('\r\n');
const event = (...lines: string[]) => ['BEGIN:VEVENT', ...lines, 'END:VEVENT'].join('\r\n');

function feedOf(result: Result<IcsFeed>): IcsFeed {
  // A refused feed fails the test with its own error code, not with a missing property further on.
  if (!result.ok) throw new Error(result.error);
  return result.value;
}
const parse = (text: string, options: Partial<IcsParseOptions> = {}) =>
  feedOf(parseIcsFeed(text, { ...OPTIONS, ...options }));

/** Events in short: "2025-03-08T01:00Z to 2025-03-08T13:00Z Night". */
const inShort = (feed: IcsFeed) =>
  feed.events.map(({ title, start, end, dates, status }) => {
    // Whole days show their dates, with the end being the first day after. Others show instants
    // without seconds: "2025-03-04T13:00:00.000Z" becomes "2025-03-04T13:00Z".
    const [from, to] = dates
      ? [dates.startDate, dates.endDateExclusive]
      : [start, end].map((time) => time.replace(/:00.000Z$/, 'Z'));
    return `${from} to ${to} ${title}${status === 'cancelled' ? ' (cancelled)' : ''}`;
  });
/**
 * 17 characters are just the start, as in "2025-03-08T01:00Z". This suits events with hours only;
 * a whole day would be cut in the middle of its end.
 */
const times = (text: string, options?: Partial<IcsParseOptions>) =>
  inShort(parse(text, options)).map((each) => each.slice(0, 17));

test('a feed of Google: times in UTC, a series in a named zone with a moved and a removed day', () => {
  const feed = parse(
    calendar(
      'PRODID:-//Google Inc//Google Calendar 70.9054//EN',
      'X-WR-CALNAME:Locums',
      'X-WR-TIMEZONE:America/Chicago',
      event(
        'DTSTART:20250304T130000Z',
        'DTEND:20250305T010000Z',
        'DTSTAMP:20250301T093000Z',
        'UID:single@google.com',
        'CREATED:20250101T000000Z',
        'DESCRIPTION:',
        'LAST-MODIFIED:20250201T080000Z',
        'LOCATION:Larkspur Regional\\, Duluth\\, MN',
        'SEQUENCE:2',
        'STATUS:CONFIRMED',
        'SUMMARY:ED day with a title that is so long that the line must be fol',
        ' ded',
        'TRANSP:OPAQUE',
      ),
      event(
        'DTSTART;TZID=America/Chicago:20250310T190000',
        'DTEND;TZID=America/Chicago:20250311T080000',
        'UID:series@google.com',
        'RECURRENCE-ID;TZID=America/Chicago:20250310T180000',
        'SUMMARY:Night, later',
      ),
      event(
        'DTSTART;TZID=America/Chicago:20250303T180000',
        'DTEND;TZID=America/Chicago:20250304T060000',
        'RRULE:FREQ=WEEKLY;UNTIL=20250325T045959Z;BYDAY=MO',
        'EXDATE;TZID=America/Chicago:20250317T180000',
        'UID:series@google.com',
        'SUMMARY:Night',
      ),
    ),
  );
  expect(feed).toMatchObject({ calendarName: 'Locums', truncated: false, skipped: 0 });
  // The rule gives the Mondays March 3, 10, 17 and 24, since its end is 23:59:59 on the 24th in
  // Chicago. The 10th is replaced and the 17th called off. 6 PM is 00:00 UTC on the next day in
  // winter time, but 23:00 UTC on the 24th. The moved night comes before its series because it
  // does so in the feed.
  expect(inShort(feed)).toEqual([
    '2025-03-04T13:00Z to 2025-03-05T01:00Z ED day with a title that is so long that the line must be folded',
    '2025-03-11T00:00Z to 2025-03-11T13:00Z Night, later',
    '2025-03-04T00:00Z to 2025-03-04T12:00Z Night',
    '2025-03-24T23:00Z to 2025-03-25T11:00Z Night',
  ]);
  // An event that doesn't repeat has its bare UID as its id. `updated` comes from LAST-MODIFIED,
  // though DTSTAMP is later, and the empty DESCRIPTION leaves no field.
  expect(feed.events[0]).toEqual({
    provider: 'ics',
    externalId: 'single@google.com',
    calendarId: 'feed',
    title: expect.any(String),
    start: '2025-03-04T13:00:00.000Z',
    end: '2025-03-05T01:00:00.000Z',
    allDay: false,
    location: 'Larkspur Regional, Duluth, MN',
    iCalUID: 'single@google.com',
    status: 'confirmed',
    availability: 'busy',
    updated: '2025-02-01T08:00:00.000Z',
    raw: { sequence: 2 },
  });
  // The moved night keeps the name of the one in whose place it stands.
  expect(feed.events.slice(1, 3)).toMatchObject([
    {
      externalId: 'series@google.com#2025-03-10T23:00:00.000Z',
      recurringEventId: 'series@google.com',
    },
    {
      externalId: 'series@google.com#2025-03-04T00:00:00.000Z',
      recurringEventId: 'series@google.com',
    },
  ]);
});

test('a feed of Outlook: Windows zones with definitions, whole days, a cancelled night', () => {
  const feed = parse(
    calendar(
      'PRODID:Microsoft Exchange Server 2010',
      'X-WR-CALNAME:Calendar',
      'BEGIN:VTIMEZONE',
      'TZID:Eastern Standard Time',
      'BEGIN:STANDARD',
      'DTSTART:16010101T020000',
      'TZOFFSETFROM:-0400',
      'TZOFFSETTO:-0500',
      'RRULE:FREQ=YEARLY;INTERVAL=1;BYDAY=1SU;BYMONTH=11',
      'END:STANDARD',
      'BEGIN:DAYLIGHT',
      'DTSTART:16010101T020000',
      'TZOFFSETFROM:-0500',
      'TZOFFSETTO:-0400',
      'RRULE:FREQ=YEARLY;INTERVAL=1;BYDAY=2SU;BYMONTH=3',
      'END:DAYLIGHT',
      'END:VTIMEZONE',
      event(
        'UID:040000008200E00074C5B7101A82E008',
        'SUMMARY:Night',
        'DTSTART;TZID=Eastern Standard Time:20250308T190000',
        'DTEND;TZID=Eastern Standard Time:20250309T070000',
        'CLASS:PUBLIC',
        'CATEGORIES:Work,Nights',
        'X-MICROSOFT-CDO-BUSYSTATUS:OOF',
        'BEGIN:VALARM',
        'DESCRIPTION:REMINDER',
        'TRIGGER;RELATED=START:-PT15M',
        'END:VALARM',
      ),
      event(
        'UID:days',
        'SUMMARY:Block',
        'DTSTART;VALUE=DATE:20250308',
        'DTEND;VALUE=DATE:20250310',
        'TRANSP:TRANSPARENT',
      ),
      event('UID:day', 'SUMMARY:Day', 'DTSTART:20250312', 'DURATION:PT12H'),
      event(
        'UID:off',
        'SUMMARY:Off',
        'STATUS:CANCELLED',
        'DTSTART;TZID="(UTC-06:00) Central Time (US & Canada)":20250320T070000',
        'DURATION:PT12H',
      ),
    ),
  );
  // "Day" has a date of eight digits without VALUE=DATE and lasts 12 hours, yet becomes one whole
  // day. The cancelled event stays in the list with its status instead of vanishing.
  expect(inShort(feed)).toEqual([
    // The clocks change in that night, which is an hour shorter.
    '2025-03-09T00:00Z to 2025-03-09T11:00Z Night',
    '2025-03-08 to 2025-03-10 Block',
    '2025-03-12 to 2025-03-13 Day',
    '2025-03-20T12:00Z to 2025-03-21T00:00Z Off (cancelled)',
  ]);
  expect(feed.events[0]).toMatchObject({
    raw: { categories: ['Work', 'Nights'], classification: 'PUBLIC', busyStatus: 'OOF' },
  });
  // The only description in that event belongs to its alarm and must not leak into the event
  // around it.
  expect(feed.events[0]).not.toHaveProperty('description');
  expect(feed.events[1]?.availability).toBe('free');
});

test('a feed of QGenda: each shift by itself, without a zone', () => {
  const text = calendar(
    'PRODID:-//QGenda//Schedule//EN',
    'METHOD:PUBLISH',
    event(
      'UID:a',
      'DTSTAMP:20250301T100000Z',
      'DTSTART:20250310T070000',
      'DTEND:20250310T190000',
      'SUMMARY:ED 1',
    ),
    event('DTSTART:20250311T070000', 'DTEND:20250311T190000', 'SUMMARY:ED 2'),
  );
  // 7 AM counts as Chicago time, 12:00 UTC. When the phone's zone is unknown, the same text is
  // taken as UTC.
  expect(times(text)).toEqual(['2025-03-10T12:00Z', '2025-03-11T12:00Z']);
  expect(times(text, { timeZone: undefined })).toEqual(['2025-03-10T07:00Z', '2025-03-11T07:00Z']);
  const ids = parse(text).events.map(({ externalId }) => externalId);
  // The second shift has no UID, so its id is made of a hash of 14 digits.
  expect(ids).toEqual(['a', expect.stringMatching(/^nouid-[0-9a-f]{14}$/)]);
  // The made-up id must not depend on when the feed was fetched, or each refresh would turn the
  // shift into a new one.
  expect(parse(text, { fetchedAt: '2025-03-02T12:00:00.000Z' }).events[1]?.externalId).toBe(ids[1]);
});

test('a feed of Amion: line feeds alone, a zone for the calendar, a series without a zone', () => {
  const text = calendar(
    'PRODID:-//Amion//EN',
    'X-WR-TIMEZONE:Eastern Standard Time',
    event(
      'UID:call',
      'SUMMARY:Call',
      'DTSTART:20250307T170000',
      'DURATION:PT14H',
      'RRULE:FREQ=DAILY;COUNT=2',
    ),
  ).replaceAll('\r\n', '\n');
  // 5 PM is 22:00 UTC by the calendar's eastern zone; by the phone's it would be 23:00. A byte
  // order mark and blank lines may stand before the calendar.
  expect(times(`\uFEFF\n\n${text}`)).toEqual(['2025-03-07T22:00Z', '2025-03-08T22:00Z']);
  expect(parse(text).events[0]?.externalId).toBe('call#2025-03-07T22:00:00.000Z');
});

test('a flight gives no shift another name, where the feed has no zone', () => {
  const text = calendar(
    event(
      'UID:s',
      'DTSTART:20250310T070000',
      'DURATION:PT12H',
      'RRULE:FREQ=DAILY;COUNT=3',
      'EXDATE:20250311T120000Z',
    ),
    event('UID:s', 'DTSTART:20250312T090000', 'DURATION:PT12H', 'RECURRENCE-ID:20250312T120000Z'),
  );
  // Without a zone in the feed, ids hold clock time and no "Z". The shift of the 11th is called
  // off by its instant, as 7 AM in Chicago is 12:00 UTC. The one of the 12th starts at 9 but keeps
  // the 7 of the occurrence that it replaces.
  const ids = ['s#2025-03-10T07:00:00', 's#2025-03-12T07:00:00'];
  expect(parse(text).events.map(({ externalId }) => externalId)).toEqual(ids);
  const inDenver = calendar(event('UID:s', 'DTSTART:20250310T070000', 'RRULE:FREQ=DAILY;COUNT=1'));
  // Were the id an instant, the same shift would be 12:00 UTC in Chicago and 13:00 in Denver, and
  // so change its name with the phone's zone.
  expect(parse(inDenver, { timeZone: 'America/Denver' }).events[0]?.externalId).toBe(ids[0]);
});

test('an occurrence keeps its name when it is named by its day, or its day by a time', () => {
  const read = (start: string, replaced: string, added: string) =>
    parse(
      calendar(
        event('UID:s', start, 'DURATION:PT12H', 'RRULE:FREQ=DAILY;COUNT=2', added),
        event('UID:s', start, 'DURATION:PT10H', replaced),
      ),
    ).events.map(({ externalId, allDay }) => `${externalId}${allDay ? ' all day' : ''}`);
  const hours = 'DTSTART;TZID=America/Chicago:20250304T070000';
  // The bare days take the 7 AM of the series, which is 13:00 UTC in winter time. Listed dates
  // come before those of the rule.
  expect(read(hours, 'RECURRENCE-ID;VALUE=DATE:20250305', 'RDATE;VALUE=DATE:20250307')).toEqual([
    's#2025-03-07T13:00:00.000Z',
    's#2025-03-04T13:00:00.000Z',
    's#2025-03-05T13:00:00.000Z',
  ]);
  const days = 'DTSTART;VALUE=DATE:20250304';
  // 06:00 UTC is midnight in Chicago on these dates, so both times stand for whole days, the 5th
  // and the 7th.
  expect(read(days, 'RECURRENCE-ID:20250305T060000Z', 'RDATE:20250307T060000Z')).toEqual([
    's#2025-03-07 all day',
    's#2025-03-04 all day',
    's#2025-03-05 all day',
  ]);
});

test('short names of zones mean those of the country, in summer too', () => {
  const july = { window: { from: '2025-07-01T00:00:00.000Z', to: '2025-08-01T00:00:00.000Z' } };
  const read = (zone: string) =>
    times(calendar(event('UID:a', `DTSTART;TZID=${zone}:20250710T070000`)), july)[0];
  // EST taken by the letter is five hours behind UTC all year and would give 12:00 here. It's read
  // as the eastern clocks, which are four hours behind in July. AST is four hours behind in July
  // too.
  expect(['EST', 'edt', 'PDT', 'AST'].map(read)).toEqual([
    '2025-07-10T11:00Z',
    '2025-07-10T11:00Z',
    '2025-07-10T14:00Z',
    '2025-07-10T11:00Z',
  ]);
});

test('line ends that the sender forgot to escape end no event', () => {
  // The last two lines look like the bounds of a component. Taken for such, they would upset the
  // nesting and cost the shift or the whole feed.
  const lines = ['DESCRIPTION:ED', 'Begin: 0700', 'End: 1900'];
  const shift = event('UID:a', 'DTSTART:20250310T070000Z', ...lines);
  expect(times(calendar(shift))).toEqual(['2025-03-10T07:00Z']);
});

test('a series ends at its last instant, also when that is written in UTC', () => {
  const series = (until: string, ...more: string[]) =>
    event(
      `UID:${until}`,
      'DTSTART;TZID=America/Chicago:20250303T070000',
      'DURATION:PT12H',
      `RRULE:FREQ=DAILY;UNTIL=${until}`,
      ...more,
    );
  const days = (text: string) => times(calendar(text)).map((time) => time.slice(8, 10));
  // The shift of March 5 starts at 13:00 UTC. An end one second earlier leaves it out, while an
  // end at that very instant, next line, still includes it.
  expect(days(series('20250305T125959Z'))).toEqual(['03', '04']);
  expect(days(series('20250305T130000Z', 'EXDATE:20250304T130000Z'))).toEqual(['03', '05']);
  // An end that is a bare day includes the shift of that day, and a bare day in EXDATE calls off
  // the shift that starts on it.
  expect(days(series('20250305', 'EXDATE;VALUE=DATE:20250304'))).toEqual(['03', '05']);
});

test.each([
  ['an end in clock time, marked as UTC', ['RRULE:FREQ=DAILY;UNTIL=20250305T235959Z'], '03 04 05'],
  ['an end in UTC', ['RRULE:FREQ=DAILY;UNTIL=20250306T010000Z'], '03 04 05'],
  [
    'a day called off in clock time, marked as UTC',
    ['RRULE:FREQ=DAILY;COUNT=3', 'EXDATE:20250304T190000Z'],
    '03 05',
  ],
  ['one called off in UTC', ['RRULE:FREQ=DAILY;COUNT=3', 'EXDATE:20250305T010000Z'], '03 05'],
  ['a day that Google writes with a "Z"', ['RDATE:20250310Z'], '03 10'],
])('a series without a zone that has %s', (_what, lines, days) => {
  // 7 PM in Chicago is 01:00 UTC on the next day. An UNTIL of 20250305T235959Z, taken strictly,
  // would thus lose the shift of the 5th, so a "Z" may also mean clock time. The rows with 010000Z
  // show that real UTC must work as well.
  const shift = event('UID:s', 'DTSTART:20250303T190000', 'DURATION:PT12H', ...lines);
  const { events } = parse(calendar(shift));
  // The id holds the clock's day. The start would show the day after, since it is in UTC.
  const found = events.map(({ externalId }) => externalId.slice('s#2025-03-'.length).slice(0, 2));
  expect(found.join(' ')).toBe(days);
});

test.each(['20250304T190000', '20250304T190000Z', '20250305T010000Z', '20250304'])(
  'a series without a zone in which another event takes the place of %s',
  (replaced) => {
    const text = calendar(
      event('UID:s', 'DTSTART:20250304T210000', 'DURATION:PT8H', `RECURRENCE-ID:${replaced}`),
      event('UID:s', 'DTSTART:20250303T190000', 'DURATION:PT8H', 'RRULE:FREQ=DAILY;COUNT=2'),
    );
    const found = parse(text).events.map(({ externalId, clock }) => [externalId, clock?.start]);
    // All four forms name the occurrence of March 4 at 7 PM: by the clock, by the clock with a
    // stray "Z", in real UTC and by its day. The id keeps that time, while `clock` tells the new
    // start at 9 PM. A form that isn't recognized would leave a third event.
    expect(found).toEqual([
      ['s#2025-03-04T19:00:00', '2025-03-04T21:00:00'],
      ['s#2025-03-03T19:00:00', '2025-03-03T19:00:00'],
    ]);
  },
);

test('a period that a series lists has its own length, also at the edge of the window', () => {
  const periods = (...listed: string[]) =>
    inShort(
      parse(
        calendar(
          event(
            'DTSTART:20250303T130000Z',
            'DURATION:PT8H',
            `RDATE;VALUE=PERIOD:${listed.join(',')}`,
            'SUMMARY:ED',
          ),
        ),
      ),
    ).slice(1);
  // Each period lasts 12 hours, not the 8 of the series, whether it gives a length or an end. The
  // helper has dropped the first event, the series' own start on March 3.
  expect(periods('20250304T130000Z/PT12H', '20250305T130000Z/20250306T010000Z')).toEqual([
    '2025-03-04T13:00Z to 2025-03-05T01:00Z ED',
    '2025-03-05T13:00Z to 2025-03-06T01:00Z ED',
  ]);
  // It begins two days before the window and reaches into it only by its own three days; with the
  // 8 hours of the series it would have ended on February 13.
  expect(periods('20250213T120000Z/P3D')).toHaveLength(1);
  // A duration in years can't be read, and one bad entry in the list makes the whole event count
  // as skipped.
  expect(parse(calendar(event('DTSTART:20250303', 'RDATE:20250304T130000Z/P1Y')))).toMatchObject({
    skipped: 1,
  });
});

test('a zone that only the feed knows is read as it defines it', () => {
  // The summer rule is the winter rule with month 3 for month 11, so both changes fall on a second
  // Sunday, in 2025 on March 9.
  const zone = (name: string, rule: string, summerRule = rule.replace('11', '3')) =>
    [
      'BEGIN:VTIMEZONE',
      `TZID:${name}`,
      'BEGIN:STANDARD',
      'DTSTART:19701101T020000',
      'TZOFFSETFROM:-0300',
      'TZOFFSETTO:-0400',
      rule,
      'END:STANDARD',
      'BEGIN:DAYLIGHT',
      'DTSTART:19700301T020000',
      'TZOFFSETFROM:-0400',
      'TZOFFSETTO:-0300',
      summerRule,
      'END:DAYLIGHT',
      'END:VTIMEZONE',
    ].join('\r\n');
  const shift = (name: string, day: string) =>
    event(`UID:${day}`, `DTSTART;TZID=${name}:${day}T070000`);
  const read = (
    name: string,
    rule = 'RRULE:FREQ=YEARLY;BYMONTH=11;BYDAY=2SU',
    summerRule?: string,
  ) =>
    times(calendar(zone(name, rule, summerRule), shift(name, '20250308'), shift(name, '20250310')));
  // 7 AM is 11:00 UTC at four hours behind, and 10:00 after the change to three hours.
  expect(read('Ward clock')).toEqual(['2025-03-08T11:00Z', '2025-03-10T10:00Z']);
  // A name that some phones take for another zone, or that no rule defines.
  expect(read('EST')).toEqual(['2025-03-08T11:00Z', '2025-03-10T10:00Z']);
  // Zones are built from yearly rules only. With a monthly one the definition is dropped and the
  // phone's zone steps in, which gives the hours of Chicago.
  expect(read('Ward clock', 'RRULE:FREQ=MONTHLY')).toEqual([
    '2025-03-08T13:00Z',
    '2025-03-10T12:00Z',
  ]);
  // A full name that the phone knows wins over the feed's definition, so these are the real hours
  // of Denver.
  expect(read('America/Denver')).toEqual(['2025-03-08T14:00Z', '2025-03-10T13:00Z']);
  // Some programs list all changes at once.
  const winters = 'RDATE:20231112T020000,20241110T020000';
  const summers = 'RDATE:20240310T020000,20250309T020000';
  // The last change before a time decides. For March 8 that is the one of November 2024, for March
  // 10 the one of the day before.
  expect(read('Ward clock', winters, summers)).toEqual(['2025-03-08T11:00Z', '2025-03-10T10:00Z']);
});

test('what can’t be read is counted, and never costs the other events', () => {
  // A stamp or a sequence number that can't be read doesn't spoil the event: `updated` falls back
  // to DTSTAMP.
  const good = event(
    'UID:good',
    'DTSTART:20250310T070000Z',
    'LAST-MODIFIED:yesterday',
    'DTSTAMP:20250301T000000Z',
    'SEQUENCE:x',
  );
  // Each entry has one thing wrong. February 31 would roll over into March, the endless duration
  // is well formed but beyond the longest length allowed, and the UID is one character too long. A
  // bad rule or EXDATE costs the whole series, since part of it could show shifts that don't take
  // place.
  const bad = [
    ['DTSTART:20250231'],
    ['SUMMARY:No start'],
    ['DTSTART:20250310T070000Z', 'DTEND:soon'],
    ['DTSTART:20250310T070000Z', 'DURATION:P9999999W'],
    ['DTSTART:20250310T070000Z', `UID:${'u'.repeat(1001)}`],
    ...[
      'FREQ=SECONDLY',
      'FREQ=MINUTELY',
      'FREQ=WEEKLY;BYDAY=XX',
      'FREQ=DAILY;INTERVAL=0',
      'FREQ=DAILY;UNTIL=x',
      'FREQ=DAILY;BYEASTER=1',
    ].map((rule) => ['DTSTART:20250310T070000Z', `RRULE:${rule}`]),
    ['DTSTART:20250310T070000Z', 'RRULE:FREQ=DAILY;COUNT=2', 'EXDATE:x'],
  ];
  const feed = parse(calendar(...bad.map((lines) => event(...lines)), 'A stray line', good));
  // The stray line between the events is passed over and doesn't count.
  expect(feed.skipped).toBe(bad.length);
  expect(feed.events).toMatchObject([{ externalId: 'good', updated: '2025-03-01T00:00:00.000Z' }]);
});

test('a feed that is cut off is not read at all', () => {
  const text = calendar(event('DTSTART:20250310'), event('DTSTART:20250311'));
  const errorOf = (broken: string) => parseIcsFeed(broken, OPTIONS);
  // The feed is cut before its last line, inside its second event, and after 20 characters, where
  // it still begins like a calendar. Reading what is left would make the lost shifts look removed.
  const cuts = [text.indexOf('END:VCALENDAR'), text.lastIndexOf('END:VEVENT'), 20];
  for (const cut of cuts) {
    expect(errorOf(text.slice(0, cut))).toEqual({ ok: false, error: 'malformed' });
  }
  expect(errorOf('<html>')).toEqual({ ok: false, error: 'not_calendar' });
  // The feed itself is valid; the blanks alone make it too large.
  expect(errorOf(text + ' '.repeat(5_000_000))).toEqual({ ok: false, error: 'too_large' });
});

test('events of one id: copies become one, others are told apart by their start', () => {
  const copy = (stamp: string, title: string) =>
    event('UID:a', 'DTSTART:20250310T070000Z', `LAST-MODIFIED:${stamp}`, `SUMMARY:${title}`);
  const other = event('UID:a', 'DTSTART:20250311T070000Z');
  const text = calendar(copy('20250102T000000Z', 'New'), copy('20250101T000000Z', 'Old'), other);
  // The newer copy wins by LAST-MODIFIED, though the older one comes later in the feed. As two
  // different starts share the UID, both ids get their start added.
  expect(parse(text).events).toMatchObject([
    { externalId: 'a#2025-03-10T07:00:00.000Z', title: 'New' },
    { externalId: 'a#2025-03-11T07:00:00.000Z', title: '(no title)' },
  ]);
});

test('only events that touch the window count', () => {
  const shift = (start: string, hours: number) =>
    event(`UID:${start}`, `DTSTART:${start}`, `DURATION:PT${hours}H`);
  const text = calendar(
    shift('20250215T000000Z', 12),
    shift('20250215T000000Z', 13),
    shift('20250215T120000Z', 0),
    shift('20250415T120000Z', 0),
    shift('20250415T115900Z', 1),
    event('UID:old', 'DTSTART:19700101T070000Z', 'RRULE:FREQ=DAILY;COUNT=3000'),
  );
  // A shift that ends exactly when the window begins is out, and one of 13 hours is in. An event
  // without length counts at the first instant of the window but not at its last. The 3,000 days
  // from 1970 are over in 1978.
  expect(times(text)).toEqual(['2025-02-15T00:00Z', '2025-02-15T12:00Z', '2025-04-15T11:59Z']);
  const endless = event('UID:e', 'DTSTART:19600101T070000Z', 'RRULE:FREQ=DAILY');
  // Some 23,800 days lie between 1960 and the window. The parser gives up on the way and says so,
  // instead of passing off the empty list as complete.
  expect(parse(calendar(endless))).toMatchObject({ events: [], truncated: true });
});
