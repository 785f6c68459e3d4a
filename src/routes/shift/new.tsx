/*
 * Opens a new shift; "new" wins over the id folder beside it.
 */
import { NewShiftScreen } from '@/features/shifts/shift-editor';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(NewShiftScreen);
