import { beforeEach, expect, it, vi } from 'vitest';
import type { Shift } from '@/domain/records/shift';
import { candidateOf, local, shiftOf } from '@/domain/shifts/test-records';
import { findById } from '@/domain/values/find-by-id';
import { appActivity } from '@/platform/app-activity';
import type { PhoneNotification, WaitingNotification } from '@/platform/notifications.types';
import type { StoreState } from '@/store/state';
import { initialState, useStore } from '@/store/store';
import { NOW, setClock, startFresh, state } from '@/store/test-store';
import { createLocalSession } from '../session/session';
import { signOut } from '../session/sign-out';
import {
  clearNotifications,
  notifyCalendarSync,
  refreshNotifications,
  watchLeaving,
  watchShiftReminders,
} from './delivery';

const phone = vi.hoisted(() => ({
  permission: 'on' as 'on' | 'ask',
  calls: [] as string[],
  waiting: new Map<string, WaitingNotification>(),
  /** The titles of what it has brought. */
  heard: [] as (string | null)[],
  /** Brings what has waited for this time. */
  ringDue() {
    for (const [id, { title, data }] of phone.waiting) {
      if (Date.parse((data as { fireAt: string }).fireAt) > Date.now()) continue;
      phone.heard.push(title);
      phone.waiting.delete(id);
    }
  },
  /** The next call of this name does this instead. */
  instead: undefined as [name: string, run: () => Promise<void>] | undefined,
  isSaved: true as boolean | Promise<boolean>,
}));

vi.mock('@/platform/notifications', () => {
  const call = async (name: string, about: unknown = '') => {
    phone.calls.push(`${name} ${about}`.trim());
    const [wanted, run] = phone.instead ?? [];
    if (wanted !== name) return;
    phone.instead = undefined;
    await run?.();
  };
  return {
    notifications: {
      permission: async () => phone.permission,
      show({ id, title }: PhoneNotification) {
        phone.heard.push(title);
        return call('show', id);
      },
      async schedule(notification: PhoneNotification) {
        await call('schedule', notification.id);
        phone.waiting.set(notification.id, notification);
      },
      async cancel(id: string) {
        await call('cancel', id);
        phone.waiting.delete(id);
      },
      listScheduled: async () => [...phone.waiting.values()],
      async cancelAll() {
        await call('cancelAll');
        phone.waiting.clear();
      },
      dismissAll: () => call('dismissAll'),
      setBadge: (count: number) => call('badge', count),
    },
  };
});
vi.mock('@/store/store', async (original) => ({
  ...(await original<typeof import('@/store/store')>()),
  saveNow: async () => phone.isSaved,
}));

startFresh();

const session = createLocalSession(NOW);

beforeEach(() => {
  Object.assign(phone, { permission: 'on', calls: [], instead: undefined, isSaved: true });
  phone.waiting.clear();
  useStore.setState({ session });
});

/** An invoice that is late since the 20th of February; gives the key of its alert. */
function waitForPayment(id = 'i'): string {
  const hospitalId = state().saveHospital({ name: 'Lakeshore General' });
  state().saveAssignment({
    hospitalId,
    title: 'Lakeshore',
    startDate: '2026-01-05',
    endDate: '2026-12-31',
    status: 'active',
    invoices: [{ id, sentOn: '2026-01-20', dueOn: '2026-02-20', amountCents: 500_000 }],
  });
  return `invoice_overdue:${id}:2026-02-20`;
}

/** A shift that starts tomorrow, with reminders on. */
function workTomorrow(): Shift {
  useStore.setState({ notificationPreferences: { categories: { shift_starting: true } } });
  const start = '2026-03-03T22:00:00.000Z';
  const end = '2026-03-04T10:00:00.000Z';
  const id = state().saveShift({ title: 'ED shift', start, end, source: 'google' });
  return findById(state().shifts, id)!;
}

/** A phone on which the app can be put away. */
function phoneToLeave() {
  let tell: Parameters<typeof appActivity.subscribe>[0] = () => {};
  const subscribe = vi.spyOn(appActivity, 'subscribe').mockImplementation((listener) => {
    tell = listener;
    return () => {};
  });
  return { leave: () => tell('background'), restore: () => subscribe.mockRestore() };
}

const inboxIds = () => state().notificationInbox.map(({ id }) => id);

it('runs one delivery after the other, and clears in its turn', async () => {
  const key = waitForPayment();
  const all = [refreshNotifications(), refreshNotifications(), clearNotifications()];
  await Promise.all(all);
  expect(phone.calls).toEqual([
    `show ${key}`,
    'badge 1',
    'badge 1',
    'cancelAll',
    'dismissAll',
    'badge 0',
  ]);
  expect(inboxIds()).toEqual([key]);
  expect(state().overdueNoticeIds).toEqual(['i:2026-02-20']);
});

it('keeps what it told when the phone fails, or never answers, and goes on', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(NOW) });
  const answers = [
    () => Promise.reject(new Error('Out of order')),
    () => new Promise<void>(() => {}),
  ];
  for (const [i, run] of answers.entries()) {
    const key = waitForPayment(`${i}`);
    phone.instead = ['show', run];
    const failed = expect(refreshNotifications()).rejects.toThrow();
    const next = refreshNotifications();
    await vi.advanceTimersByTimeAsync(10_000);
    await failed;
    await next;
    expect(inboxIds()).toContain(key);
  }
  expect(phone.calls.at(-1)).toBe('badge 2');
});

it('fills the inbox while alerts are off, and doesn’t make up for them later', async () => {
  const key = waitForPayment();
  phone.permission = 'ask';
  await refreshNotifications();
  expect(phone.calls).toEqual([]);
  expect(inboxIds()).toEqual([key]);
  phone.permission = 'on';
  await refreshNotifications();
  expect(phone.calls).toEqual(['badge 1']);
});

it('shows nothing that the next start would show again, but leaves reminders on the phone', async () => {
  waitForPayment();
  workTomorrow();
  phone.isSaved = false;
  await refreshNotifications();
  expect(phone.calls).toEqual([expect.stringMatching(/^schedule shift_starting:/), 'badge 1']);
});

it('schedules reminders also while a save never ends', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(NOW) });
  waitForPayment();
  workTomorrow();
  phone.isSaved = new Promise(() => {});
  const told = refreshNotifications();
  await vi.advanceTimersByTimeAsync(20_000);
  await told;
  expect(phone.calls).toEqual([expect.stringMatching(/^schedule shift_starting:/), 'badge 1']);
});

it('lets an alert wait for the end of the quiet hours only while there is reason for it', async () => {
  const payment = waitForPayment();
  const quietHours = { enabled: true, start: '00:00', end: '23:59' };
  useStore.setState({ notificationPreferences: { categories: {}, quietHours } });
  state().setCloudBackup({ enabled: true, failureStreak: { since: NOW, notified: false } });
  const waiting = async () => {
    await refreshNotifications();
    return [...phone.waiting.keys()].sort();
  };
  const both = [`backup_failed:${NOW}`, payment];
  expect(await waiting()).toEqual(both);
  expect(await waiting()).toEqual(both);
  state().setCloudBackup({ failureStreak: null });
  expect(await waiting()).toEqual([payment]);
});

it('tells in the morning only what the user has not looked at by then', async () => {
  const titles = () => [...phone.waiting.values()].map(({ title }) => title).sort();
  const candidates = ['a', 'b', 'c'].map((id) =>
    candidateOf(id, '2026-03-20 07:00', '2026-03-20 19:00'),
  );
  const shift = workTomorrow();
  const quietHours = { enabled: true, start: '00:00', end: '23:59' };
  useStore.setState({
    candidates,
    changedShiftIds: [shift.id],
    notificationPreferences: { categories: {}, quietHours },
  });
  await notifyCalendarSync(candidates, [
    { shiftId: shift.id, kind: 'moved', hasLinkedReceipts: true },
  ]);
  expect(titles()).toEqual(['3 new possible shifts', 'Shift changed in your calendar']);

  const { leave, restore } = phoneToLeave();
  const stop = watchLeaving();
  state().confirmShiftChange(shift.id);
  state().ignoreCandidates(['a', 'b'], 'event');
  leave();
  await vi.waitFor(() => expect(titles()).toEqual(['1 new possible shift']));
  stop();
  restore();
  expect(state().notificationInbox.map(({ title }) => title)).toContain('1 new possible shift');
});

it('tells in one alert in the morning what came in one by one at night', async () => {
  const candidates = ['a', 'b', 'c', 'd', 'added', 'new'].map((id) =>
    candidateOf(id, '2026-03-20 07:00', '2026-03-20 19:00'),
  );
  const times = ['2026-03-20 07:00', '2026-03-20 19:00'] as const;
  const added = shiftOf('added', ...times, { origin: 'calendar_auto' });
  const quietHours = { enabled: true, start: '00:00', end: '23:59' };
  useStore.setState({ shifts: [added], notificationPreferences: { categories: {}, quietHours } });
  const titles = () => [...phone.waiting.values()].map(({ title }) => title).sort();
  const find = async (id: string) => {
    const candidate = findById(candidates, id)!;
    useStore.setState((current) => ({ candidates: [...current.candidates, candidate] }));
    await notifyCalendarSync(
      id === 'added' ? [] : [candidate],
      [],
      id === 'added' ? [candidate] : [],
    );
  };
  for (const id of ['a', 'added', 'b', 'c']) await find(id);
  expect(titles()).toEqual(['3 new possible shifts', 'Added 1 shift from your calendar']);
  state().ignoreCandidates(['a', 'b'], 'event');
  await find('d');
  expect(titles()).toEqual(['2 new possible shifts', 'Added 1 shift from your calendar']);

  state().ignoreCandidates(['c', 'd'], 'event');
  state().deleteShift('added');
  await find('new');
  expect(titles()).toEqual(['1 new possible shift']);
  expect(state().notificationInbox).toHaveLength(3);
});

it('knows which reminders came by what the phone took', async () => {
  workTomorrow();
  const noted = async () => {
    await refreshNotifications();
    return state().alertsOnPhone;
  };
  const reminder = { id: expect.any(String), fireAt: '2026-03-03T20:00:00.000Z' };
  phone.instead = ['schedule', () => Promise.reject(new Error('Out of order'))];
  await expect(noted()).rejects.toThrow();
  expect(state().alertsOnPhone).toEqual([]);
  expect(await noted()).toEqual([reminder]);
  phone.permission = 'ask';
  expect(await noted()).toEqual([]);
  expect(phone.waiting.size).toBe(0);
  phone.permission = 'on';
  expect(await noted()).toEqual([reminder]);
  await clearNotifications();
  expect(state().alertsOnPhone).toEqual([]);
});

it('says nothing once the user has signed out, also when a sync ends later', async () => {
  workTomorrow();
  await refreshNotifications();
  expect(phone.waiting.size).toBe(1);
  const running = refreshNotifications();
  await signOut();
  await running;
  await refreshNotifications();
  expect(phone.waiting.size).toBe(0);
  useStore.setState({ session });
  await refreshNotifications();
  expect(phone.waiting.size).toBe(1);
});

it('takes the reminder of a shift back when its calendar calls it off', async () => {
  const shift = workTomorrow();
  await refreshNotifications();
  expect(phone.waiting.size).toBe(1);
  useStore.setState({
    shifts: [{ ...shift, sourceState: 'cancelled' }],
    changedShiftIds: [shift.id],
  });
  await notifyCalendarSync([], [{ shiftId: shift.id, kind: 'cancelled', hasLinkedReceipts: true }]);
  expect(phone.waiting.size).toBe(0);
  expect(state().notificationInbox).toMatchObject([{ category: 'sync_problem' }]);
});

it('takes a reminder that the phone has yet to bring back only if it no longer holds', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const shift = workTomorrow();
  const { notificationPreferences } = state();
  const isLeftAfter = async (change: Partial<StoreState>) => {
    const before = { session, shifts: [shift], notificationPreferences };
    useStore.setState({ ...initialState, ...before }, true);
    phone.waiting.clear();
    setClock(NOW);
    await refreshNotifications();
    const [reminder = ''] = phone.waiting.keys();
    setClock('2026-03-03T20:30:00.000Z');
    useStore.setState(change);
    await refreshNotifications();
    return phone.waiting.has(reminder);
  };
  const soon = { ...notificationPreferences, shiftStartingLead: '12h' } as const;
  expect(await isLeftAfter({})).toBe(true);
  expect(await isLeftAfter({ notificationPreferences: soon })).toBe(true);
  const moved = { ...shift, start: '2026-03-03T21:30:00.000Z' };
  expect(await isLeftAfter({ shifts: [moved] })).toBe(false);
  expect(await isLeftAfter({ shifts: [] })).toBe(false);
});

it('names the hour that holds, however often a shift moves after its reminder', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  // Also on a phone whose storage is full.
  phone.isSaved = false;
  useStore.setState({
    notificationPreferences: {
      categories: { shift_starting: true },
      shiftStartingLead: 'night_before',
      quietHours: { enabled: true, start: '22:00', end: '05:00' },
    },
  });
  for (const [time, start, ...heard] of [
    ['03 12:00', '09:00'],
    ['03 21:00', '07:00', 'tomorrow at 9:00 AM', 'tomorrow at 7:00 AM'],
    ['03 21:10', '07:00'],
    ['03 21:20', '11:00', 'tomorrow at 11:00 AM'],
    ['03 21:30', '07:00', 'tomorrow at 7:00 AM'],
    ['03 23:00', '09:00'],
    ['04 05:00', '09:00', 'today at 9:00 AM'],
    ['04 05:10', '09:00'],
  ]) {
    setClock(local(`2026-03-${time}`));
    phone.heard = [];
    phone.ringDue();
    useStore.setState({ shifts: [shiftOf('s', `2026-03-04 ${start}`, '2026-03-04 21:00')] });
    await refreshNotifications();
    expect(phone.heard, time).toEqual(heard.map((when) => `ED shift starts ${when}`));
  }
});

it('reminds of a shift that was called off once the user keeps it', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(NOW) });
  const shift = workTomorrow();
  useStore.setState({ shifts: [{ ...shift, sourceState: 'cancelled' }] });
  await refreshNotifications();
  expect(phone.waiting.size).toBe(0);
  const stop = watchShiftReminders();
  state().keepCancelledShift(shift.id);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(phone.waiting.size).toBe(1);
  stop();
});

it('tells no news of what is gone by its turn', async () => {
  const shift = workTomorrow();
  const news = { shiftId: shift.id, kind: 'moved', hasLinkedReceipts: true } as const;
  const told = notifyCalendarSync([], [news]);
  useStore.setState({ ...initialState, session }, true);
  await told;
  expect(phone.calls).toEqual(['badge 0']);
  expect(inboxIds()).toEqual([]);
});

it('follows a burst of changed shifts once, and none while their reminders are off', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(NOW) });
  const stop = watchShiftReminders();
  const { id, ...shift } = workTomorrow();
  state().saveShift({ ...shift, id, title: 'Night shift' });
  await vi.advanceTimersByTimeAsync(999);
  expect(phone.calls).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(phone.calls).toEqual([expect.stringMatching(/^schedule /), 'badge 0']);

  useStore.setState({ notificationPreferences: { categories: {} } });
  state().deleteShift(id);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(phone.calls).toHaveLength(2);
  stop();
});

it('reminds of a shift also when the user leaves the app right after saving it', async () => {
  const { leave, restore } = phoneToLeave();
  const stop = watchShiftReminders();
  leave();
  workTomorrow();
  leave();
  await vi.waitFor(() => expect(phone.calls).toHaveLength(2));
  expect(phone.waiting.size).toBe(1);
  leave();
  await refreshNotifications();
  expect(phone.calls.slice(2)).toEqual(['badge 0']);
  stop();
  restore();
});

it('sets the alarms anew when the app starts: a forced stop has ended them', async () => {
  workTomorrow();
  await refreshNotifications();
  phone.calls = [];
  vi.resetModules();
  const restarted = await import('./deliver-plan');
  const { localChannel } = await import('./local-channel');
  const scheduled = await localChannel.listScheduled();
  for (const calls of [1, 1]) {
    await restarted.deliverPlan(localChannel, { present: [], scheduled }, () => {});
    expect(phone.calls).toHaveLength(calls);
  }
});
