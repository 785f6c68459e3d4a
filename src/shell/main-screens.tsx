/*
 * Lists screens as data, one tuple each: the route's name, its options and, for some, a switch.
 * Names follow the route files, so an index inside a folder keeps its ending, as in `cme/index`.
 * The layout test searches this source text for a bracket directly followed by the quoted name, so
 * a name that is computed or set on its own line would not be found. The switches are read once,
 * when the module loads. Entries without one have `undefined` there, which has to count as open:
 * only `false` closes a screen.
 */
import type { Stack } from 'expo-router';
import type { ComponentProps } from 'react';
import { TimeOffHeaderButton } from '@/features/time-off/time-off-header-button';
import { drivesEnabled, hiringEnabled, shareLinksEnabled } from '@/services/config';

/**
 * Derived from the props of `Stack.Screen`, so the compiler checks each entry against what the
 * router takes. Each entry gives a plain object with a fixed `title`, which `usePageName` reads
 * for the browser's page name; without a string there, the page would get the app's name. The
 * import is type-only and loads no navigator at run time.
 */
type Options = ComponentProps<typeof Stack.Screen>['options'];

/**
 * The screens of who is signed in and has taken the first steps, with their titles. Whatever shows
 * the user's records belongs here, out of reach of links while signed out.
 */
export const MAIN_SCREENS: readonly (readonly [
  name: string,
  options: Options,
  /** False where the feature is switched off. */
  isOpen?: boolean,
])[] = [
  ['(tabs)', { headerShown: false, title: 'Velno' }],
  ['search', { title: 'Search' }],
  ['calendar', { title: 'Calendar', headerRight: () => <TimeOffHeaderButton /> }],
  ['time-off', { title: 'Time off' }],
  ['notifications', { title: 'Notifications' }],
  ['notification-settings', { title: 'Notification settings' }],
  ['offers', { title: 'Compare offers' }],
  ['offer/[id]', { title: 'Offer' }],
  ['shift/new', { title: 'New shift' }],
  ['shift/[id]/index', { title: 'Shift' }],
  ['shift/[id]/edit', { title: 'Edit shift' }],
  ['assignment/[id]', { title: 'Assignment' }],
  ['invoice/[id]', { title: 'Invoice' }],
  ['invoice/send', { title: 'Send invoice' }],
  ['billing/details', { title: 'Billing details' }],
  ['billing/payer', { title: 'Payer billing' }],
  ['timesheets/[assignmentId]', { title: 'Timesheets' }],
  ['timesheet/[id]', { title: 'Timesheet' }],
  ['mileage', { title: 'Mileage' }],
  ['trip/[id]', { title: 'Trip' }],
  ['income', { title: 'Income' }],
  ['accountant-package', { title: 'Accountant package' }],
  ['earnings', { title: 'Earnings by hospital' }],
  ['tax-summary', { title: 'Tax summary' }],
  ['retirement', { title: 'Retirement contributions' }],
  ['state-summary', { title: 'Work by state' }],
  ['tax-home', { title: 'Tax home' }],
  ['profile', { title: 'Profile' }],
  ['credentials', { title: 'Licenses & certifications' }],
  ['credential/[id]', { title: 'Credential' }],
  ['cme/index', { title: 'CME by license' }],
  ['cme/[id]', { title: 'CME activity' }],
  ['deposit/[id]', { title: 'Match deposit' }],
  ['calendar-feed', { title: 'Schedule feed' }],
  ['closeout/[id]', { title: 'Close out' }],
  ['feedback', { title: 'Send feedback' }],
  ['cloud-backup', { title: 'Cloud backup' }],
  ['set-aside-data', { title: 'Set-aside data' }],
  ['recovered-data', { title: 'Recovered data' }],
  ['delete-data', { title: 'Delete my data' }],
  ['import-data', { title: 'Import from file' }],
  ['drafts', { title: 'Receipts to confirm' }],
  ['receipt/capture', { title: 'Scan receipt', presentation: 'modal' }],
  ['receipt/confirm', { title: 'Confirm receipt' }],
  ['receipt/new', { title: 'Add receipt', presentation: 'modal' }],
  ['receipt/[id]', { title: 'Receipt' }],
  ['match/[id]', { title: 'Match to shifts' }],
  ['merchant-rules', { title: 'Merchant rules' }],
  ['recurring-costs', { title: 'Recurring costs' }],
  ['transactions', { title: 'Import statement' }],
  ['calendar-debug', { title: 'Calendar debug' }],
  ['review', { title: 'Review shifts', presentation: 'modal' }],
  ['drives', { title: 'Drives to review' }, drivesEnabled],
  ['get-offers', { title: 'Get offers' }, hiringEnabled],
  ['share-links', { title: 'Secure links' }, shareLinksEnabled],
  ['share-link/[token]', { title: 'Link activity' }, shareLinksEnabled],
];
