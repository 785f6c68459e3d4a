/*
 * Makes the calendar debug screen reachable by path, themed like the others.
 */
import { CalendarDebug } from '@/features/calendar/sources/calendar-debug-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CalendarDebug);
