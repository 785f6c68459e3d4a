/*
 * Shows the offers screen under the plural path, without an id.
 */
import { OffersScreen } from '@/features/offers/offers-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(OffersScreen);
