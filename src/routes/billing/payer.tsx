/*
 * Routes to the payer billing screen, beside the billing details in the path.
 */
import { PayerBillingScreen } from '@/features/invoices/payer-billing-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(PayerBillingScreen);
