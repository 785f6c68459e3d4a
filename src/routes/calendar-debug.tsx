import { CalendarDebug } from '@/features/calendar/calendar-debug-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CalendarDebug);
