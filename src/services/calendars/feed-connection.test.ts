/*
 * Tests connecting a feed, replacing its link and syncing it against the real store, with fetch
 * answered from a table of links. Each test starts with three accepted shifts, a, b and c, from
 * the old link. From there the tests change what a link answers, hold up a request or make a write
 * fail, then check the shifts, the mirror, the open candidates and the stored link together. The
 * rule behind most of them is that a new link must not call off shifts of the old one, and that a
 * failed one changes nothing.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { files } from '@/platform/files';
import { secureItems } from '@/platform/secure-items';
import { initialState, useStore } from '@/store/store';
import { NOW, startFresh, state } from '@/store/test-store';
import { scheduleFeed } from '../../../tests/schedule-feed';
import { connectIcsFeed } from './feed-connection';
import { disconnectCalendar } from './leave-calendar';
import { readIcsFeedUrl } from './stored-feed-link';
import { syncCalendar } from './sync-calendar';

startFresh();

const OLD = 'https://old.example.com/feed.ics';
const NEW = 'https://new.example.com/feed.ics';

/** What each link answers, and how a request is held up. */
let feeds: Record<string, string[] | number>;
/**
 * Runs before the answer is looked up, so a test can change a feed while its request is still held
 * up.
 */
let onRequest: (url: string) => Promise<void> | void;

beforeEach(async () => {
  useStore.setState({ session: { userId: 'u', email: '', provider: 'local', signedInAt: NOW } });
  feeds = { [OLD]: ['a', 'b', 'c'], [NEW]: ['x'] };
  onRequest = () => {};
  // A list of ids gives a schedule with those events, a number gives an empty response with that
  // status, and a link that isn't in the table gives 404.
  vi.stubGlobal('fetch', async (url: string) => {
    await onRequest(url);
    const answer = feeds[url] ?? 404;
    return typeof answer === 'number'
      ? new Response(null, { status: answer })
      : new Response(scheduleFeed(...answer));
  });
  // The store and the stored link outlive a test, so the feed of the one before is left first.
  await disconnectCalendar();
  // The webcal link must come out as OLD, since the table knows the feed under its https form
  // only. The 3 counts a, b and c.
  expect(await connectIcsFeed('webcal://old.example.com/feed.ics')).toBe(3);
  // Accepting turns the candidates into shifts; without it, there would be nothing that a sync
  // could call off.
  state().acceptCandidates(state().candidates.map(({ id }) => id));
});

const mirrored = () => state().calendarMirror.flatMap(({ events }) => events.map(uidOf));
const uidOf = ({ externalId }: { externalId: string }) => externalId;
const cancelled = () => state().shifts.filter(({ sourceState }) => sourceState === 'cancelled');

/** Holds up the next request until the returned function is called. */
async function heldUp(start: () => unknown): Promise<() => void> {
  const held: (() => void)[] = [];
  // The promise stays open until its resolve function, kept in the list, is called.
  onRequest = () => new Promise((resolve) => void held.push(resolve));
  start();
  await vi.waitUntil(() => held.length > 0);
  // Later requests pass at once. Otherwise the second action of a test would hang as well, and the
  // two could not overtake each other.
  onRequest = () => {};
  return () => held.forEach((goOn) => goOn());
}

it('a new link saved during a sync calls off none of the old feed’s shifts', async () => {
  let sync: unknown;
  // The sync now waits for the old feed. The new link connects in the meantime, and only then does
  // the old answer arrive, which is the order that could bring the old events back.
  const answer = await heldUp(() => (sync = syncCalendar()));
  const connected = connectIcsFeed(NEW);
  await vi.waitUntil(() => state().calendar.accountLabel?.includes('new'));
  answer();
  await sync;
  expect(await connected).toBe(1);
  expect(mirrored()).toEqual(['x']);
  expect(cancelled()).toEqual([]);
});

it('a feed that gives its events new ids at each download cancels and adds nothing', async () => {
  // Three of the four events are the accepted shifts under other ids, so only the fourth counts as
  // new. At the next download it is known too, and the count is 0.
  feeds[OLD] = ['a2', 'b2', 'c2', 'd2'];
  expect(await syncCalendar()).toBe(1);
  feeds[OLD] = ['a3', 'b3', 'c3', 'd3'];
  expect(await syncCalendar()).toBe(0);
  expect(cancelled()).toEqual([]);
});

it('a shift that the feed drops is called off, whatever else stands there', async () => {
  // An event without an id or times takes the place of the closing line and brings that line
  // along, so the calendar stays whole. The unreadable entry is told in lastError, but it must not
  // keep c from being called off.
  const office = ['BEGIN:VEVENT', 'SUMMARY:Ask the office', 'END:VEVENT', 'END:VCALENDAR'];
  const dropped = scheduleFeed('a', 'b').replace('END:VCALENDAR', office.join('\r\n'));
  vi.stubGlobal('fetch', async () => new Response(dropped));
  await syncCalendar();
  expect(cancelled()).toMatchObject([{ externalId: 'c' }]);
  expect(state().calendar.lastError).toBe("Some entries of Schedule feed couldn't be read.");
});

it('a shift that the feed calls off without naming its times again is called off', async () => {
  const off = ['BEGIN:VEVENT', 'UID:c', 'STATUS:CANCELLED', 'END:VEVENT', 'END:VCALENDAR'];
  // The slice takes STATUS:CANCELLED and END:VEVENT from the list above. This cancels some
  // occurrence of b that can't be made out, so b itself has to stay, while c is cancelled by its
  // plain id.
  const unclear = ['BEGIN:VEVENT', 'UID:b', 'RECURRENCE-ID:?', ...off.slice(2, 4)];
  const feed = scheduleFeed('a').replace('END:VCALENDAR', [...unclear, ...off].join('\r\n'));
  vi.stubGlobal('fetch', async () => new Response(feed));
  await syncCalendar();
  expect(cancelled()).toMatchObject([{ externalId: 'c' }]);
});

it('what a wrong link suggested goes with it', async () => {
  const waiting = () =>
    state()
      .candidates.filter(({ status }) => status === 'pending')
      .map(({ event }) => event.externalId);
  // The first three are accepted already, which leaves d and e as open suggestions.
  feeds[OLD] = ['a', 'b', 'c', 'd', 'e'];
  expect(await syncCalendar()).toBe(2);
  expect(waiting()).toEqual(['d', 'e']);

  // On a full disk, a restart would find the new link with the events of the old one.
  const noSpace = vi.spyOn(files, 'writeBytes').mockRejectedValue(new Error('ENOSPC'));
  // The store can't be saved, so takeLink throws before it writes the new link, and gives the
  // mirror and the suggestions back.
  await expect(connectIcsFeed(NEW)).rejects.toThrow('Free some storage');
  expect(await readIcsFeedUrl()).toBe(OLD);
  expect(waiting()).toEqual(['d', 'e']);
  expect(mirrored()).toEqual(['a', 'b', 'c', 'd', 'e']);
  noSpace.mockRestore();

  expect(await connectIcsFeed(NEW)).toBe(1);
  expect(waiting()).toEqual(['x']);
});

it('what a wrong link suggested can come back from another calendar that shows it too', async () => {
  feeds[OLD] = ['a', 'b', 'c', 'd'];
  expect(await syncCalendar()).toBe(1);
  const window = { from: NOW, to: NOW };
  // The cursor is what this test is about: it must be gone from the other source afterwards, while
  // the calendar's name and selection stay.
  const cursor = { kind: 'google', syncToken: 't', window } as const;
  const calendars = [{ id: 'work', name: 'Work', selected: true, cursor }];
  const google = { provider: 'google', state: 'paused', calendars, lastSyncAt: null } as const;
  state().setCalendarConnection({
    ...state().calendar,
    connections: [{ ...google, calendars, accountLabel: 'me', lastError: null }],
  });
  await connectIcsFeed(NEW);
  // With its cursor, it would only tell what changed.
  expect(state().calendar.connections?.[0]?.calendars[0]).toEqual({
    id: 'work',
    name: 'Work',
    selected: true,
  });
});

it('a new link to the same schedule brings up no shift again, whatever ids it gives them', async () => {
  // Three of the four are the accepted shifts, so 1 is new. When the new feed then drops its third
  // event, the shift called off is still found under its first id, c.
  feeds[NEW] = ['a2', 'b2', 'c2', 'd2'];
  expect(await connectIcsFeed(NEW)).toBe(1);
  feeds[NEW] = ['a3', 'b3'];
  await syncCalendar();
  expect(cancelled()).toMatchObject([{ externalId: 'c' }]);
});

it('a new link leaves shifts alone that have other work at their hours, as a colleague’s', async () => {
  // Neither x nor y is accepted. Dropping x must therefore touch no shift, and the three of the
  // old feed stay although the new one doesn't have them.
  feeds[NEW] = ['x', 'y'];
  expect(await connectIcsFeed(NEW)).toBe(2);
  feeds[NEW] = ['y'];
  await syncCalendar();
  const titles = ['ER shift a', 'ER shift b', 'ER shift c'];
  expect(state().shifts.map(({ title }) => title)).toEqual(titles);
  expect(state().changedShiftIds).toEqual([]);
});

it('a new link knows a shift again that the old one has moved', async () => {
  // The added event stands before c, so the old feed moves c before the link is replaced. The new
  // feed has the same order under other ids, and only the unaccepted event may be left open.
  feeds[OLD] = ['a', 'b', 'new', 'c'];
  await syncCalendar();
  feeds[NEW] = ['a2', 'b2', 'new2', 'c2'];
  await connectIcsFeed(NEW);
  const open = state().candidates.filter(({ status }) => status === 'pending');
  expect(open.map(({ event }) => event.title)).toEqual(['ER shift new']);
});

it('the old link goes on working until the new one connects', async () => {
  let replaced: Promise<unknown> = Promise.resolve();
  feeds[NEW] = 401;
  // The catch is attached at once, so the later refusal ends as a message to compare and not as an
  // unhandled rejection.
  const answer = await heldUp(() => {
    replaced = connectIcsFeed(NEW).catch((error: Error) => error.message);
  });
  // The app returns in the middle, or ends there.
  feeds[OLD] = ['a', 'b', 'c', 'd'];
  // This sync runs while the new link waits for its answer. It still reads the old feed and finds
  // d.
  expect(await syncCalendar()).toBe(1);
  expect(await readIcsFeedUrl()).toBe(OLD);
  const before = mirrored();
  answer();
  expect(await replaced).toBe('Schedule feed needs to be reconnected.');
  expect(await readIcsFeedUrl()).toBe(OLD);
  expect(mirrored()).toEqual(before);
  feeds[OLD] = ['a', 'b', 'c', 'd', 'e'];
  expect(await syncCalendar()).toBe(1);
  // The refusal was for the new link alone, so the connected feed must not be marked as one to
  // reconnect.
  expect(state().calendar).toMatchObject({ state: 'connected', lastError: null });
});

it('of two links that connect at the same time, the later one counts as a whole', async () => {
  const other = 'https://other.example.com/feed.ics';
  feeds[other] = ['y'];
  const { set } = secureItems;
  // Only the first write is slowed down, and it has stored its link before the 50 ms begin.
  // Without turns, the second link could connect within that gap, and the first would then finish
  // over it.
  vi.spyOn(secureItems, 'set').mockImplementationOnce(async (...item) => {
    await set(...item);
    await new Promise((resolve) => void setTimeout(resolve, 50));
  });
  await Promise.all([connectIcsFeed(NEW), connectIcsFeed(other)]);
  // Which link wins is left open here. What counts is that the stored link, the label and the
  // mirror belong to the same one.
  const link = await readIcsFeedUrl();
  expect(state().calendar.accountLabel).toBe(`Schedule feed · ${new URL(link ?? '').host}`);
  expect(mirrored()).toEqual(feeds[link ?? '']);
});

it('the old link is put back too when the new one can’t be written', async () => {
  const { set } = secureItems;
  // The write takes effect and fails all the same, so the new link is already stored when takeLink
  // hears of the error. The second call, which puts the old link back, reaches the real function.
  vi.spyOn(secureItems, 'set').mockImplementationOnce(async (...item) => {
    await set(...item);
    throw new Error('Not now');
  });
  await expect(connectIcsFeed(NEW)).rejects.toThrow('Not now');
  expect(await readIcsFeedUrl()).toBe(OLD);
  await expect(connectIcsFeed('http://new.example.com')).rejects.toThrow('Use the secure link');
});

// The second way replaces the whole state at once, without going through disconnectCalendar.
it.each<[string, () => unknown]>([
  ['removes the feed', () => disconnectCalendar()],
  ['deletes everything', () => useStore.setState(initialState, true)],
])('nothing is left of either link when the user %s meanwhile', async (_what, leave) => {
  let replaced: Promise<unknown> = Promise.resolve();
  const answer = await heldUp(() => {
    replaced = connectIcsFeed(NEW).catch(() => 'failed');
  });
  // The user leaves while the new link waits for its answer. Putting the old link back after that
  // would store a link for a feed that is gone.
  await leave();
  answer();
  expect(await replaced).toBe('failed');
  expect(state().calendar.provider).toBeNull();
  expect(await readIcsFeedUrl()).toBeNull();
  expect(state().calendarMirror).toEqual([]);
});
