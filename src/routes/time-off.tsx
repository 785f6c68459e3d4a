/*
 * Binds the time off path to its screen, wrapped for the theme.
 */
import { TimeOffScreen } from '@/features/time-off/time-off-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(TimeOffScreen);
