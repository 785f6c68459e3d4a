import { expect, test } from 'vitest';
import { addDays } from '../dates/calendar-days';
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

/** A credential for each number of days that it has left. */
const expiringIn = (...days: number[]) =>
  days.map((left) => credentialOf({ id: `in ${left}`, expiresOn: addDays(TODAY, left) }));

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
  const alerts = credentialAlerts([credentialOf(), ...expiringIn(121, 31, 120, -400, 30)], TODAY);
  expect(alerts.map(({ daysLeft }) => daysLeft)).toEqual([-400, 30, 31, 120]);
  expect(todayCredentialAlerts(alerts).map(({ daysLeft }) => daysLeft)).toEqual([-400, 30]);
});

test.each([
  [[], undefined],
  [
    [30],
    {
      status: 'expiring',
      title: 'State license · TX · Expires in 30 days',
      subtitle: 'Renew it and update the expiry date',
    },
  ],
  [
    [10, 12],
    {
      status: 'expiring',
      title: '2 credentials expiring soon',
      subtitle: 'State license · TX · Expires in 10 days',
    },
  ],
  [
    [10, -1],
    {
      status: 'expired',
      title: '2 credentials expired or expiring',
      subtitle: 'State license · TX · Expired yesterday',
    },
  ],
])('sums up credentials with %j days left', (days, badge) => {
  expect(credentialBadge(credentialAlerts(expiringIn(...days), TODAY))).toEqual(badge);
});

test('reminders of all credentials come by date, and none for a day that is over', () => {
  const credentials = [...expiringIn(100, -1), credentialOf(), ...expiringIn(32)];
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
    title: 'State license · TX expires in 30 days',
  });
  expect(credentialReminders(expiringIn(...Array(20).fill(300)), TODAY)).toHaveLength(48);
});
