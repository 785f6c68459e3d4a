/*
 * The index of the cme folder, showing the themed CME screen.
 */
import { CmeScreen } from '@/features/cme/cme-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CmeScreen);
