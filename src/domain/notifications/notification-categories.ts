/*
 * Holds the one table of notification categories, with their settings texts, defaults, priorities
 * and the words for several events at once. The category type, the list of names and the schema
 * are all derived from the table's keys, so a category is added by adding an entry.
 * `categoryPriority` and `digestCopy` look entries up through `infoOf`, which throws for a name
 * that the table lacks. The order of the entries matters, because the list of names takes it over.
 */
import { z } from 'zod';
import { pathTo } from '../paths';
import { plural, pluralVerb } from '../text/phrases';
import type { Id } from '../values/id';

/** Which alerts come first when a day has room for few. */
export const CategoryPrioritySchema = z.enum(['nudge', 'timely', 'critical']);
/**
 * Belongs to a category as a whole, unlike `NotificationPriority` below, whose values are low,
 * normal and high.
 */
export type CategoryPriority = z.infer<typeof CategoryPrioritySchema>;

/**
 * Numbers make the priorities comparable, the larger one being the more urgent: critical at 2
 * comes before timely at 1 and nudge at 0.
 */
export const CATEGORY_PRIORITY_RANK: Readonly<Record<CategoryPriority, number>> = {
  critical: 2,
  timely: 1,
  nudge: 0,
};

/** What the words for several events of a category are made of. */
type GroupedEvent = { readonly title: string; readonly url: string; readonly assignmentId?: Id };

/**
 * Has the three fields that an item for several events needs in place of those of a single event.
 */
export type GroupedWords = { readonly title: string; readonly body: string; readonly url: string };

type CategoryInfo = {
  /** The switch of the category in the settings, and the line beneath it. */
  readonly label: string;
  readonly detail: string;
  /**
   * Whether the category is on as long as the user has made no choice.
   */
  readonly defaultEnabled: boolean;
  readonly priority: CategoryPriority;
  /** Tells of two events or more in one item. */
  readonly grouped: (events: readonly GroupedEvent[]) => GroupedWords;
};

/** The screen that all of the events open, or else one for all of them. */
function sharedUrl(events: readonly GroupedEvent[], otherwise: string): string {
  // Two events that both open screen A give A; one for A and one for B give `otherwise`. An empty
  // list has no first event and gives `otherwise` too.
  const [first] = events;
  return first && events.every(({ url }) => url === first.url) ? first.url : otherwise;
}

/** What the app notifies about. The order is that of stored preferences. */
export const NOTIFICATION_CATEGORY_INFO = {
  shift_discovered: {
    label: 'New shifts found',
    detail: 'Possible shifts found in your calendar',
    defaultEnabled: true,
    priority: 'nudge',
    // Only the number of events matters here, so `length` is taken straight from the array.
    grouped: ({ length }) => ({
      title: plural(length, 'new possible shift'),
      body: 'Review to accept or ignore.',
      url: pathTo('review'),
    }),
  },
  shift_completed: {
    label: 'Shift finished',
    detail: 'A nudge to add receipts and mileage after each shift',
    defaultEnabled: false,
    priority: 'nudge',
    grouped: ({ length }) => ({
      title: `${plural(length, 'shift')} finished`,
      body: 'Add receipts and mileage while they’re fresh.',
      url: pathTo('shifts'),
    }),
  },
  shift_starting: {
    label: 'Shift starting',
    detail: 'A heads-up before each shift',
    defaultEnabled: false,
    priority: 'critical',
    // Opens the list of shifts, since each single event links to its own shift and several shifts
    // have no screen in common.
    grouped: ({ length }) => ({
      title: `${plural(length, 'shift')} starting soon`,
      body: 'Check the times and where you’re headed.',
      url: pathTo('shifts'),
    }),
  },
  receipt_unmatched: {
    label: 'Unmatched receipts',
    detail: 'Receipts waiting to be matched to a shift',
    defaultEnabled: true,
    priority: 'nudge',
    // Names no number, because the count of events need not be the count of receipts.
    grouped: () => ({
      title: 'Receipts still unmatched',
      body: 'Match them to shifts so they get reimbursed.',
      url: pathTo('receipts'),
    }),
  },
  receipt_forwarded: {
    label: 'Forwarded receipts',
    detail: 'Emailed receipts ready to confirm',
    defaultEnabled: true,
    priority: 'nudge',
    grouped: ({ length }) => ({
      title: `${plural(length, 'forwarded receipt')} to confirm`,
      body: 'Check the details before they are saved.',
      url: pathTo('drafts'),
    }),
  },
  closeout_ready: {
    label: 'Ready to close out',
    detail: 'Assignments that have ended',
    defaultEnabled: true,
    priority: 'nudge',
    // The plural is fixed in the text, unlike in entries that use `plural`. That holds because
    // `grouped` is meant for two events or more.
    grouped: ({ length }) => ({
      title: `${length} assignments ready to close out`,
      body: 'Review what’s left, then send the final report.',
      url: pathTo(),
    }),
  },
  timesheet_due: {
    label: 'Timesheets to submit',
    detail: 'Finished weeks with a draft timesheet',
    defaultEnabled: true,
    priority: 'timely',
    grouped: (events) => {
      // The set removes repeated assignments, so `others` is empty when all events share one.
      // Three timesheets of assignment A open the timesheets of A; two of A and one of B open the
      // general screen. Events without an assignment also lead there, as their id is undefined.
      const [assignmentId, ...others] = new Set(events.map((event) => event.assignmentId));
      return {
        title: `${plural(events.length, 'timesheet')} to submit`,
        body: 'Your finished weeks are waiting for times and sign-off.',
        url: assignmentId && others.length === 0 ? pathTo('timesheets', assignmentId) : pathTo(),
      };
    },
  },
  invoice_overdue: {
    label: 'Overdue payments',
    detail: 'Invoices past their due date',
    defaultEnabled: true,
    priority: 'timely',
    // Here too the wording relies on there being at least two events.
    grouped: ({ length }) => ({
      title: `${length} payments are overdue`,
      body: 'See what’s outstanding and follow up with your payers.',
      url: pathTo('income'),
    }),
  },
  credential_expiring: {
    label: 'Expiring credentials',
    detail: '120, 90, 60, 30 and 14 days before each expiry',
    defaultEnabled: true,
    priority: 'timely',
    // Stays on the screen of a single credential if all events point to it, and falls back to the
    // list of credentials otherwise.
    grouped: (events) => ({
      title: `${plural(events.length, 'credential')} expiring`,
      body: 'Start the renewals now so they don’t block an assignment.',
      url: sharedUrl(events, pathTo('credentials')),
    }),
  },
  cme_due: {
    label: 'CME due',
    detail: 'Unfinished CME before a license renews',
    defaultEnabled: true,
    priority: 'timely',
    grouped: ({ length }) => ({
      title: `CME due for ${plural(length, 'license')}`,
      body: 'Log CME in Velno so renewal isn’t blocked.',
      url: pathTo('cme'),
    }),
  },
  tax_estimate_due: {
    label: 'Tax deadlines',
    detail: 'Quarterly estimated tax dates',
    defaultEnabled: false,
    priority: 'timely',
    grouped: (events) => ({
      title: `${plural(events.length, 'tax deadline')} coming up`,
      body: 'Set aside what you owe.',
      url: sharedUrl(events, pathTo('tax-summary')),
    }),
  },
  retirement_deadline: {
    label: 'Retirement deadlines',
    detail: 'Solo 401(k) and SEP deadlines',
    defaultEnabled: true,
    priority: 'timely',
    // The body quotes the title of the first event handed in. Nothing is sorted here, so the
    // caller's order decides which deadline is called the next, and there must be at least one
    // event.
    grouped: (events) => ({
      title: `${plural(events.length, 'retirement deadline')} coming up`,
      body: `Next: ${events[0]?.title}`,
      url: sharedUrl(events, pathTo('retirement')),
    }),
  },
  offer_received: {
    label: 'New offers',
    detail: 'Offers added from another device or a recruiter',
    defaultEnabled: false,
    priority: 'nudge',
    // Single offers link to their own screens, so several of them open the list, where they can be
    // compared.
    grouped: ({ length }) => ({
      title: plural(length, 'new offer'),
      body: 'Compare them by what they really pay.',
      url: pathTo('offers'),
    }),
  },
  recruiter_message: {
    label: 'Recruiter messages',
    detail: 'Messages from recruiters',
    defaultEnabled: false,
    priority: 'nudge',
    grouped: ({ length }) => ({
      title: `${plural(length, 'new message')} from recruiters`,
      body: 'Open Velno to read them.',
      url: pathTo('offers'),
    }),
  },
  backup_failed: {
    label: 'Backup problems',
    detail: 'When a cloud backup fails',
    defaultEnabled: true,
    priority: 'timely',
    grouped: () => ({
      title: 'Cloud backup failed',
      body: 'Open Velno to try again.',
      url: pathTo('cloud-backup'),
    }),
  },
  sync_problem: {
    label: 'Calendar changes',
    detail: 'Shifts with receipts that moved or were cancelled',
    defaultEnabled: true,
    priority: 'timely',
    grouped: (events) => {
      // Counts events, which equals the number of shifts as long as there is one event per shift;
      // `shiftChangeEvents` sees to that within a sync. The verb is chosen by the same number, so
      // that both agree.
      const shifts = plural(events.length, 'shift');
      const were = pluralVerb(events.length, 'was', 'were');
      return {
        title: 'Shifts changed in your calendar',
        body: `${shifts} with receipts ${were} moved or cancelled.`,
        url: sharedUrl(events, pathTo('shifts')),
      };
    },
  },
  recurring_receipt_due: {
    label: 'Recurring expense receipts',
    detail: 'When a recurring cost you auto-add is due',
    defaultEnabled: true,
    priority: 'nudge',
    grouped: (events) => ({
      title: `${plural(events.length, 'recurring expense')} to confirm`,
      body: 'Add the receipts, then check the amounts and dates.',
      url: sharedUrl(events, pathTo('drafts')),
    }),
  },
} as const satisfies Readonly<Record<string, CategoryInfo>>;

/**
 * `as const satisfies` checks each entry against `CategoryInfo` and still keeps the exact keys. A
 * plain annotation with `Record<string, CategoryInfo>` would widen this type to any string.
 */
export type NotificationCategory = keyof typeof NOTIFICATION_CATEGORY_INFO;

/**
 * `Object.keys` returns these names in the order in which the table lists them, so moving an entry
 * changes this list. The cast is needed because TypeScript types the result as plain strings.
 */
export const NOTIFICATION_CATEGORIES = Object.keys(
  NOTIFICATION_CATEGORY_INFO,
) as readonly NotificationCategory[];
export const NotificationCategorySchema = z.enum(NOTIFICATION_CATEGORIES);

/**
 * Widens the entry to `CategoryInfo`, which gives callers one signature for `grouped` instead of a
 * separate type for each category.
 */
function infoOf(category: NotificationCategory): CategoryInfo {
  // The types promise an entry for every category. Allowing undefined here makes the check below
  // meaningful for a value that got past them at run time, which then fails with its name in the
  // message.
  const info: CategoryInfo | undefined = NOTIFICATION_CATEGORY_INFO[category];
  if (!info) throw new Error(`Unhandled notification category ${category}`);
  return info;
}

export function categoryPriority(category: NotificationCategory): CategoryPriority {
  return infoOf(category).priority;
}

/** The words of an item that tells of several events of a category. */
export function digestCopy(
  category: NotificationCategory,
  events: readonly GroupedEvent[],
): GroupedWords {
  // Expects events of this one category, as nothing here checks it, and hands them on in the order
  // given.
  return infoOf(category).grouped(events);
}

/**
 * The priority of a single event, set by whoever builds it: a completed shift is low and a
 * starting one high, whatever their categories rank.
 */
export const NotificationPrioritySchema = z.enum(['low', 'normal', 'high']);
export type NotificationPriority = z.infer<typeof NotificationPrioritySchema>;

/** The event key under which a new offer is announced. */
export function offerNotificationKey(offerId: string): string {
  // Offer `o1` gets `offer_received:o1`. `offerEvents` builds its keys here, so code that looks
  // for an offer's notification should do so as well; a key put together elsewhere could stop
  // matching.
  return `offer_received:${offerId}`;
}
