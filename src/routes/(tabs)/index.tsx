/*
 * Shows the dashboard at the index route of the tabs.
 */
import { Dashboard } from '@/features/today/dashboard';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(Dashboard);
