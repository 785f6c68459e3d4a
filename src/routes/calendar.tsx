/*
 * Binds the calendar path to its screen, wrapped for the theme.
 */
import { CalendarScreen } from '@/features/calendar/calendar-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CalendarScreen);
