/*
 * Shows the notification inbox; its settings have a route of their own.
 */
import { InboxScreen } from '@/features/notifications/inbox-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(InboxScreen);
