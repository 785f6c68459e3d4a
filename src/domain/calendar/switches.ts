// What this build offers. All of it is built; a switch only shows or hides it.

/** Several calendar sources may be connected at once. */
export const calendarMultiSourceAvailable: boolean = true;

/** The phone's own calendars may be connected. */
export const deviceCalendarEnabled: boolean = true;
