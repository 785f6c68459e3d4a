import { getCalendars } from 'expo-localization';
import type { Locale } from './locale.types';

// The phone's script engine knows no weeks, so its system is asked.
export const locale: Locale = {
  firstWeekday() {
    const day = getCalendars()[0]?.firstWeekday;
    // The system counts from Sunday.
    return day ? ((day + 5) % 7) + 1 : undefined;
  },
};
