/*
 * Exposes the schedule feed of the calendar sources as a themed route.
 */
import { CalendarFeed } from '@/features/calendar/sources/schedule-feed';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CalendarFeed);
