/*
 * Opens the new receipt form; "new" is not taken for an id.
 */
import { NewReceipt } from '@/features/receipts/form/new-receipt-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(NewReceipt);
