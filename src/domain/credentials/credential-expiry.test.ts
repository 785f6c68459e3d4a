/*
 * Checks how the days left turn into a status, a text, alerts, a badge and reminders, on
 * credentials built by their distance from a fixed today. The distinct names from expiringIn keep
 * them apart, since alerts drop a card that another of the same purpose outlasts. Several cases
 * sit right on the limits of 120, 30 and -365 days, where a changed comparison would show.
 */
import { expect, test } from 'vitest';
import { addDays } from '../dates/calendar-days';
import type { Credential } from '../records/credential';
import {
  credentialAlerts,
  credentialBadge,
  credentialReminders,
  credentialStatus,
  expiryText,
  todayCredentialAlerts,
} from './credential-expiry';
import { credentialOf } from './test-records';

const TODAY = '2026-03-05';

/** A credential for each number of days that it has left, none of which renews another. */
const expiringIn = (...days: number[]) =>
  days.map((left) =>
    credentialOf({ id: `in ${left}`, name: `License ${left}`, expiresOn: addDays(TODAY, left) }),
  );

test.each([
  [-400, 'expired', 'Expired 400 days ago'],
  [-1, 'expired', 'Expired yesterday'],
  [0, 'expiring', 'Expires today'],
  [1, 'expiring', 'Expires tomorrow'],
  [120, 'expiring', 'Expires in 120 days'],
  [121, 'current', 'Expires in 121 days'],
])('with %i days left a credential is %s', (days, status, text) => {
  expect(credentialStatus(expiringIn(days)[0]!, TODAY)).toBe(status);
  expect(expiryText(days)).toBe(text);
});

test('alerts name the most urgent first, and today only what can’t wait', () => {
  // The credential without an expiry and the one with 121 days give no alert. What ended 365 days
  // ago still leads as the most urgent, but at 366 it counts as long gone and goes last.
  const credentials = [credentialOf(), ...expiringIn(121, 31, 120, -366, -365, 30)];
  const alerts = credentialAlerts(credentials, TODAY);
  expect(alerts.map(({ daysLeft }) => daysLeft)).toEqual([-365, 30, 31, 120, -366]);
  expect(todayCredentialAlerts(alerts).map(({ daysLeft }) => daysLeft)).toEqual([-365, 30, -366]);
});

// Where the purpose stays the same, the new card with 22 days displaces the old one at -700. A
// card without an end can't displace it, because only expiry dates are compared.
test.each<[what: string, fields: Partial<Credential>, daysLeft: number[]]>([
  ['the same card', {}, [22]],
  ['one that spells out the name', { name: ' acls' }, [22]],
  ['one without an end', { expiresOn: undefined }, [-700]],
  ['one of another type', { type: 'pals' }, [-700, 22]],
  ['one of another name', { name: 'Instructor' }, [-700, 22]],
  ['one of another issuer', { issuer: 'Red Cross' }, [22]],
])('beside a card that ran out, %s leaves those with %j days left', (_what, fields, expected) => {
  const old = credentialOf({ id: 'old', type: 'acls', expiresOn: addDays(TODAY, -700) });
  const card = { ...old, id: 'new', expiresOn: addDays(TODAY, 22), ...fields };
  const left = credentialAlerts([old, card], TODAY).map(({ daysLeft }) => daysLeft);
  expect(left.sort((a, b) => a - b)).toEqual(expected);
});

test('two boards are two certifications', () => {
  // The two expiry days must differ. Cards of one purpose that share the latest date are all kept,
  // so equal days would give two alerts even if the issuer didn't count.
  const boards = ['ABEM', 'ABIM'].map((issuer, i) =>
    credentialOf({ id: issuer, type: 'board_cert', issuer, expiresOn: addDays(TODAY, 20 + i) }),
  );
  expect(credentialAlerts(boards, TODAY)).toHaveLength(2);
});

test.each([
  [[], undefined],
  [
    [30],
    {
      status: 'expiring',
      title: 'License 30 · TX · Expires in 30 days',
      subtitle: 'Renew it and update the expiry date',
    },
  ],
  [
    [10, 12],
    {
      status: 'expiring',
      title: '2 credentials expiring soon',
      subtitle: 'License 10 · TX · Expires in 10 days',
    },
  ],
  [
    [10, -1],
    {
      status: 'expired',
      title: '2 credentials expired or expiring',
      subtitle: 'License -1 · TX · Expired yesterday',
    },
  ],
])('sums up credentials with %j days left', (days, badge) => {
  expect(credentialBadge(credentialAlerts(expiringIn(...days), TODAY))).toEqual(badge);
});

test('reminders of all credentials come by date, and none for a day that is over', () => {
  const credentials = [...expiringIn(100, -1), credentialOf(), ...expiringIn(32)];
  // With 32 days left, the 60-day reminder fell 28 days before today and is dropped, while the
  // 30-day one is still 2 days ahead and comes first.
  const reminders = credentialReminders(credentials, addDays(TODAY, -7));
  expect(reminders.map(({ key }) => key)).toEqual([
    'credential:in 32:30',
    'credential:in 100:90',
    'credential:in 32:14',
    'credential:in 100:60',
    'credential:in 100:30',
    'credential:in 100:14',
  ]);
  expect(reminders[0]).toMatchObject({
    date: '2026-03-07',
    title: 'License 32 · TX expires in 30 days',
  });
  // Twenty credentials with five reminders each make 100, all still ahead, of which the default
  // limit keeps 48.
  expect(credentialReminders(expiringIn(...Array(20).fill(300)), TODAY)).toHaveLength(48);
});
