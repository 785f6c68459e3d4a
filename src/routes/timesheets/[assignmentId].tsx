/*
 * Shows the timesheets of one assignment, so the path carries the assignment's id.
 */
import { AssignmentTimesheets } from '@/features/timesheets/assignment-timesheets';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(AssignmentTimesheets);
