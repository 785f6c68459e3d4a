/*
 * Binds the recurring costs path to its screen, wrapped for the theme.
 */
import { RecurringCostsScreen } from '@/features/recurring/recurring-costs-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(RecurringCostsScreen);
