/*
 * Opens the themed share link screen; the path carries a token, not an id.
 */
import { ShareLinkScreen } from '@/features/share-links/share-link-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ShareLinkScreen);
