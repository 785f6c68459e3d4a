/*
 * Shows the drafts screen of receipt capture, wrapped for the theme.
 */
import { DraftsScreen } from '@/features/receipts/capture/drafts-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(DraftsScreen);
