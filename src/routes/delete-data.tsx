/*
 * Binds the data deletion path to its screen, wrapped for the theme.
 */
import { DeleteDataScreen } from '@/features/deletion/delete-data-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(DeleteDataScreen);
