/*
 * Shows the recovered data screen, which belongs to the set-aside feature, themed.
 */
import { RecoveredData } from '@/features/set-aside/recovered-data-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(RecoveredData);
