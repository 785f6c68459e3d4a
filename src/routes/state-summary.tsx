/*
 * Shows the state summary of the tax feature, wrapped to follow the theme.
 */
import { StateSummaryScreen } from '@/features/taxes/state-summary-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(StateSummaryScreen);
