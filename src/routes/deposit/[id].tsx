/*
 * Opens the themed deposit matching screen for the id in the path.
 */
import { DepositMatchScreen } from '@/features/deposits/deposit-match-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(DepositMatchScreen);
