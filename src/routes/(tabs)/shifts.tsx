/*
 * The (tabs) folder groups this themed shifts screen without entering its path.
 */
import { ShiftsScreen } from '@/features/shifts/shifts-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ShiftsScreen);
