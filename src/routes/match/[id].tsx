/*
 * Opens the themed receipt matching screen for the path's id.
 */
import { MatchScreen } from '@/features/receipts/matching/match-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(MatchScreen);
