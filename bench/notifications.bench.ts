/*
 * Times what one delivery of notifications works out over ten years of records, first with new
 * lists and then with only the receipts and shifts replaced. The records are joined by timesheets,
 * expiring licenses and some empty lists, and pass through JSON once. `deliver` turns such a state
 * into events and plans from them, and the plan is dropped. Only the second measurement has a
 * budget and can make the run fail.
 */
import { storedEvents, type NotifiedState } from '@/domain/notifications/events/stored-events';
import { resolveNotificationPreferences } from '@/domain/notifications/notification-settings';
import { planNotifications } from '@/domain/notifications/plan-notifications';
import { DEFAULT_CLOUD_BACKUP_SETTINGS } from '@/domain/records/cloud-backup-settings';
import type { Credential } from '@/domain/records/credential';
import type { Timesheet } from '@/domain/records/timesheet';
import { addDays } from '../src/domain/dates/calendar-days';
import { atMost, printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const NOW = '2025-12-30T18:00:00.000Z';
const STAMPS = { createdAt: NOW, updatedAt: NOW };

const records = tenYearStore();

/** One for each week of work. */
const timesheets = records.assignments.flatMap(({ id, startDate }) =>
  [0, 7, 14, 21].map((days): Timesheet => ({
    ...STAMPS,
    id: `${id}-${days}`,
    assignmentId: id,
    periodStart: addDays(startDate, days),
    periodEnd: addDays(startDate, days + 6),
    lines: [],
    status: 'approved',
  })),
);

/**
 * The licenses expire from 2026-02-01 for `i` = 0 to 2026-06-01 for `i` = 4, all after `NOW`. The
 * fixed 0 before the month holds only up to `i` = 7.
 */
const credentials = (['MN', 'SD', 'WI', 'ND', 'IA'] as const).map((state, i): Credential => ({
  ...STAMPS,
  id: `license${i}`,
  type: 'state_license',
  state,
  expiresOn: `2026-0${i + 2}-01`,
}));

const text = JSON.stringify({
  ...records,
  timesheets,
  credentials,
  cmeActivities: [],
  offers: [],
  drafts: [],
  recurringSeries: [],
  cloudBackup: DEFAULT_CLOUD_BACKUP_SETTINGS,
  notificationsSince: '2016-01-04T13:00:00.000Z',
  lastAgingNoticeAt: null,
  closeoutNoticeIds: [],
  // The engine's release for computers writes no amounts, so all late payments are known.
  overdueNoticeIds: records.assignments.flatMap(({ invoices = [] }) =>
    invoices.map(({ id }) => id),
  ),
  timesheetNoticeKeys: [],
  retirementReminderKeys: [],
});
const parsed = JSON.parse(text) as NotifiedState;

const preferences = resolveNotificationPreferences({
  categories: { shift_starting: true, shift_completed: true, tax_estimate_due: true },
});

function deliver(state: NotifiedState): void {
  const phone = { alerts: [] };
  const events = storedEvents(state, { now: NOW, preferences, phone, agingReceiptDays: 7 });
  planNotifications({ events, preferences, inbox: [], phone, now: NOW });
}

/** Lists of which nothing is known yet, but for the shares of receipts: each start checks those. */
function changeAll(): void {
  // A copied array is a new object that holds the same records, so what was remembered for the old
  // list no longer applies to it. Parts that are not lists go through as they are.
  const parts = Object.entries(parsed).map(([key, part]) => [
    key,
    Array.isArray(part) ? [...part] : part,
  ]);
  // `allocations` has to follow the spread, or the copy made above would win.
  deliver({ ...Object.fromEntries(parts), allocations: parsed.allocations });
}

/** The matches are as they were: the badge of the Receipts tab has looked at them by then. */
function changeReceiptAndShift(): void {
  deliver({ ...parsed, receipts: [...parsed.receipts], shifts: [...parsed.shifts] });
}

const thousand = JSON.stringify(parsed.receipts.slice(0, 1_000));

// With the tolerance in `printRatios`, a budget of 1.6 fails above 1.6 × 1.1 = 1.76.
printRatios(
  'What a delivery of notifications works out, against JSON.parse of 1,000 receipts',
  () => JSON.parse(thousand),
  {
    'when nothing is known yet, as in the background': changeAll,
    'after a changed receipt and shift': atMost(
      1.6,
      'the 16 ms of one frame',
      changeReceiptAndShift,
    ),
  },
);
