/*
 * Binds the review path to its screen, wrapped for the theme.
 */
import { ReviewScreen } from '@/features/review/review-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ReviewScreen);
