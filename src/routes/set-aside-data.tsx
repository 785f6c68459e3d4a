/*
 * Shows the set-aside data screen; recovered data has a separate route.
 */
import { SetAsideDataScreen } from '@/features/set-aside/set-aside-data-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(SetAsideDataScreen);
