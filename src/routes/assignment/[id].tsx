/*
 * Opens the themed assignment editor; the bracketed path segment carries the id.
 */
import { AssignmentScreen } from '@/features/assignments/assignment-editor';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(AssignmentScreen);
