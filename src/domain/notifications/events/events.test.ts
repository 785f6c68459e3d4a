/*
 * Feeds small hand-made records to the event builders and checks which events come out, with their
 * texts, links and times. Most cases are set against one fixed noon in March 2026. The closeout
 * and invoice tests turn their first result into notice marks and pass these to later calls, to
 * show that a matter stays quiet until its date moves. The licence test goes further and runs the
 * planner day by day with one inbox that keeps growing.
 */
import { describe, expect, it, test } from 'vitest';
import { addDays } from '../../dates/calendar-days';
import { GLOBAL_DEFAULT_RULES } from '../../receipts/classification';
import type { Assignment } from '../../records/assignment';
import type { Credential } from '../../records/credential';
import type { StoredDraft } from '../../records/draft';
import type { HeldAlert } from '../../records/held-alert';
import type { InboxItem } from '../../records/inbox-item';
import type { Receipt } from '../../records/receipt';
import type { RecurringSeries } from '../../records/recurring-series';
import type { Shift } from '../../records/shift';
import { allDayShiftOf, local, shiftOf } from '../../shifts/test-records';
import { digestCopy } from '../notification-categories';
import type { NotificationEvent } from '../notification-event';
import { resolveNotificationPreferences } from '../notification-settings';
import { planNotifications } from '../plan-notifications';
import { shiftStartingKey } from '../shift-reminder-key';
import { credentialEvents, retirementEvents, taxEstimateEvents } from './deadline-events';
import {
  agingReceiptEvents,
  closeoutEvents,
  overdueInvoiceEvents,
  recurringDraftEvents,
} from './money-events';
import { shiftChangeEvents } from './news-events';
import { legacyNoticeMarks } from './notice-marks';
import { shiftCompletedEvents, shiftStartingEvents } from './shift-events';

/**
 * The sample shift starts 22 hours after this, so its reminders two hours, one hour and a night
 * before all still lie ahead.
 */
const NOW = local('2026-03-05 12:00');
/**
 * NIGHT copies these hours, so two cases can differ in nothing but whether quiet hours are on.
 */
const OFF = { enabled: false, start: '22:00', end: '09:00' };
const NIGHT = { ...OFF, enabled: true };

const timesOf = ({ title, body, notBefore }: NotificationEvent) => [title, body, notBefore];

describe('a shift that starts', () => {
  // Each case names only what it changes; otherwise the lead is two hours, quiet hours are off and
  // no alert is held.
  const starting = (
    shift: Shift,
    lead: Parameters<typeof shiftStartingEvents>[2] = '2h',
    quietHours = OFF,
    now = NOW,
    alerts: HeldAlert[] = [],
  ) => {
    const created = { createdAt: NOW, updatedAt: NOW };
    // Only the second hospital has a location, from which a shift without a place of its own can
    // take its time zone.
    const hospitals = [
      { id: 'h', name: 'Quillon Valley', ...created },
      { id: 'west', name: 'Pineridge', location: 'Denver, CO', ...created },
    ];
    const records = { shifts: [shift], assignments: [], hospitals };
    return shiftStartingEvents(records, now, lead, quietHours, { alerts });
  };
  const day = shiftOf('s', '2026-03-06 10:00', '2026-03-06 18:00', { location: 'Duluth, MN' });
  const times = '10:00 AM – 6:00 PM · Duluth, MN';

  // The last column is the earliest time of the alert. In the third row 08:00 lies in quiet hours,
  // which end at 09:00, when "in 2 hours" would no longer be true. The title therefore gives the
  // clock time, though the alert's own time stays 08:00.
  test.each([
    ['2h', OFF, 'in 2 hours', '2026-03-06 08:00'],
    ['1h', OFF, 'in 1 hour', '2026-03-06 09:00'],
    ['2h', NIGHT, 'today at 10:00 AM', '2026-03-06 08:00'],
    ['night_before', OFF, 'tomorrow at 10:00 AM', '2026-03-05 20:00'],
  ] as const)('is announced %s before, with quiet hours %o: %s', (lead, quiet, when, at) => {
    expect(starting(day, lead, quiet).map(timesOf)).toEqual([
      [`ED shift starts ${when}`, times, local(at)],
    ]);
  });

  // Once the planned moment has passed, a count of hours would be wrong: at 08:30 the shift is
  // only an hour and a half away. Midnight turns "tomorrow" into "today", and so do quiet hours at
  // 23:30, since the alert is then read in the morning.
  test.each([
    ['2026-03-06 08:30', '2h', OFF, 'today at 10:00 AM'],
    ['2026-03-05 23:30', 'night_before', OFF, 'tomorrow at 10:00 AM'],
    ['2026-03-06 00:30', 'night_before', OFF, 'today at 10:00 AM'],
    ['2026-03-05 23:30', 'night_before', NIGHT, 'today at 10:00 AM'],
  ] as const)('is announced late, at %s, as starting then', (now, lead, quiet, when) => {
    const id = shiftStartingKey(day, lead);
    // The held alert has this reminder's own key and fires at the shift's start, which is later
    // than each of the moments in the table.
    const [event] = starting(day, lead, quiet, local(now), [{ id, fireAt: day.start }]);
    expect(event?.title).toBe(`ED shift starts ${when}`);
  });

  it('is named with its hospital, unless its title has that already', () => {
    // The second title has the hospital's name in other capitals, so the comparison must ignore
    // case or the name would appear twice.
    const named = (title: string) => starting({ ...day, title, hospitalId: 'h' })[0]?.title;
    expect(named('Night shift')).toBe('Night shift at Quillon Valley starts in 2 hours');
    expect(named('ED nights quillon VALLEY')).toBe('ED nights quillon VALLEY starts in 2 hours');
  });

  it('has the hours of its hospital’s clock, also when the phone plans it from home', () => {
    // Clearing the location matters: with Duluth left in place, the shift would not depend on the
    // hospital in Denver. There, 10:00 on the test's clock is 9:00.
    const shift = { ...day, title: 'Pineridge', hospitalId: 'west', location: undefined };
    const body = '9:00 AM – 5:00 PM Mountain time';
    const textsOf = (lead: '2h' | 'night_before') =>
      starting(shift, lead).map((event) => [event.title, event.body]);
    // A title that counts hours needs no time zone, so only the body names it. The title for the
    // night before gives a clock time and has to name the zone as well.
    expect(textsOf('2h')).toEqual([['Pineridge starts in 2 hours', body]]);
    expect(textsOf('night_before')).toEqual([
      ['Pineridge starts tomorrow at 9:00 AM Mountain time', body],
    ]);
    // This shift has hours and lasts exactly 24 of them. Without the "+1" its start and end would
    // read the same.
    const wholeDay = { ...day, end: local('2026-03-07 10:00') };
    expect(starting(wholeDay)[0]?.body).toBe('10:00 AM – 10:00 AM +1 · Duluth, MN');
  });

  it('has no hours when its calendar gives none, and is announced in the evening', () => {
    const shift = allDayShiftOf('d', ['2026-03-07', '2026-03-09'], '-05:00', {
      title: 'Locums Duluth',
      location: 'Duluth, MN',
    });
    // Counted from the midnight that opens March 7, twelve hours lead to noon on the 6th, and that
    // time stands. Two hours would lead to 22:00, inside the quiet hours, but the alert is
    // expected at 20:00, the same as for the night before.
    for (const [lead, hour] of [
      ['2h', 20],
      ['night_before', 20],
      ['12h', 12],
    ] as const) {
      expect(starting(shift, lead, NIGHT).map(timesOf)).toEqual([
        ['Locums Duluth starts tomorrow', 'Duluth, MN', local(`2026-03-06 ${hour}:00`)],
      ]);
    }
  });

  it('is announced again when it moves, and not when it is called off, too far away or begun', () => {
    // A new start must give a new key, or the moved shift would pass for one that was already
    // announced.
    const moved = { ...day, start: local('2026-03-06 11:00') };
    expect(starting(moved)[0]?.key).not.toBe(starting(day)[0]?.key);

    const cancelled: Shift = { ...day, sourceState: 'cancelled' };
    expect(starting(cancelled)).toEqual([]);
    // With keptAt set, a cancelled shift is announced like any other.
    expect(starting({ ...cancelled, keptAt: NOW })).toHaveLength(1);
    expect(starting({ ...day, deletedAt: NOW })).toEqual([]);
    // This start is 15 days and one minute after NOW.
    expect(starting(shiftOf('far', '2026-03-20 12:01', '2026-03-20 20:00'))).toEqual([]);
    // A shift that starts at this very minute counts as begun.
    expect(starting(shiftOf('begun', '2026-03-05 12:00', '2026-03-05 20:00'))).toEqual([]);
  });
});

test('a shift is done for a day, unless it ended before the app began to notify', () => {
  // The first shift ended 23 hours before NOW, just within the day, and the last is still running.
  // The third has the hours of the second, so only its cancellation can keep it out.
  const shifts = [
    shiftOf('before', '2026-03-04 07:00', '2026-03-04 13:00'),
    shiftOf('done', '2026-03-04 19:00', '2026-03-05 07:00'),
    shiftOf('off', '2026-03-04 19:00', '2026-03-05 07:00', { sourceState: 'cancelled' }),
    shiftOf('now', '2026-03-05 07:00', '2026-03-05 19:00'),
  ];
  const doneSince = (since: string) =>
    shiftCompletedEvents({ shifts }, NOW, local(since)).map(({ key }) => key);
  expect(doneSince('2026-03-01 12:00')).toEqual(['shift_completed:before', 'shift_completed:done']);
  // What counts is the end of a shift: the one that ended at 13:00 is left out, and the one that
  // ended the next morning stays.
  expect(doneSince('2026-03-04 18:00')).toEqual(['shift_completed:done']);
});

test('a shift that a sync finds changed in two ways is told once', () => {
  const notices = (['moved', 'changed'] as const).map((kind) => ({
    shiftId: 's',
    kind,
    hasLinkedReceipts: true,
  }));
  // Without linked receipts even a cancelled shift gives no event, so the result holds the other
  // shift alone.
  const other = { shiftId: 'bare', kind: 'cancelled', hasLinkedReceipts: false } as const;
  expect(shiftChangeEvents([...notices, other], NOW)).toMatchObject([{ shiftId: 's' }]);
});

test('a licence that is renewed early is announced again before its new end', () => {
  // The id stays the same for both dates, as when a user edits the date of a saved credential.
  const license = (expiresOn: string): Credential => ({
    id: 'caqh',
    createdAt: NOW,
    updatedAt: NOW,
    type: 'caqh',
    expiresOn,
  });
  /** The days on which the user hears of it, of all from one to another. */
  const toldOn = (credential: Credential, from: string, to: string, inbox: InboxItem[]) => {
    const days: string[] = [];
    // Days are text such as "2026-01-31", which sorts in calendar order, so the loop can compare
    // them directly and includes the last day.
    for (let today = from; today <= to; today = addDays(today, 1)) {
      const plan = planNotifications({
        events: credentialEvents([credential], [], today),
        preferences: resolveNotificationPreferences(),
        inbox,
        now: local(`${today} 10:00`),
      });
      if (plan.inbox.length > 0) days.push(today);
      // This adds to the caller's own array. Later days, and the second call below, thus know what
      // was told before; without it the same reminder could be planned again day after day.
      inbox.push(...plan.inbox);
    }
    return days;
  };
  const inbox: InboxItem[] = [];
  // These days lie 120, 90, 60, 30 and 14 days before May 1.
  expect(toldOn(license('2026-05-01'), '2026-01-01', '2026-04-19', inbox)).toEqual([
    '2026-01-01',
    '2026-01-31',
    '2026-03-02',
    '2026-04-01',
    '2026-04-17',
  ]);
  // The inbox still holds the five reminders for the old date, yet the new one gets its full set,
  // again from 120 to 14 days ahead. The run goes on to the last day itself and finds nothing
  // more.
  expect(toldOn(license('2026-08-18'), '2026-04-20', '2026-08-18', inbox)).toEqual([
    '2026-04-20',
    '2026-05-20',
    '2026-06-19',
    '2026-07-19',
    '2026-08-04',
  ]);
});

test('an assignment is to be closed out once, and again after it was extended', () => {
  // The cast allows a record with just the fields that this test needs.
  const ended = (endDate: string) =>
    ({ id: 'a', title: 'Lakeshore', status: 'active', endDate }) as Assignment;
  const told = (endDate: string, today: string, noticed: string[]) =>
    closeoutEvents([ended(endDate)], noticed, today);

  const first = told('2026-06-30', '2026-07-01', []);
  expect(first).toMatchObject([{ title: 'Ready to close out Lakeshore?', url: '/closeout/a' }]);
  // The marks are taken from the events themselves, so the test covers the way from a told event
  // to the list that silences it.
  const { closeoutIds } = legacyNoticeMarks(first);
  expect(told('2026-06-30', '2026-07-02', closeoutIds)).toEqual([]);
  // The mark holds the old end date and no longer fits the new one.
  expect(told('2026-09-30', '2026-10-01', closeoutIds)).toHaveLength(1);
  // A bare id, without a date, silences the assignment whatever its end.
  expect(told('2026-09-30', '2026-10-01', ['a'])).toEqual([]);
});

test('a late payment is told once, and again when it misses a later date that was agreed on', () => {
  const told = (dueOn: string, today: string, noticed: string[]) => {
    // The invoice has no payment, so its whole $5,000.00 is open and one day past the due date is
    // enough for an event.
    const invoices = [{ id: 'i', sentOn: '2026-01-20', dueOn, amountCents: 500_000 }];
    const assignment = { id: 'a', title: 'Lakeshore', hospitalId: 'h', invoices };
    const assignments = [assignment as unknown as Assignment];
    const records = { assignments, hospitals: [], invoiceContacts: [] };
    return overdueInvoiceEvents(records, noticed, today);
  };
  const first = told('2026-02-20', '2026-02-21', []);
  expect(first).toHaveLength(1);
  const { invoiceIds } = legacyNoticeMarks(first);
  expect(told('2026-02-20', '2026-03-20', invoiceIds)).toEqual([]);
  // The due date moved from February 20 to March 31, so the earlier mark does not match.
  expect(told('2026-03-31', '2026-04-01', invoiceIds)).toHaveLength(1);
  expect(told('2026-03-31', '2026-04-01', ['i'])).toEqual([]);
});

test('old receipts without a shift are told once a day, whatever the phone’s date was', () => {
  // The day is one of February 2026. Fields come last in the record, so a case can replace any of
  // the defaults.
  const receipt = (id: string, day: number, fields: Partial<Receipt> = {}) => {
    const createdAt = local(`2026-02-${day} 12:00`);
    const lodging = { category: 'lodging', classification: 'reimbursable' };
    return { id, createdAt, reimbursement: 'none', ...lodging, ...fields } as Receipt;
  };
  // The shift decides who pays, unless the user has, or nobody does at any.
  const own = { classification: 'tax_deductible' } as const;
  // Seven days before NOW is noon on February 26, so "b" is old enough and "new" is not. Of the
  // rest only "a" counts too: its lodging can be paid back although it is marked as deductible.
  // The others drop out for one reason each: already submitted, dismissed, matched, a category
  // that no one pays back, or a choice the user made.
  const receipts = [
    receipt('a', 20, own),
    receipt('b', 25),
    receipt('new', 27),
    receipt('sent', 20, { reimbursement: 'submitted' }),
    receipt('dismissed', 20, { dismissedAt: NOW }),
    receipt('matched', 20),
    receipt('licence', 20, { ...own, category: 'licensing' }),
    receipt('meal', 20, { ...own, category: 'meals' }),
    receipt('own room', 20, { ...own, classificationSetByUser: true }),
  ];
  const owners = { assignments: [], hospitals: [], globalRules: GLOBAL_DEFAULT_RULES };
  const share = { receiptId: 'matched', shiftId: 's', amountCents: 100 };
  const allocations = [{ id: 'x', createdAt: NOW, ...share }];
  const titles = (lastAgingNoticeAt: string | null) =>
    agingReceiptEvents({ ...owners, receipts, allocations, lastAgingNoticeAt }, NOW, 7).map(
      (e) => e.title,
    );
  // Never told, told exactly 24 hours ago and told in a year still to come all let the notice
  // through.
  for (const last of [null, local('2026-03-04 12:00'), local('2031-01-01 12:00')]) {
    expect(titles(last)).toEqual(['2 receipts still unmatched']);
  }
  // Only 23 hours have passed here, so it is too soon.
  expect(titles(local('2026-03-04 13:00'))).toEqual([]);
});

test('the draft of a recurring cost is told on the day it is due', () => {
  // An empty merchant and a missing amount bring out the general words in the title and body.
  const fields = {
    merchant: { value: '', confidence: 1 },
    amountCents: { value: null, confidence: 1 },
  };
  // The space and the ampersand in the id show that the link encodes it; a plain "&" would cut the
  // draft's id short.
  const autoAdded = { seriesId: 'gas & co', dueDate: '2026-03-10' };
  const draft = { id: 'gas & co:2026-03', fields, autoAdded } as unknown as StoredDraft;
  const series = (autoAdd: boolean) => [{ id: 'gas & co', autoAdd } as RecurringSeries];
  // The draft is the same in both calls, so the series' setting alone decides.
  expect(recurringDraftEvents([draft], series(false))).toEqual([]);
  expect(recurringDraftEvents([draft], series(true))).toMatchObject([
    {
      title: 'Add the receipt for a recurring expense',
      body: 'A charge is due Mar 10, 2026. A draft is waiting; check the amount and date.',
      url: '/receipt/confirm?draftId=gas%20%26%20co%3A2026-03',
      notBefore: local('2026-03-10 09:00'),
      expiresAt: local('2026-03-17 09:00'),
    },
  ]);
});

test('a tax reminder opens the year that it speaks of, alone and with others', () => {
  // The dates for 2026 come first in the list, but the last of them was in January 2027. The first
  // still ahead is in April and belongs to 2027.
  const [april] = taxEstimateEvents('2027-04-08');
  expect(april).toMatchObject({
    body: expect.stringContaining('Q1 2027'),
    url: '/tax-summary?year=2027',
  });
  const plans = retirementEvents('2027-03-20', []);
  expect(plans.map(({ title, url }) => [title, url])).toEqual([
    ['Fund 2026 Solo 401(k) contributions', '/retirement?year=2026'],
    ['Open and fund a 2026 SEP-IRA', '/retirement?year=2026'],
  ]);
  // Both plans are for 2026, so their digest can keep the year in its link.
  expect(digestCopy('retirement_deadline', plans).url).toBe('/retirement?year=2026');
  const [ofThisYear] = retirementEvents('2027-12-10', []);
  // With a reminder from December added, no single year fits them all and the link names none.
  expect(digestCopy('retirement_deadline', [...plans, ofThisYear!]).url).toBe('/retirement');
});

test('a tax date is told a week before the business day on which it falls', () => {
  // June 15 is a Saturday.
  const [june] = taxEstimateEvents('2030-05-01');
  // The payment moves on to Monday, June 17, and the week is counted back from there, to June 10,
  // not from the 15th.
  expect(june).toMatchObject({
    title: 'Estimated tax due Jun 17, 2030',
    body: 'Your Q2 2030 federal estimated tax payment is due in 7 days.',
    notBefore: local('2030-06-10 09:00'),
    expiresAt: local('2030-06-17 09:00'),
  });
});
