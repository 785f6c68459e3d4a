/*
 * Follows a notification from its event to the phone: first how quiet hours move a moment, then
 * what a plan puts into the inbox, presents, schedules and reports as delivered, and last how the
 * schedule is reconciled with the alerts the phone already holds. The plan cases share small event
 * builders and one wrapper that supplies noon as the present and an empty inbox. Some feed the
 * inbox of one plan into the next, as repeated planning would.
 */
import { describe, expect, it, test } from 'vitest';
import type { NotificationPreferences, QuietHours } from '../records/notification-preferences';
import { local } from '../shifts/test-records';
import { markInboxRead, mergeInbox } from './inbox';
import { diffSchedule, type LocalAlert } from './local-alert';
import type { NotificationEvent } from './notification-event';
import { resolveNotificationPreferences } from './notification-settings';
import { planNotifications } from './plan-notifications';
import { outsideQuietHours, timedAlertTime } from './quiet-hours';

const between = (start: string, end: string): QuietHours => ({ enabled: true, start, end });
const NIGHT = between('22:00', '07:00');

describe('quiet hours', () => {
  // Each row gives the quiet hours, a moment and where it ends up. The start belongs to the quiet
  // hours and the end doesn't, seconds are dropped, and equal start and end leave nothing quiet.
  // In the last row 02:30 is skipped by the clock: 180 minutes after 23:30 it reads 03:30, so the
  // search goes minute by minute and stops at 03:00.
  test.each([
    [NIGHT, '2026-03-02 22:00', '2026-03-03 07:00'],
    [NIGHT, '2026-03-02 23:30:45', '2026-03-03 07:00'],
    [NIGHT, '2026-03-03 06:59:59', '2026-03-03 07:00'],
    [NIGHT, '2026-03-03 07:00', '2026-03-03 07:00'],
    [between('08:00', '12:00'), '2026-03-03 09:15', '2026-03-03 12:00'],
    [between('08:00', '08:00'), '2026-03-03 08:00', '2026-03-03 08:00'],
    [{ ...NIGHT, enabled: false }, '2026-03-02 23:00', '2026-03-02 23:00'],
    // The clocks go forward, back, and forward over the very end.
    [NIGHT, '2026-03-07 23:30', '2026-03-08 07:00'],
    [NIGHT, '2026-10-31 23:30', '2026-11-01 07:00'],
    [between('22:00', '02:30'), '2026-03-07 23:30', '2026-03-08 03:00'],
  ])('of %o move %s to %s', (quietHours, moment, expected) => {
    const moved = outsideQuietHours(new Date(local(moment)), quietHours);
    expect(moved.toISOString()).toBe(local(expected));
  });

  test('go by the clock of where the phone is', () => {
    // 06:30 here is 05:30 in Denver. The 90 minutes left until 07:00 there lead to 08:00 here.
    const moved = outsideQuietHours(new Date(local('2026-03-03 06:30')), NIGHT, 'America/Denver');
    expect(moved.toISOString()).toBe(local('2026-03-03 08:00'));
  });

  test('never make a reminder come too late', () => {
    const at = (time: string) => new Date(local(`2026-03-03 ${time}`));
    // Waiting would end at 07:00, the very moment of expiry, which counts as too late. One minute
    // more, as in the next line, and the reminder waits.
    expect(timedAlertTime(at('05:00'), at('07:00'), NIGHT)).toEqual(at('05:00'));
    expect(timedAlertTime(at('05:00'), at('07:01'), NIGHT)).toEqual(at('07:00'));
  });
});

const NOON = local('2026-03-02 12:00');
const HIGH = { priority: 'high' } as const;

type Fields = Partial<Pick<NotificationEvent, 'priority' | 'notBefore' | 'expiresAt' | 'isGroup'>>;

const about = (key: string, fields: Fields = {}) => ({
  key,
  title: `About ${key}`,
  body: '',
  url: `/${key}`,
  priority: 'normal' as const,
  ...fields,
});

const found = (key: string, fields?: Fields): NotificationEvent => ({
  category: 'shift_discovered',
  candidateId: key,
  ...about(key, fields),
});
const late = (key: string, fields?: Fields): NotificationEvent => ({
  category: 'invoice_overdue',
  invoiceId: key,
  dueOn: '2026-02-20',
  ...about(key, fields),
});
/**
 * Has a time of its own, so it stays out of the inbox until then, and its category isn't held back
 * by the daily cap.
 */
const starting = (key: string, notBefore: string): NotificationEvent => ({
  category: 'shift_starting',
  shiftId: key,
  ...about(key, { ...HIGH, notBefore: local(notBefore) }),
});

type Options = Partial<Omit<Parameters<typeof planNotifications>[0], 'events' | 'preferences'>> &
  Pick<NotificationPreferences, 'dailyCap' | 'quietHours'>;

/**
 * Unless a test says otherwise, quiet hours are off and the cap is 8, as the resolver fills in the
 * defaults. Offers are switched off so that a test can show one being dropped.
 */
function plan(events: NotificationEvent[], options: Options = {}) {
  const { now = NOON, inbox = [], suppressedKeys, ...choices } = options;
  const categories = { shift_starting: true, offer_received: false };
  const preferences = resolveNotificationPreferences({ categories, ...choices });
  return planNotifications({ events, preferences, inbox, suppressedKeys, now });
}

const ids = (list: readonly { id: string }[]) => list.map(({ id }) => id);

describe('a plan', () => {
  it('tells each event once, those of a category together, and the urgent first', () => {
    const offer = { category: 'offer_received', offerId: 'o', ...about('offer') } as const;
    // The second `a`, the suppressed `known`, the `seen` from the inbox, `old`, which expires at
    // this very moment, and the offer all drop out. `a` and `b` form one group, while `added`
    // stands alone as a group of its own.
    const told = plan(
      [
        found('a'),
        found('a'),
        found('known'),
        found('seen'),
        found('old', { expiresAt: NOON }),
        offer,
        found('b'),
        found('added', { isGroup: true }),
        late('due', HIGH),
      ],
      { inbox: plan([found('seen')]).inbox, suppressedKeys: ['known'] },
    );
    // All are created at the same moment, so the order is that of the groups: the high priority
    // first, then equals as they came. The digest's id is made of its first key and its size.
    expect(told.inbox).toMatchObject([
      { id: 'due', title: 'About due', url: '/due', keys: ['due'], priority: 'high' },
      { id: 'digest:a:2', title: '2 new possible shifts', url: '/review', keys: ['a', 'b'] },
      { id: 'added', title: 'About added' },
    ]);
    expect(ids(told.present)).toEqual(['due', 'digest:a:2', 'added']);
    // Delivered events keep the order in which they were given, not that of the alerts.
    expect(told.delivered.map(({ key }) => key)).toEqual(['a', 'b', 'added', 'due']);
  });

  it('leaves a reminder on the phone until its time has come, and then notes it', () => {
    const reminder = starting('s', '2026-03-02 17:00');
    const before = plan([reminder]);
    expect(before).toMatchObject({ inbox: [], present: [], delivered: [] });
    expect(before.scheduled).toEqual([
      { id: 's', title: 'About s', body: '', url: '/s', fireAt: reminder.notBefore },
    ]);
    const time = reminder.notBefore;
    // A time equal to now counts as come. Nothing is presented, because the alert is taken to have
    // come from the phone itself.
    const after = plan([reminder], { now: time! });
    expect(after).toMatchObject({ present: [], scheduled: [], delivered: [reminder] });
    expect(after.inbox).toMatchObject([{ id: 's', createdAt: time, alertAt: time }]);
  });

  it('holds back what the day has no room for, but no shift', () => {
    // These eight had their time at 09:00, so by noon they count as alerts of the day and use up
    // the default cap.
    const busy = plan(
      Array.from({ length: 8 }, (_, i) => late(`${i}`, { notBefore: local('2026-03-02 09:00') })),
    );
    expect(busy.inbox).toHaveLength(8);
    const rest = plan([late('more'), starting('tonight', '2026-03-02 17:00')], {
      inbox: busy.inbox,
    });
    expect(rest.present).toEqual([]);
    expect(rest.inbox).toMatchObject([{ id: 'more' }]);
    // Without `alertAt`, a later plan doesn't take the item for one that has rung or still waits.
    expect(rest.inbox[0]).not.toHaveProperty('alertAt');
    expect(ids(rest.scheduled)).toEqual(['tonight']);
  });

  it('gives the last room of a day to what matters most', () => {
    const evening = { notBefore: local('2026-03-02 18:00') };
    const events = [
      found('nudge', { ...HIGH, ...evening }),
      late('later', { notBefore: local('2026-03-02 19:00') }),
      late('b', evening),
      late('a', evening),
      late('high', { ...HIGH, notBefore: local('2026-03-02 20:00') }),
      late('tomorrow', { notBefore: local('2026-03-03 18:00') }),
      starting('shift', '2026-03-02 21:00'),
    ];
    // Category rank decides first, then priority, time and id. So `nudge` comes last despite its
    // high priority, `high` beats earlier invoices, and `a` precedes `b` at the same time.
    const expected = ['shift', 'high', 'a', 'b', 'later', 'nudge'];
    for (let room = 1; room <= expected.length; room += 1) {
      const { scheduled } = plan(events, { dailyCap: room });
      // Compared as sets, since the schedule is sorted by time, not importance. `tomorrow` is
      // there for every cap because its day has its own count. With room for one, the shift takes
      // it.
      expect(new Set(ids(scheduled))).toEqual(new Set([...expected.slice(0, room), 'tomorrow']));
    }
  });

  it('waits for the end of quiet hours, unless it was read by then', () => {
    const options = { now: local('2026-03-02 23:00'), quietHours: NIGHT };
    const { inbox, present, scheduled } = plan([late('i')], options);
    const morning = local('2026-03-03 07:00');
    expect(inbox).toMatchObject([{ createdAt: options.now, alertAt: morning }]);
    expect(present).toEqual([]);
    expect(scheduled).toMatchObject([{ id: 'i', fireAt: morning }]);

    // The event's key is known from the inbox by now, so this alert comes from the waiting item,
    // not from the event.
    expect(plan([late('i')], { ...options, inbox }).scheduled).toEqual(scheduled);
    const read = markInboxRead(mergeInbox([], inbox), 'all', options.now);
    expect(plan([late('i')], { ...options, inbox: read }).scheduled).toEqual([]);
  });

  it('leaves the 48 earliest on the phone', () => {
    // From 31 May back to 2 April, the latest first, one a day so that the daily cap plays no
    // part. The 48 that stay reach to 19 May.
    const days = Array.from({ length: 60 }, (_, i) => new Date(2026, 4, 31 - i, 9).toISOString());
    const { scheduled } = plan(days.map((notBefore, i) => late(`${i}`, { notBefore })));
    expect(scheduled.map(({ fireAt }) => fireAt)).toEqual(days.toReversed().slice(0, 48));
  });
});

test('the phone keeps what is planned, and what it has yet to bring', () => {
  const alert = (id: string, time: string, title = id): LocalAlert => ({
    id,
    title,
    body: '',
    url: '/',
    fireAt: time && local(`2026-03-02 ${time}`),
  });
  const planned = [alert('same', '17:00'), alert('moved', '18:00'), alert('lost', '19:00')];
  const onPhone = [
    alert('same', '17:00'),
    alert('moved', '17:00'),
    alert('lost', ''),
    alert('off', '17:00'),
    alert('late', '11:59'),
  ];
  // `same` is left alone. `moved` and `lost` differ in time, so they are cancelled and scheduled
  // anew, and `off` is no longer planned. `late` isn't planned either, but its time was a minute
  // ago, so it isn't cancelled.
  expect(diffSchedule(planned, onPhone, Date.parse(NOON))).toEqual({
    cancel: ['moved', 'lost', 'off'],
    schedule: planned.slice(1),
  });
});
