/*
 * Shows the overall tax summary; the state summary has its own route.
 */
import { TaxSummaryScreen } from '@/features/taxes/tax-summary-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(TaxSummaryScreen);
