/*
 * Opens the themed invoice editor for the id in the path.
 */
import { InvoiceEditor } from '@/features/invoices/invoice-editor';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(InvoiceEditor);
