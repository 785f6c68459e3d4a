/*
 * Opens the themed offer editor for the id in the path.
 */
import { OfferEditorScreen } from '@/features/offers/offer-editor';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(OfferEditorScreen);
