/*
 * Opens one timesheet by its id; the plural path takes an assignment's id.
 */
import { TimesheetScreen } from '@/features/timesheets/timesheet-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(TimesheetScreen);
