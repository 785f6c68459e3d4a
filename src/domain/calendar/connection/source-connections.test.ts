/*
 * Checks how one connection record holds several sources: the primary one in its own fields, the
 * others in `connections`. Adding, updating and removing are tested against one shared record, and
 * the changes are spread over it where the merged result matters. The tests after that cover the
 * source reported as silent, the Google accounts read directly, and the renewal of push channels,
 * which is planned first and settled once new channels exist.
 */
import { describe, expect, it } from 'vitest';
import type {
  CalendarConnection,
  CalendarSourceConnection,
} from '../../records/calendar-connection';
import { connectedGoogleAccounts } from './hidden-calendars';
import { calendarsNeedingChannels, planChannelRenewal, settleChannels } from './push-channels';
import {
  silentSource,
  sourceConnectionsOf,
  updateSourceConnection,
  withoutSource,
  withSourceConnection,
} from './source-connections';

function source(
  provider: CalendarSourceConnection['provider'],
  fields: Partial<CalendarSourceConnection> = {},
): CalendarSourceConnection {
  return { provider, calendars: [], lastSyncAt: null, lastError: null, ...fields };
}

/**
 * The primary source carries fields of its own, such as the label, `backoff` and
 * `changesSyncedThrough`, so that the removal tests can show whether any of them stay behind.
 */
const google: CalendarConnection = {
  ...source('google', {
    accountLabel: 'doc@example.com',
    state: 'error',
    backoff: { failures: 2 },
  }),
  changesSyncedThrough: '2026-03-01T12:00:00.000Z',
  connections: [source('device'), source('ics', { lastError: 'No link' })],
};

const providersOf = (connection: CalendarConnection) =>
  sourceConnectionsOf(connection).map(({ provider }) => provider);

describe('the list of sources', () => {
  it('begins with the primary one and names each provider once', () => {
    // A second entry for the provider of the primary source is dropped from the list.
    const doubled = { ...google, connections: [source('google'), source('device')] };
    expect(providersOf(doubled)).toEqual(['google', 'device']);
    const none = { provider: null, calendars: [], lastSyncAt: null, lastError: null };
    expect(providersOf(none)).toEqual([]);
  });

  it('takes each provider only once', () => {
    expect(withSourceConnection(google, source('ics'))).toEqual({
      ok: false,
      error: 'already_connected',
    });
    const added = withSourceConnection(google, source('outlook'));
    expect(added.ok && added.value.connections?.map(({ provider }) => provider)).toEqual([
      'device',
      'ics',
      'outlook',
    ]);
  });

  it('is updated in the place where the source is stored', () => {
    const paused = () => ({ state: 'paused' as const });
    // An update gives only the fields to change: those of the primary source directly, or the
    // whole `connections` list for another one. A provider that isn't connected gives an empty
    // change.
    expect(updateSourceConnection(google, 'google', paused)).toEqual({ state: 'paused' });
    expect(updateSourceConnection(google, 'ics', paused)).toEqual({
      connections: [source('device'), source('ics', { lastError: 'No link', state: 'paused' })],
    });
    expect(updateSourceConnection(google, 'outlook', paused)).toEqual({});
  });
});

describe('withoutSource', () => {
  // The source `ics` moves up although `device` comes first in the list, so the order of storing
  // doesn't decide.
  it('gives the place of the primary source to the best of the others', () => {
    // A spread leaves fields that the change doesn't name, so the change itself has to clear the
    // label, state, back-off and sync mark of the old source. `toEqual` treats a field set to
    // undefined as absent.
    const without = { ...google, ...withoutSource(google, 'google') };
    expect(without).toEqual({
      ...source('ics', { lastError: 'No link' }),
      pushChannels: [],
      connections: [source('device')],
    });
  });

  it('leaves nothing of the last source behind', () => {
    const alone = { ...google, connections: undefined };
    expect({ ...alone, ...withoutSource(alone, 'google') }).toEqual({
      provider: null,
      calendars: [],
      lastSyncAt: null,
      lastError: null,
      pushChannels: [],
      connections: [],
    });
  });

  it('leaves the primary source alone when another one goes', () => {
    expect(withoutSource(google, 'device')).toEqual({
      ...google,
      connections: [source('ics', { lastError: 'No link' })],
    });
  });
});

it('tells a source that fails for days from one that is out of reach for a while', () => {
  const now = Date.parse('2026-03-10T12:00:00.000Z');
  const failing = (lastSyncAt: string | null, more = {}) =>
    source('ics', { lastError: 'No link', lastSyncAt, ...more });
  // This is 49 hours before `now`, while the first of `others` synced 47 hours before it and is
  // not reported yet.
  const earlier = '2026-03-08T11:00:00.000Z';
  const silent = failing(earlier);
  // Each of these misses one condition: the sync is too recent, there is no error, or the source
  // is paused.
  const others = [
    failing('2026-03-08T13:00:00.000Z'),
    failing(earlier, { lastError: null }),
    failing(earlier, { state: 'paused' }),
  ];
  expect(silentSource([...others, silent], now)).toBe(silent);
  expect(silentSource(others, now)).toBeUndefined();
  // A source that has an error and never synced is reported as well.
  expect(silentSource([failing(null)], now)).toBeDefined();
});

it('knows the Google accounts that are read directly', () => {
  // Only the first one counts: the others are disconnected, have an empty label or belong to
  // another provider.
  const sources = [
    source('google', { accountLabel: 'a' }),
    source('google', { accountLabel: 'b', state: 'disconnected' }),
    source('google', { accountLabel: '' }),
    source('outlook', { accountLabel: 'c' }),
  ];
  expect(connectedGoogleAccounts(sources)).toEqual(['a']);
});

describe('push channels', () => {
  const HORIZON = Date.parse('2026-03-02T12:00:00.000Z');
  const channel = (calendarId: string, expiresAt: string, channelId = calendarId) => ({
    calendarId,
    channelId,
    resourceId: 'resource',
    expiresAt,
  });
  // Expiring exactly at the horizon already counts as due; one millisecond later, as in `lasting`,
  // doesn't.
  const expiring = channel('expiring', '2026-03-02T12:00:00.000Z');
  const lasting = channel('lasting', '2026-03-02T12:00:00.001Z');
  // This date parses to NaN, which is never at or before the horizon, so the channel is kept and
  // not renewed.
  const unreadable = channel('unreadable', 'never');
  const unwanted = channel('unwanted', '2026-03-01T12:00:00.000Z');

  it('are renewed before they expire, and only for selected calendars', () => {
    const channels = [expiring, unwanted, lasting, unreadable];
    const selected = ['new', 'expiring', 'lasting', 'unreadable'];
    // The unwanted channel has expired too, but `due` is drawn from the kept ones, so it appears
    // only under `deselected`.
    expect(planChannelRenewal(channels, selected, HORIZON)).toEqual({
      deselected: [unwanted],
      kept: [expiring, lasting, unreadable],
      due: [expiring],
    });
    // "new" has no channel and that of "expiring" is due, so both need one; the unreadable channel
    // still counts as watching its calendar.
    expect(calendarsNeedingChannels(selected, channels, HORIZON)).toEqual(['new', 'expiring']);
  });

  it('give way to the new ones of their calendars', () => {
    // The new channel has another `channelId` but the same calendar, and the calendar decides what
    // is replaced.
    const renewed = channel('expiring', '2026-03-09T12:00:00.000Z', 'second');
    expect(settleChannels([expiring, lasting], [renewed])).toEqual({
      replaced: [expiring],
      stored: [lasting, renewed],
    });
  });
});
