/*
 * Turns the kind of a missing record into a full screen that says so. The kind picks an entry from
 * a fixed table, and that entry is spread as it is into the empty state, centred on the screen.
 */
import type { IconName } from '../theme/icon-name';
import { EmptyState } from './empty-state';
import { Screen } from './screen';

/**
 * The keys are the kinds a caller may name, since the prop's type is taken from this table: a new
 * entry is a new kind, and removing one breaks its callers at compile time. `satisfies` checks
 * each icon name without widening the keys to any string. The message may be left out, as it is
 * for a payer.
 */
const TEXTS = {
  assignment: {
    icon: 'briefcase-outline',
    title: 'Assignment not found',
    message: 'It may have been deleted.',
  },
  cmeActivity: {
    icon: 'school-outline',
    title: 'Activity not found',
    message: 'It may have been deleted.',
  },
  credential: {
    icon: 'id-card-outline',
    title: 'Credential not found',
    message: 'It may have been deleted.',
  },
  deposit: {
    icon: 'cash-outline',
    title: 'Deposit not found',
    message: 'It may have been deleted.',
  },
  invoice: {
    icon: 'document-text-outline',
    title: 'Invoice not found',
    message: 'It may have been deleted with its assignment.',
  },
  offer: {
    icon: 'git-compare-outline',
    title: 'Offer not found',
    message: 'It may have been deleted.',
  },
  payer: { icon: 'business-outline', title: 'Payer not found' },
  receipt: {
    icon: 'receipt-outline',
    title: 'Receipt not found',
    message: 'It may have been deleted.',
  },
  shift: {
    icon: 'calendar-clear-outline',
    title: 'Shift not found',
    message: 'It may have been deleted or removed from your calendar.',
  },
  shareLink: {
    icon: 'link-outline',
    title: 'Link not found',
    message: 'This link no longer exists.',
  },
  timesheet: {
    icon: 'time-outline',
    title: 'Timesheet not found',
    message: 'It may have been deleted.',
  },
  trip: { icon: 'car-outline', title: 'Trip not found', message: 'It may have been deleted.' },
} as const satisfies Record<string, { icon: IconName; title: string; message?: string }>;

/** What a screen shows when its record was deleted, here or on another phone. */
export function RecordNotFound({ kind }: { kind: keyof typeof TEXTS }) {
  return (
    <Screen centered>
      <EmptyState {...TEXTS[kind]} />
    </Screen>
  );
}
