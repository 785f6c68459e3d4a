/*
 * Shows the themed share links screen; a single link opens by its token.
 */
import { ShareLinksScreen } from '@/features/share-links/share-links-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ShareLinksScreen);
