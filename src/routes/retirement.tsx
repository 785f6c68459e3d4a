/*
 * Shows the retirement screen of the tax feature, wrapped for the theme.
 */
import { RetirementScreen } from '@/features/taxes/retirement-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(RetirementScreen);
