/**
 * What `import()` asks for, by its names there. A browser fetches all of it with the later routes:
 * see scripts/late-imports.cjs.
 */
export const laterModules: Readonly<Record<string, () => unknown>> = {
  '@/features/app-lock/lock-layer': () => require('@/features/app-lock/lock-layer'),
  '@/features/calendar/sources/use-remove-source': () =>
    require('@/features/calendar/sources/use-remove-source'),
  '@/features/sign-in/sign-in-fields': () => require('@/features/sign-in/sign-in-fields'),
  '@/services/availability/publish-profile': () =>
    require('@/services/availability/publish-profile'),
  '@/services/calendars/calendar-providers': () =>
    require('@/services/calendars/calendar-providers'),
  '@/services/calendars/calendar-settings': () => require('@/services/calendars/calendar-settings'),
  '@/services/calendars/connect-calendar': () => require('@/services/calendars/connect-calendar'),
  '@/services/calendars/feed-connection': () => require('@/services/calendars/feed-connection'),
  '@/services/calendars/sync-calendar': () => require('@/services/calendars/sync-calendar'),
  '@/services/demo/fill-demo': () => require('@/services/demo/fill-demo'),
  '@/services/deletion/wipe-device': () => require('@/services/deletion/wipe-device'),
  '@/services/photos/read-photo': () => require('@/services/photos/read-photo'),
  '@/services/photos/seal-plain-photos': () => require('@/services/photos/seal-plain-photos'),
  '@/services/sync-all': () => require('@/services/sync-all'),
  '@/shell/app-cycle': () => require('@/shell/app-cycle'),
};
