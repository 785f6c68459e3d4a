import {
  DEFAULT_WEEK_START,
  weekStartFromIsoDay,
  type WeekStartDay,
} from '@/domain/dates/weeks-and-months';
import { locale } from '@/platform/locale';

function localeWeekStart(): WeekStartDay {
  try {
    return weekStartFromIsoDay(locale.firstWeekday());
  } catch {
    return DEFAULT_WEEK_START;
  }
}

/** The day on which every grid and every week of the calendar starts. */
export const LOCALE_WEEK_START = localeWeekStart();
