/*
 * The fixed segment "send" wins over the invoice id route beside it.
 */
import { SendInvoiceScreen } from '@/features/invoices/send-invoice-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(SendInvoiceScreen);
