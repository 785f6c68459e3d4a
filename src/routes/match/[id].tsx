import { MatchScreen } from '@/features/receipts/match-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(MatchScreen);
