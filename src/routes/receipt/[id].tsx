/*
 * Shows one receipt in detail; fixed sibling names win over this id.
 */
import { ReceiptDetail } from '@/features/receipts/detail/receipt-detail-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ReceiptDetail);
