/*
 * Makes the reports screen a tab route, wrapped in `followsTheme`.
 */
import { ReportsScreen } from '@/features/reports/reports-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ReportsScreen);
