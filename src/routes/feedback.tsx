/*
 * Binds the feedback path to its screen, wrapped for the theme.
 */
import { FeedbackScreen } from '@/features/feedback/feedback-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(FeedbackScreen);
