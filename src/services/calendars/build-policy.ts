import { CALENDAR_POLICY, type CalendarPolicy } from '@/domain/calendar/policy';
import { calendarAutoAddAvailable } from '../config';

/** The policy of this build: shifts are added without review only where that is switched on. */
export const BUILD_POLICY: CalendarPolicy = {
  ...CALENDAR_POLICY,
  autoAdd: { ...CALENDAR_POLICY.autoAdd, enabled: calendarAutoAddAvailable },
};
