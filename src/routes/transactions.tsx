/*
 * This path leads to the statement import screen, wrapped for the theme.
 */
import { ImportStatementScreen } from '@/features/statements/import-statement-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ImportStatementScreen);
