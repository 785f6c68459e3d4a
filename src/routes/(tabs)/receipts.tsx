/*
 * Makes the receipts screen a tab route, wrapped in `followsTheme`.
 */
import { ReceiptsScreen } from '@/features/receipts/receipts-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ReceiptsScreen);
