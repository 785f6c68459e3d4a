/*
 * Leads to the review screen for drives, wrapped to follow the theme.
 */
import { DrivesReviewScreen } from '@/features/drives/drives-review-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(DrivesReviewScreen);
