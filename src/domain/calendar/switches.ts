// What this build offers. All of it is built; a switch only shows or hides it.

/** Several calendar sources may be connected at once. */
export const calendarMultiSourceAvailable: boolean = true;

/** Shifts may be added without review, when the policy and the user agree. */
export const calendarAutoAddAvailable: boolean = false;

/** The phone's own calendars may be connected. */
export const deviceCalendarEnabled: boolean = true;
