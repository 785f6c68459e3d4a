/** What the path of a screen begins with, but for that of the Today tab. */
// prettier-ignore
export const SCREENS = [
  'accountant-package', 'assignment', 'billing', 'calendar', 'calendar-debug', 'calendar-feed',
  'closeout', 'cloud-backup', 'cme', 'credential', 'credentials', 'delete-data', 'deposit',
  'drafts', 'drives', 'earnings', 'feedback', 'get-offers', 'import-data', 'income', 'invoice',
  'match', 'merchant-rules', 'mileage', 'notification-settings', 'notifications', 'offer',
  'offers', 'onboarding', 'profile', 'receipt', 'receipts', 'recovered-data', 'recurring-costs',
  'reports', 'retirement', 'review', 'search', 'set-aside-data', 'settings', 'share-link',
  'share-links', 'shift', 'shifts', 'sign-in', 'state-summary', 'tax-home', 'tax-summary',
  'time-off', 'timesheet', 'timesheets', 'transactions', 'trip',
] as const;
export type ScreenName = (typeof SCREENS)[number];

/** The tabs, with Today as the first: they lie beneath all other screens. */
export const TABS = ['', 'shifts', 'receipts', 'reports', 'settings'] as const;

type Segments = readonly [] | readonly [screen: ScreenName, ...rest: string[]];

/**
 * The path that opens a screen: `pathTo('shift', id, 'edit')`. Ids come from calendars too and can
 * hold "#", "?" and "/", which would end or split a path, so every path is made here.
 */
export function pathTo(...segments: Segments): string {
  return `/${segments.map(encodeSegment).join('/')}`;
}

function encodeSegment(segment: string): string {
  return encodeURIComponent(toParam(segment));
}

/**
 * An id as a parameter beside a path: `params: { shiftId: toParam(id) }`. The router decodes what a
 * screen reads of its address twice, which only "%" doesn't survive.
 */
export function toParam(id: string): string {
  return id.replaceAll('%', '%25');
}

/** The path of a screen that shows one year of several: `pathToYear(2026, 'tax-summary')`. */
export function pathToYear(year: number, screen: ScreenName): string {
  return `${pathTo(screen)}?year=${year}`;
}

/** The year that such a path names, as the router hands it on. Anything else names none. */
export function yearOfPath(param: string | string[] | undefined): number | undefined {
  const text = Array.isArray(param) ? param[0] : param;
  return text && /^[1-9]\d{3}$/.test(text) ? Number(text) : undefined;
}
