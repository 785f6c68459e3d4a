/*
 * Shows the themed mileage screen; single trips have their own route.
 */
import { MileageScreen } from '@/features/mileage/mileage-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(MileageScreen);
