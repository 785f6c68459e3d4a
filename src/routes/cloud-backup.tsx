/*
 * Binds the cloud backup path to its screen, wrapped for the theme.
 */
import { CloudBackupScreen } from '@/features/backup/cloud-backup-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CloudBackupScreen);
