/*
 * Binds the income path to its screen, separate from the earnings route.
 */
import { IncomeScreen } from '@/features/income/income-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(IncomeScreen);
