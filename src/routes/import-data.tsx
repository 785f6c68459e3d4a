/*
 * Binds the data import path to its screen, wrapped for the theme.
 */
import { ImportDataScreen } from '@/features/data-export/import-data-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ImportDataScreen);
