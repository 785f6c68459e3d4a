/*
 * Checks which phone calendars are left out because the app reads their Google account directly.
 * Accounts are matched by the hash of their name together with their type, and a calendar's own id
 * plays no part in it.
 */
import { expect, it } from 'vitest';
import type { CalendarSourceConnection } from '../../records/calendar-connection';
import {
  accountNameHash,
  hiddenDeviceCalendarIds,
  sourceCalendarIdsToFetch,
} from './hidden-calendars';

it('finds the phone calendars of Google accounts that are read directly', () => {
  // The capitals and the trailing space are dropped before hashing, so this still matches the
  // plain label below.
  const account = { type: 'com.google', nameHash: accountNameHash('Ann@Example.com ') };
  const calendars = [
    { id: 'same', name: '', selected: true, account },
    { id: 'exchange', name: '', selected: true, account: { ...account, type: 'exchange' } },
    { id: 'local', name: '', selected: true },
  ];
  expect(hiddenDeviceCalendarIds(calendars, ['ann@example.com'])).toEqual(new Set(['same']));
});

it('reads no calendar on the phone that belongs to a connected Google account', () => {
  const account = (name: string, type = 'com.google') => ({
    type,
    nameHash: accountNameHash(name),
  });
  const phone: CalendarSourceConnection = {
    provider: 'device',
    calendars: [
      { id: 'same', name: 'Work', selected: true, account: account('Doc@example.com ') },
      { id: 'other', name: 'Home', selected: true, account: account('home@example.com') },
      { id: 'exchange', name: 'Ward', selected: true, account: account('doc@example.com', 'eas') },
      { id: 'unselected', name: 'Kids', selected: false },
    ],
    lastSyncAt: null,
    lastError: null,
  };
  // Its calendar shares the id "same" with one on the phone but has no `account`, so it is never
  // hidden itself.
  const google: CalendarSourceConnection = {
    provider: 'google',
    accountLabel: 'doc@example.com',
    calendars: [{ id: 'same', name: 'Work', selected: true }],
    lastSyncAt: null,
    lastError: null,
  };
  expect(sourceCalendarIdsToFetch(phone, [google, phone])).toEqual(['other', 'exchange']);
  expect(sourceCalendarIdsToFetch(google, [google, phone])).toEqual(['same']);
  // A disconnected account is no longer read directly, so its phone calendar comes back;
  // "unselected" stays out either way.
  const gone = { ...google, state: 'disconnected' as const };
  expect(sourceCalendarIdsToFetch(phone, [gone, phone])).toEqual(['same', 'other', 'exchange']);
});
