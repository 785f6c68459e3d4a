/*
 * Binds the tax home path to its screen, wrapped for the theme.
 */
import { TaxHomeScreen } from '@/features/tax-home/tax-home-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(TaxHomeScreen);
