/*
 * Confirms a captured draft; "confirm" is matched before a receipt id is.
 */
import { ConfirmDraftScreen } from '@/features/receipts/capture/confirm-draft-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ConfirmDraftScreen);
