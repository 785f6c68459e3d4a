/*
 * Binds the merchant rules path to its screen among the receipt features, themed.
 */
import { MerchantRulesScreen } from '@/features/receipts/merchant-rules/merchant-rules-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(MerchantRulesScreen);
