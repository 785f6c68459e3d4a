/*
 * Binds the earnings path to its screen, separate from the income route.
 */
import { EarningsScreen } from '@/features/earnings/earnings-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(EarningsScreen);
