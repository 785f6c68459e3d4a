/*
 * Shows the themed notification settings; the inbox is a separate route, not nested here.
 */
import { NotificationSettingsScreen } from '@/features/notifications/notification-settings-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(NotificationSettingsScreen);
