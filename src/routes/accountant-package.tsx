/*
 * Puts the accountant package screen behind its route, wrapped to follow the theme.
 */
import { AccountantPackageScreen } from '@/features/reports/accountant-package-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(AccountantPackageScreen);
