/*
 * Routes to the billing details screen, themed and with the shared error boundary.
 */
import { BillingDetailsScreen } from '@/features/invoices/billing-details-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(BillingDetailsScreen);
