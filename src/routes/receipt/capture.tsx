/*
 * The fixed segment "capture" wins over the receipt id route beside it.
 */
import { CaptureScreen } from '@/features/receipts/capture/capture-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CaptureScreen);
