/*
 * Opens the themed close-out screen, with the id taken from the path.
 */
import { CloseoutScreen } from '@/features/assignments/close-out-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CloseoutScreen);
